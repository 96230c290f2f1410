#pragma once
#include <string>

// Where assets come from.
namespace EngineCore::SysConf {

inline constexpr const char* BUNDLEMAP_FILE = "bundlemap.map.txt";
// The name of that file on the resource server.
inline constexpr const char* BUNDLEMAP_FILE_SERVER = "bundlemap.map.server.txt";
// Where newer assets can be downloaded, without a trailing "/". Empty: the client uses
// only the assets that came with it.
inline std::string GAME_RES_URL;

}  // namespace EngineCore::SysConf
