#pragma once
#include "engine/kernel/EngineDelegateCore.h"
#include "platform/system/Files.h"

namespace EngineCore::WWWUtil {

// Whether the resource server has brought it.
inline bool IsFetched(const std::string& name) {
    return EngineDelegateCore::DynamicResource() && Platform::Folders::Persistent().Has(name);
}
// Where a file is read. What was fetched goes before what came with us.
inline std::string GetPathNew(const std::string& name, bool fromWeb = false) {
    namespace Folders = Platform::Folders;
    if (fromWeb) return SysConf::GAME_RES_URL + "/" + name;
    return (IsFetched(name) ? Folders::Persistent() : Folders::Packaged()).PathOf(name);
}

}  // namespace EngineCore::WWWUtil
