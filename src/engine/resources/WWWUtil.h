#pragma once
#include "engine/kernel/EngineDelegateCore.h"
#include "platform/system/Files.h"

namespace EngineCore::WWWUtil {

// Where a file is read. What the resource server has brought lies before what came with us.
inline std::string GetPathNew(const std::string& name, bool fromWeb = false) {
    namespace Folders = Platform::Folders;
    if (fromWeb) return SysConf::GAME_RES_URL + "/" + name;
    bool isFetched = EngineDelegateCore::DynamicResource() && Folders::Persistent().Has(name);
    return (isFetched ? Folders::Persistent() : Folders::Packaged()).PathOf(name);
}

}  // namespace EngineCore::WWWUtil
