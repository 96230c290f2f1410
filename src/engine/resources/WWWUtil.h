#pragma once
#include "engine/kernel/EngineDelegateCore.h"
#include "platform/system/Files.h"
#include "platform/system/Http.h"

namespace EngineCore::WWWUtil {

// Whether the file was downloaded from the resource server.
inline bool IsDownloaded(const std::string& name) {
    return EngineDelegateCore::DynamicResource() && Platform::Folders::Cache().Has(name);
}
// The path of a file, or its address on the resource server. Downloaded files are preferred to packaged ones.
inline std::string GetPathNew(const std::string& name, bool fromWeb = false) {
    namespace Folders = Platform::Folders;
    if (fromWeb) return SysConf::GAME_RES_URL + "/" + Platform::Http::Encode(name);
    return (IsDownloaded(name) ? Folders::Cache() : Folders::Packaged()).PathOf(name);
}

}  // namespace EngineCore::WWWUtil
