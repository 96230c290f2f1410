#pragma once
#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <variant>

#include "platform/system/Format.h"

namespace QuarinGame {

// What players do, for the services that count it. An event's name is the name that is sent.
#define QUARIN_EVENTS(X)                                                                                     \
    X(Purchased)                                                                                             \
    X(Login_LOGO)                                                                                            \
    X(Login_ver) X(Login_updata) X(Login_SDK) X(Login_carton) X(Login_loading) X(game_start)                 \
        X(game_policechoice) X(game_begin) X(game_time) X(game_propuse) X(game_use_propitem)                 \
            X(game_timefinish) X(game_finish) X(dialogue_star) X(dialogue_finish) X(event_start)             \
                X(event_begin) X(event_Phase) X(event_finish) X(Pintu_star) X(Pintu_finish) X(carton_star)   \
                    X(carton_finish) X(bag_in) X(Pror_use) X(shop_in) X(shop_buy) X(blackmarket_in)          \
                        X(blackmarket_buy) X(blackmarket_refresh) X(police_in) X(police_get)                 \
                            X(police_promote) X(file_in) X(file_choice) X(file_start) X(file_clue)           \
                                X(file_NPC) X(file_NPCdialogue) X(file_task) X(file_story) X(achievement_in) \
                                    X(achievement_get) X(title_in) X(title_get) X(title_use) X(user_in)      \
                                        X(user_music) X(user_soundeffect) X(user_purchaselimit)              \
                                            X(user_notice) X(user_help) X(user_emil) X(emil_send)            \
                                                X(user_account) X(post_in) X(post_read) X(activity_in)       \
                                                    X(lotto_in) X(lotto_play) X(build_plan)
#define QUARIN_EVENT_PARAMETERS(X)                                                                   \
    X(player_id)                                                                                     \
    X(operating_sys)                                                                                 \
    X(device_model) X(game_version) X(ContentID) X(ContentType) X(NumItems) X(Currency) X(OfficerID) \
        X(Description) X(Success) X(SceneID) X(Select_ChapterID) X(EnterSceneFromChapter)            \
            X(EnterChapterFinishSceneFromChapter) X(View_NPCInfo) X(PropItem_ID) X(PropItem_Num)     \
                X(Error_Times) X(Punish_Times) X(TotalTime)

#define QUARIN_MEMBER(name) name,
enum class UBSEventKeyName { QUARIN_EVENTS(QUARIN_MEMBER) };
enum class UBSParamKeyName { QUARIN_EVENT_PARAMETERS(QUARIN_MEMBER) };
#undef QUARIN_MEMBER

using UBSParams = std::map<UBSParamKeyName, Platform::FormatValue>;

// To every service that started. Does nothing before they did.
void LogEvent(UBSEventKeyName key, std::optional<float> value = {},
              const std::optional<UBSParams>& params = {});

// Texts that some events carry as their Description.
namespace UBSDescription {
inline constexpr const char *NO_OFFICER_SELECTED = "未选择警员", *NOT_ENOUGH_VIT = "体力值不足",
                            *NOT_ENOUGH_OFFICER = "警员数量不足", *PROPUSE = "道具使用",
                            *PROPSELL = "道具卖出";
}

}  // namespace QuarinGame
