#pragma once
#include <cstdint>
#include <string>

namespace QuarinGame {

namespace GameConst {

// Search scenes; times in seconds, sizes in units of the drawing board.
constexpr int32_t PUNISH_TIME = 5, TOTAL_TIME = 300;
constexpr float DARK_SCENE_BRUSH_SIZE = 7, DARK_SCENE_BRUSH_FADE_TIME = 3;
constexpr float TRAIL_BRUSH_TIME = 3, TRAIL_BRUSH_SIZE = 0.8f, BRUSH_FADEOUT_TIME = 20;
constexpr const char* DARK_SCENE_BRUSH_TEX_NAME = "mask";
constexpr const char* DARK_SCENE_BRUSH_RES_PATH = "Prefabs/torch";  // PaintBrush draws it instead
constexpr int32_t FOGGY_DENSITY = 3;
constexpr int32_t MAX_HINT_ITEM_COUNT = 6;

constexpr int32_t REFERENCE_RESOLUTION_X = 1136, REFERENCE_RESOLUTION_Y = 640;
constexpr int32_t MAX_NAME_CHAR_COUNT = 20;
// The server's name, with his number behind it, for whoever hasn't named himself yet.
constexpr const char* UNNAMED_PLAYER = "Detective";

constexpr const char *CASH_ICON = "icon_mainpanel_cash.png", *COIN_ICON = "icon_mainpanel_coin.png",
                     *EXP_ICON = "icon_mainpanel_exp.png", *VIT_ICON = "icon_mainpanel_energy.png";

constexpr const char *LOADING_IMAGE_BUNDLE = "loading_image.bundle",
                     *EXHIBIT_ICON_BUNDLE = "atlas_exhibit_item_icon.bundle",
                     *ATLAS_ICON_BUNDLE = "atlas_atlas_1.bundle", *SHADER_BUNDLE = "shader.bundle",
                     *DIALOG_BUNDLE = "UI_popup_0.bundle";
constexpr const char* POST_FX_SHADERVARIANT_NAME = "PostFXShaderCollection";

// The game server's address, without a "/" at the end. At first that of the stand-in server on this machine.
const std::string& ServerIP();
// What belongs to a server is kept on this device under its name: the address, but for our own server, whose
// port changes, always the same one.
constexpr const char* OWN_SERVER = "own";
const std::string& ServerName();
// Everybody on the way can read and change what goes over http, the player's token too: other machines are
// asked over https alone. False, and an error line, for an address that won't do; the old one stays.
bool SetServerIP(const std::string& address, bool isOurOwn = false);
bool SetResourceServer(const std::string& address);  // where new assets come from; at first from nowhere

}  // namespace GameConst

namespace CommonData {

constexpr float MAXVIT = 120;  // energy comes back up to here
constexpr int32_t SHOPMAXBUY = 200;

// Seconds, whatever its name says: the time in which one point of energy comes back. 0 until the server
// tells.
inline int64_t MillisRecoverOneVit = 0;
void SetRecoveryPeriod(int64_t millis);

// The heads that a player can choose: large, for the comic, and small.
struct Head {
    const char *image, *CartoonHEAD, *LitterHEAD;
};
constexpr Head DEFAULT_PLAYER_IMAGE_LIST[] = {
    {"image_player_size1_1.png", "image_comics_newhand_role_1.png", "image_player_size2_1.png"},
    {"image_player_size1_2.png", "image_comics_newhand_role_2.png", "image_player_size2_2.png"},
    {"image_player_size1_3.png", "image_comics_newhand_role_3.png", "image_player_size2_3.png"},
    {"image_player_size1_4.png", "image_comics_newhand_role_4.png", "image_player_size2_4.png"}};
// The small picture of a head; any other picture is its own.
std::string GetLitterHEAD(const std::string& bigHead);

}  // namespace CommonData
}  // namespace QuarinGame
