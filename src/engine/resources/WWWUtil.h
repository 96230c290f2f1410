#pragma once
#include <cctype>
#include <cstdio>

#include "engine/kernel/EngineDelegateCore.h"
#include "platform/system/Files.h"

namespace EngineCore::WWWUtil {

// Whether the file was downloaded from the resource server.
inline bool IsDownloaded(const std::string& name) {
    return EngineDelegateCore::DynamicResource() && Platform::Folders::Cache().Has(name);
}
// Encodes a file name for a web address: "my room" becomes "my%20room".
inline std::string EncodeForAddress(const std::string& name) {
    std::string encoded;
    for (unsigned char byte : name) {
        char code[4];  // with the final 0
        bool isAllowed = (byte < 128 && std::isalnum(byte)) || byte == '-' || byte == '.' || byte == '_';
        std::snprintf(code, sizeof code, isAllowed ? "%c" : "%%%02X", byte);
        encoded += code;
    }
    return encoded;
}
// The path of a file, or its address on the resource server. Downloaded files are preferred to packaged ones.
inline std::string GetPathNew(const std::string& name, bool fromWeb = false) {
    namespace Folders = Platform::Folders;
    if (fromWeb) return SysConf::GAME_RES_URL + "/" + EncodeForAddress(name);
    return (IsDownloaded(name) ? Folders::Cache() : Folders::Packaged()).PathOf(name);
}

}  // namespace EngineCore::WWWUtil
