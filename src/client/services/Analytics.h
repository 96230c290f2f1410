#pragma once
#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <variant>

#include "platform/system/Format.h"

namespace QuarinGame {

// Analytics events, by feature. They are sent under these names. "_in": the player has opened the feature's
// window. "star" stands for "start". Some events are never sent.
// clang-format off
#define QUARIN_EVENTS                                                                                        \
    /* purchase */   Purchased,                                                                              \
    /* login */      Login_LOGO, Login_ver, Login_updata, Login_SDK, Login_carton, Login_loading,            \
    /* search */     game_start, game_policechoice, game_begin /*refused: no officer*/, game_time,           \
                     game_propuse /*prop bought*/, game_use_propitem, game_timefinish, game_finish,          \
    /* dialogue */   dialogue_star, dialogue_finish,                                                         \
    /* incident */   event_start, event_begin /*refused: too few officers*/, event_Phase, event_finish,      \
    /* jigsaw */     Pintu_star, Pintu_finish, /* comic */ carton_star, carton_finish,                       \
    /* bag */        bag_in, Pror_use /*prop used or sold*/,                                                 \
    /* shops */      shop_in, shop_buy, blackmarket_in, blackmarket_buy, blackmarket_refresh,                \
    /* officers */   police_in, police_get, police_promote,                                                  \
    /* case file */  file_in, file_choice, file_start, file_clue, file_NPC, file_NPCdialogue, file_task,     \
                     file_story,                                                                             \
    /* profile */    achievement_in, achievement_get, title_in, title_get, title_use,                        \
    /* settings */   user_in, user_music, user_soundeffect, user_purchaselimit, user_notice, user_help,      \
                     user_emil /*feedback window*/, emil_send /*feedback sent*/, user_account,               \
    /* mails */      post_in, post_read, /* activities */ activity_in, lotto_in, lotto_play,                 \
    /* city */       build_plan /*a building can be unlocked, or has been*/
// Their parameters. What ContentID and ContentType mean depends on the event.
#define QUARIN_EVENT_PARAMETERS                                                                              \
    /* all events */ player_id, operating_sys, device_model, game_version,                                   \
    /* general */    ContentID, ContentType, NumItems, Currency, OfficerID, Description, Success, SceneID,   \
    /* case file */  Select_ChapterID /*each case is a chapter*/, EnterSceneFromChapter /*scene id*/,        \
                     EnterChapterFinishSceneFromChapter /*id of the scene that closes the case*/,            \
                     View_NPCInfo /*id of the person*/,                                                      \
    /* props */      PropItem_ID, PropItem_Num,                                                              \
    /* not used */   Error_Times, Punish_Times, TotalTime
// clang-format on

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
