#pragma once
#include <string>

// Where assets come from.
namespace EngineCore::SysConf {

inline constexpr const char* BUNDLEMAP_FILE = "bundlemap.map.txt";
// The same, by the name under which a resource server offers it.
inline constexpr const char* BUNDLEMAP_FILE_SERVER = "bundlemap.map.server.txt";
// The server that brings new assets, without a "/" at the end. None: there are only those that came with us.
inline std::string GAME_RES_URL;

}  // namespace EngineCore::SysConf
