#pragma once

namespace QuarinGame {

// Keys of the table Sound. Each action has its own key, even if several use the same sound file.
// clang-format off
#define QUARIN_SOUNDS(X)                                                                                    \
    X(activity_change) X(mail_change) X(file_page) X(file_open) X(mail_openletter) X(achievement_detail)    \
    X(role_title) X(task_next) X(bag_open) X(shop_open) X(policeman_open) X(achievement_open)               \
    X(friend_open) X(mail_open) X(role_open) X(qiandao_open) X(activity_open) X(item_sold)                  \
    X(bag_soldadd) X(shop_buycoin) X(shop_buycash) X(shop_add) X(shop_refresh) X(friend_heads)              \
    X(achievement_get) X(mail_giftget) X(gift_open) X(friend_getgift) X(friend_gift) X(item_use)            \
    X(policeman_promote) X(policeman_hire) X(friend_send) X(friend_consent) X(friend_addfriend)             \
    X(friend_consentapply) X(friend_unfriend) X(lotto_playing) X(lotto_show) X(task_button)                 \
    X(task_confrim) X(event_choice) X(task_policechoice) X(task_policecancel) X(game_star)                  \
    X(game_exhibit) X(game_error) X(error) X(timeover) X(policeman_skill) X(sucess) X(fail) X(knock)        \
    X(jigsaw_click) X(jigsaw_put) X(jigsaw_putdone) X(jigsaw_done) X(item_xunwujing) X(item_tanceyi)        \
    X(item_boom) X(item_jiashiqi) X(item_shizhijin) X(item_yingjideng)
// clang-format on
#define QUARIN_MUSIC(X) X(Main_UI) X(Game_01) X(Event_01)

#define QUARIN_KEY(key) inline constexpr const char* key = #key;
namespace GameCustomAudioKey {
QUARIN_SOUNDS(QUARIN_KEY)
}
namespace GameCustomeMusicKey {
QUARIN_MUSIC(QUARIN_KEY)
}
#undef QUARIN_KEY

}  // namespace QuarinGame
