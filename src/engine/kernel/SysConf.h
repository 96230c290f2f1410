#pragma once
#include <string>

// Where assets come from.
namespace EngineCore::SysConf {

// Lists all asset bundles.
inline constexpr const char* BUNDLEMAP_FILE = "bundlemap.map.txt";
// The name of that file on the resource server.
inline constexpr const char* BUNDLEMAP_FILE_SERVER = "bundlemap.map.server.txt";
// Address of the resource server, which offers newer assets, without a trailing "/". If it is empty, the
// client uses only the assets that came with it.
inline std::string GAME_RES_URL;

}  // namespace EngineCore::SysConf
