#pragma once
#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <variant>

#include "platform/system/Format.h"

namespace QuarinGame {

// Analytics events, sent under these names. "star" means start, "police" officer, "Pintu" jigsaw, "carton"
// comic, "event" incident, "file" case file, "Pror" prop, "post" mail and "emil" feedback. "_in": the player
// has opened the feature's window. Some events, such as game_time and game_timefinish, are never sent.
#define QUARIN_EVENTS                                                                                        \
    Purchased, Login_LOGO, Login_ver, Login_updata, Login_SDK, Login_carton, Login_loading, game_start,      \
        game_policechoice, game_begin /*failed: no officer*/, game_time, game_propuse /*prop bought*/,       \
        game_use_propitem /*prop tapped*/, game_timefinish, game_finish, dialogue_star, dialogue_finish,     \
        event_start, event_begin /*failed: too few officers*/, event_Phase, event_finish, Pintu_star,        \
        Pintu_finish, carton_star, carton_finish, bag_in, Pror_use /*prop used or sold*/, shop_in, shop_buy, \
        blackmarket_in, blackmarket_buy, blackmarket_refresh, police_in, police_get, police_promote,         \
        file_in, file_choice, file_start, file_clue, file_NPC, file_NPCdialogue, file_task, file_story,      \
        achievement_in, achievement_get, title_in, title_get, title_use, user_in, user_music,                \
        user_soundeffect, user_purchaselimit, user_notice, user_help, user_emil, emil_send, user_account,    \
        post_in, post_read, activity_in, lotto_in, lotto_play, build_plan /*unlockable or unlocked*/
// Their parameters. The two names with "FromChapter" stand for the id of a scene that the player has entered
// from a case file. With "Finish", it is the scene that closes the case.
#define QUARIN_EVENT_PARAMETERS                                                                       \
    player_id, operating_sys, device_model, game_version, ContentID, ContentType, NumItems, Currency, \
        OfficerID, Description, Success, SceneID, Select_ChapterID, EnterSceneFromChapter,            \
        EnterChapterFinishSceneFromChapter, View_NPCInfo, PropItem_ID, PropItem_Num, Error_Times,     \
        Punish_Times, TotalTime

// UBS stands for "user behaviour statistics".
enum class UBSEventKeyName { QUARIN_EVENTS };
enum class UBSParamKeyName { QUARIN_EVENT_PARAMETERS };

using UBSParams = std::map<UBSParamKeyName, Platform::FormatValue>;

// Sends an event to all analytics services that are running. Most events have no value, or always 1. For the
// others it depends on the event: for Purchased it is the price, for game_finish 1 if the player has won.
void LogEvent(UBSEventKeyName key, std::optional<float> value = {},
              const std::optional<UBSParams>& params = {});

// Texts for the parameter Description. "VIT" is the player's energy.
namespace UBSDescription {
inline constexpr const char *NO_OFFICER_SELECTED = "未选择警员", *NOT_ENOUGH_VIT = "体力值不足",
                            *NOT_ENOUGH_OFFICER = "警员数量不足", *PROPUSE = "道具使用",
                            *PROPSELL = "道具卖出";
}

}  // namespace QuarinGame
