#include "game/social/FriendHead.h"

#include "client/services/CommonTools.h"
#include "client/services/LocalizeModule.h"
#include "config/tables/AchievementTables.h"
#include "config/tables/ServiceTables.h"
#include "game/social/FriendDataManager.h"

namespace QuarinGame {

using Platform::Bind;

void ShowHead(const Weak<GameNetworkRawImage>& picture, const PlayerFriendMsg& who,
              const std::string& placeholder) {
    auto& store = FriendDataManager::Instance();
    if (auto kept = store.Icon(who.playerid(), who.icon())) return picture->SetTexture(kept);
    picture->SetTextureName(placeholder);
    picture->OnLoadFinish = Bind(picture.Get(), [player = who.playerid(), url = who.icon(),
                                                 &store](const Ref<Platform::Texture>& texture) {
        store.KeepIcon({player, url, texture});
    });
    picture->SetTextureName(who.icon());
}

// The names of built-in players are text keys that equal the English text. Names of other players are never
// translated, even if they equal a text key.
std::string NameOf(const std::string& name) {
    auto* row = ConfLanguage::Get(name);
    return row && row->English == name ? LocalizeModule::GetString(name) : CommonTools::GetPlayerName(name);
}
std::string NameOf(const PlayerFriendMsg& who) { return NameOf(who.name()); }
std::string TitleOf(const PlayerFriendMsg& who) {
    auto* title = ConfTitle::Get(who.titleid());
    return title ? LocalizeModule::GetString(title->name) : "";
}

void FriendHead::Refresh(const PlayerFriendMsg& who) {
    const std::string defaultIcon = "image_player_size2_1.png";
    bool isFromWeb = CommonTools::IsNeedDownloadIcon(who.icon());
    m_head_icon->SetVisible(!isFromWeb);
    m_head_tex->SetVisible(isFromWeb);
    if (isFromWeb)
        ShowHead(m_head_tex, who, defaultIcon);
    else
        m_head_icon->SetSprite(who.icon().empty() ? defaultIcon : who.icon());
    m_gender_icon->SetActive(ShowsGender);
    m_gender_icon->SetSprite(CommonTools::GetGenderIcon(who.gender()));
    m_lvl_text->SetText(LocalizeModule::GetString("friend_level", {int64_t{who.level()}}));
}

}  // namespace QuarinGame
