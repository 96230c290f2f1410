#include "game/social/FriendHead.h"

#include "client/services/CommonTools.h"
#include "client/services/LocalizeModule.h"
#include "config/tables/AchievementTables.h"
#include "config/tables/ServiceTables.h"
#include "game/social/FriendDataManager.h"

namespace QuarinGame {

using Platform::Bind;

void ShowProfilePicture(const Weak<GameNetworkRawImage>& picture, const PlayerFriendMsg& player,
                        const std::string& placeholder) {
    auto& store = FriendDataManager::Instance();
    if (auto cached = store.FindIcon(player.playerid(), player.icon())) return picture->SetTexture(cached);
    picture->SetTextureName(placeholder);  // visible until the download below is complete
    picture->OnLoadFinish = Bind(picture.Get(), [id = player.playerid(), url = player.icon(),
                                                 &store](const Ref<Platform::Texture>& texture) {
        store.CacheIcon({id, url, texture});
    });
    picture->SetTextureName(player.icon());
}

// Translates the names of built-in players, such as "Marlowe". Such a name is a language key that equals its
// English text. Other keys, such as "friend_level", stay as they are: a player may have chosen one as a name.
std::string DisplayedName(const std::string& name) {
    auto* row = ConfLanguage::Get(name);
    bool isBuiltInName = row && row->English == name;
    if (isBuiltInName) return LocalizeModule::GetString(name);
    return CommonTools::GetPlayerName(name);  // translates only the default name of new players
}
std::string DisplayedName(const PlayerFriendMsg& player) { return DisplayedName(player.name()); }
std::string TitleOf(const PlayerFriendMsg& player) {
    auto* title = ConfTitle::Get(player.titleid());
    return title ? LocalizeModule::GetString(title->name) : "";
}

void FriendHead::Refresh(const PlayerFriendMsg& player) {
    const std::string defaultIcon = "image_player_size2_1.png";
    // Pictures of the game are sprites. Those from the web need another widget.
    bool isFromWeb = CommonTools::IsNeedDownloadIcon(player.icon());
    m_head_icon->SetVisible(!isFromWeb);
    m_head_tex->SetVisible(isFromWeb);
    if (isFromWeb)
        ShowProfilePicture(m_head_tex, player, defaultIcon);
    else
        m_head_icon->SetSprite(player.icon().empty() ? defaultIcon : player.icon());
    m_gender_icon->SetActive(ShowsGender);
    m_gender_icon->SetSprite(CommonTools::GetGenderIcon(player.gender()));
    m_lvl_text->SetText(LocalizeModule::GetString("friend_level", {int64_t{player.level()}}));
}

}  // namespace QuarinGame
