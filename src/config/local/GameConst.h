#pragma once
#include <cstdint>
#include <string>

namespace QuarinGame {

namespace GameConst {

// For searches, in which the player looks for objects in a scene. Times are in seconds, the sizes of brushes
// in world units.
constexpr int32_t PUNISH_TIME = 5;   // lost after too many taps on wrong places
constexpr int32_t TOTAL_TIME = 300;  // default time limit of a search
// In dark scenes, a torch lights a disc around the finger. The disc fades when the swipe has ended.
constexpr float DARK_SCENE_BRUSH_SIZE = 7, DARK_SCENE_BRUSH_FADE_TIME = 3;
// In foggy scenes, swipes leave trails that clear the fog. During a long swipe, a new trail starts after
// TRAIL_BRUSH_TIME. Each trail fades within BRUSH_FADEOUT_TIME.
constexpr float TRAIL_BRUSH_TIME = 3, TRAIL_BRUSH_SIZE = 0.8f, BRUSH_FADEOUT_TIME = 20;
constexpr int32_t FOGGY_DENSITY = 3;        // blur passes that draw the fog
constexpr int32_t MAX_HINT_ITEM_COUNT = 6;  // items that a hint can show at once
// Names of assets that the game doesn't need at present: PaintBrush creates the torch's picture in code, and
// the shaders have no variants.
constexpr const char *DARK_SCENE_BRUSH_TEX_NAME = "mask", *DARK_SCENE_BRUSH_RES_PATH = "Prefabs/torch",
                     *POST_FX_SHADERVARIANT_NAME = "PostFXShaderCollection";

// The screen size for which the windows are designed.
constexpr int32_t REFERENCE_RESOLUTION_X = 1136, REFERENCE_RESOLUTION_Y = 640;
constexpr int32_t MAX_NAME_CHAR_COUNT = 20;
// Until new players choose a name, the server gives them one that consists of this word and their number.
constexpr const char* UNNAMED_PLAYER = "Detective";

constexpr const char *CASH_ICON = "icon_mainpanel_cash.png", *COIN_ICON = "icon_mainpanel_coin.png",
                     *EXP_ICON = "icon_mainpanel_exp.png", *VIT_ICON = "icon_mainpanel_energy.png";

// Bundles are files with assets. These stay loaded while the client runs.
constexpr const char *LOADING_IMAGE_BUNDLE = "loading_image.bundle", *SHADER_BUNDLE = "shader.bundle",
                     *DIALOG_BUNDLE = "UI_popup_0.bundle";
constexpr const char* EXHIBIT_ICON_BUNDLE = "atlas_exhibit_item_icon.bundle";  // objects to find in searches
constexpr const char* ATLAS_ICON_BUNDLE = "atlas_atlas_1.bundle";              // buttons, panels, symbols

// The URL of the game server, without "/" at the end. Initially that of a test server on this machine.
const std::string& ServerIP();
// Tells servers apart in the keys of stored values. This is the URL, or OWN_SERVER for a server that the
// client has started itself, since such a server has another port each time.
const std::string& ServerStorageId();
constexpr const char* OWN_SERVER = "own";
// Servers on other machines must use https, as the requests contain the player's access token. For an invalid
// URL, these functions log an error, keep the old URL and return false.
bool SetServerIP(const std::string& url, bool isStartedByClient = false);
bool SetResourceServer(const std::string& url);  // for downloading new assets; initially there is none

}  // namespace GameConst

namespace CommonData {

constexpr float MAXVIT = 120;        // energy regenerates up to this value
constexpr int32_t SHOPMAXBUY = 200;  // the most pieces that the shop sells at once

// Seconds (not milliseconds) to regenerate one point of energy. 0 until the server has sent this period.
inline int64_t MillisRecoverOneVit = 0;
void SetEnergyRecoveryPeriod(int64_t periodMillis);  // converts the server's value and stores it above

// A portrait that players can choose, in three versions: image is the large one, LitterHEAD ("little") the
// small one, and CartoonHEAD the one in the comic with which the game starts.
struct Head {
    const char *image, *CartoonHEAD, *LitterHEAD;
};
constexpr Head DEFAULT_PLAYER_IMAGE_LIST[] = {
    {"image_player_size1_1.png", "image_comics_newhand_role_1.png", "image_player_size2_1.png"},
    {"image_player_size1_2.png", "image_comics_newhand_role_2.png", "image_player_size2_2.png"},
    {"image_player_size1_3.png", "image_comics_newhand_role_3.png", "image_player_size2_3.png"},
    {"image_player_size1_4.png", "image_comics_newhand_role_4.png", "image_player_size2_4.png"}};
// Returns the small version of a portrait. Any other picture is returned unchanged.
std::string GetLitterHEAD(const std::string& portrait);

}  // namespace CommonData
}  // namespace QuarinGame
