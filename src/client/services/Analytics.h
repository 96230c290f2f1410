#pragma once
#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <variant>

#include "platform/system/Format.h"

namespace QuarinGame {

// Events for the analytics services, which get them under these names. "_in" means that the player has opened
// the feature's window, and "star" means start. In a search, the player looks for hidden objects; in an
// incident, they choose an officer for each phase. Each chapter of the story is a case, with its case file.
// clang-format off
#define QUARIN_EVENTS                                                                                        \
    /* store */      Purchased /*paid with real money*/,                                                     \
    /* login */      Login_LOGO /*login started*/, Login_ver /*unused*/, Login_updata /*unused*/,            \
                     Login_SDK /*login of the social network opened*/,                                       \
                     Login_carton /*comic for new players opened*/, Login_loading /*unused*/,                \
    /* search */     game_start, game_policechoice /*sent for each chosen officer*/,                         \
                     game_begin /*start failed: no officer chosen*/, game_time /*unused*/,                   \
                     game_propuse /*prop bought*/, game_use_propitem /*prop used*/,                          \
                     game_timefinish /*unused*/, game_finish,                                                \
    /* dialogue */   dialogue_star, dialogue_finish,                                                         \
    /* incident */   event_start, event_begin /*start failed: too few officers chosen*/,                     \
                     event_Phase /*phase finished*/, event_finish,                                           \
    /* jigsaw */     Pintu_star, Pintu_finish, /* comic */ carton_star, carton_finish,                       \
    /* bag */        bag_in, Pror_use /*prop used or sold*/,                                                 \
    /* shops */      shop_in, shop_buy, blackmarket_in, blackmarket_buy, blackmarket_refresh,                \
    /* officers */   police_in, police_get, police_promote,                                                  \
    /* case file */  file_in, file_choice /*case chosen*/, file_start /*scene chosen*/,                      \
                     file_clue /*clues opened, or last scene chosen*/, file_NPC /*person chosen*/,           \
                     file_NPCdialogue /*talk started*/, file_task /*tasks opened*/,                          \
                     file_story /*report opened*/,                                                           \
    /* profile */    achievement_in, achievement_get /*claimed*/, title_in, title_get /*unused*/, title_use, \
    /* settings */   user_in /*unused*/, user_music, user_soundeffect, user_purchaselimit /*unused*/,        \
                     user_notice /*unused*/, user_help, user_emil /*feedback form opened*/,                  \
                     emil_send /*feedback sent*/, user_account /*unused*/,                                   \
    /* mailbox */    post_in, post_read /*value: number of unread mails*/,                                   \
    /* activities */ activity_in, lotto_in, lotto_play,                                                      \
    /* city */       build_plan /*sent when a building can be unlocked, and again when it is*/
// Their parameters. What ContentID and ContentType mean depends on the event.
#define QUARIN_EVENT_PARAMETERS                                                                              \
    /* automatic */  player_id, operating_sys, device_model, game_version, /*callers leave these out*/       \
    /* general */    ContentID, ContentType, NumItems, Currency, OfficerID, Description, Success, SceneID,   \
    /* case file */  Select_ChapterID /*chosen case*/, EnterSceneFromChapter /*chosen scene*/,               \
                     EnterChapterFinishSceneFromChapter /*last scene*/, View_NPCInfo /*chosen person*/,      \
    /* props */      PropItem_ID /*of the bought offer*/, PropItem_Num,                                      \
    /* unused */     Error_Times, Punish_Times, TotalTime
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
