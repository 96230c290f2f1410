#include "game/meta/profile/PlayerInfoPanels.h"

#include "client/player/PlayerInfo.h"
#include "client/services/LocalizeModule.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/services/PopUpManager.h"
#include "client/session/GlobalInfo.h"
#include "client/session/OfPlayer.h"
#include "config/local/GameConst.h"
#include "config/tables/ServiceTables.h"
#include "engine/kernel/AudioModule.h"
#include "engine/kernel/StringUtils.h"
#include "events/AudioEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/PlayerEvents.h"
#include "net/Replies.h"
#include "platform/system/Format.h"
#include "ui/windows/SpecialWidgets.h"

namespace QuarinGame {

using namespace EngineCore;
using GameEvents::NetWorkEvents::SendMsg;
using Platform::Bind;

void RenameComponent::OnInit() {
    ProfileDialog::OnInit();
    m_inputName->AddChangeCallBack(Bind<&RenameComponent::OnNameChanged>(this));
    m_btnRename->AddClickCallBack(Bind<&RenameComponent::OnRenameTapped>(this));
}
void RenameComponent::OnShow(const Value& param) {
    ProfileDialog::OnShow(param);
    Replies::ListenWhileShown<&RenameComponent::OnRenameReply>(this);
    m_lastInputText.clear();
    m_inputName->SetText("");
    Refresh();
}

void RenameComponent::Refresh() {
    auto player = GlobalInfo::MY_PLAYER_INFO();
    if (!player) return;
    // The player's first change is free. Both versions of the tip contain the price of the later ones.
    auto price = ValueOf(ServiceSetting::RENAME_PRICE);
    m_renameCostMoney = player->HasRenamed() ? price : 0;
    m_lbRenameCost->SetText(m_renameCostMoney);
    m_lbRenameTips->SetText(LocalizeModule::GetString(
        player->HasRenamed() ? "UI_PLAYERINFO_RENAME_TIPS" : "rename.free", {price}));
    auto name = m_inputName->Text();
    bool isNewName = !StringUtils::IsNullEmptyOrWhiteSpace(name) && name != player->PlayerNickName();
    m_btnRename->SetVisible(isNewName);
}

void RenameComponent::OnNameChanged(const std::string& name) {
    // Chinese characters count twice, since they are wider.
    int width = static_cast<int>(Platform::ToUtf16(name).size()) + StringUtils::ChineseCountInString(name);
    if (width > GameConst::MAX_NAME_CHAR_COUNT) return m_inputName->SetText(m_lastInputText);
    m_lastInputText = name;
    Refresh();
}

void RenameComponent::OnRenameTapped(const Weak<SceneObject>&) {
    if (GlobalInfo::MY_PLAYER_INFO()->Cash() < m_renameCostMoney)
        return PopUpManager::OpenNormalOnePop("UI_PLAYERINFO_CASH_NOT_ENOUTH");
    m_btnRename->SetVisible(false);                       // until the reply has arrived
    auto request = MakePlayerRequest<CSRenameRequest>();  // contains the player's id
    request->set_newname(m_inputName->Text());
    SendMsg(request);
}
void RenameComponent::OnRenameReply(const std::shared_ptr<const SCRenameResponse>& reply) {
    Refresh();  // shows the button again
    // OnError() shows the message of an error. It returns false for errors that it doesn't know.
    if (MsgStatusCodeUtil::OnError(reply->result()) || reply->result() != MsgStatusCodeUtil::SUCCESS) return;
    PopUpManager::OpenNormalOnePop("UI_PLAYERINFO_RENAMESEC_TIPS");
    GameEvents::PlayerEvents::RequestLatestPlayerInfo();
    SetVisible(false);
}

// One of the pictures from which the player chooses theirs. Names call these pictures icons.
class PlayerChangeIconComponent::PlayerIconComponent final : public GameUIComponent {
public:
    void SetImageIconName(const std::string& name) { m_imgHeadIcon->SetTextureName(name); }
    void SetSelected(bool isSelected) { m_imgSelectMark->SetVisible(isSelected); }

private:
    // Make() creates widgets for existing objects, here "Background" and its child "Image".
    Weak<GameTexture> m_imgHeadIcon = Make<GameTexture>("Background");
    Weak<GameImage> m_imgSelectMark = Make<GameImage>("Background:Image");
};

void PlayerChangeIconComponent::OnInit() {
    ProfileDialog::OnInit();
    m_btnChangeIcon->AddClickCallBack(Bind<&PlayerChangeIconComponent::OnChangeTapped>(this));
    int count = static_cast<int>(std::size(CommonData::DEFAULT_PLAYER_IMAGE_LIST));
    m_playerIconContainer->EnsureSize<PlayerIconComponent>(count);
    for (int i = 0; i < count; ++i) {
        auto picture = m_playerIconContainer->GetChild<PlayerIconComponent>(i);
        picture->SetImageIconName(CommonData::DEFAULT_PLAYER_IMAGE_LIST[i].image);
        picture->AddClickCallBack(Bind(this, [this, i](const Weak<SceneObject>&) {
            EngineCoreEvents::AudioEvents::PlayEffectAudio(EngineCommonAudioKey::Button_Click_Common, {});
            OnSelectIconByIndex(i);
        }));
    }
}
void PlayerChangeIconComponent::OnShow(const Value& param) {
    ProfileDialog::OnShow(param);
    auto player = GlobalInfo::MY_PLAYER_INFO();
    for (int i = 0; i < m_playerIconContainer->ChildCount(); ++i)
        if (player && player->PlayerIcon() == CommonData::DEFAULT_PLAYER_IMAGE_LIST[i].image)
            m_selectedIcon = i;
    OnSelectIconByIndex(m_selectedIcon);
}
void PlayerChangeIconComponent::OnSelectIconByIndex(int index) {
    m_selectedIcon = index;
    for (int i = 0; i < m_playerIconContainer->ChildCount(); ++i)
        m_playerIconContainer->GetChild<PlayerIconComponent>(i)->SetSelected(i == index);
}
void PlayerChangeIconComponent::OnChangeTapped(const Weak<SceneObject>&) {
    std::string icon = CommonData::DEFAULT_PLAYER_IMAGE_LIST[m_selectedIcon].image;
    auto player = GlobalInfo::MY_PLAYER_INFO();
    if (player && player->PlayerIcon() != icon) {
        // Not ListenWhileShown(): this dialog closes before the reply arrives.
        Replies::Listen<&PlayerChangeIconComponent::OnChangedIconResponse>(this);
        auto request = std::make_shared<CSPlayerRenewIconReq>();
        request->set_newicon(icon);
        SendMsg(request);
    }
    SetVisible(false);
}
void PlayerChangeIconComponent::OnChangedIconResponse(
    const std::shared_ptr<const SCPlayerRenewIconResp>& reply) {
    Replies::StopListening<&PlayerChangeIconComponent::OnChangedIconResponse>(this);
    constexpr int32_t changed = 1;
    if (reply->result() == changed)  // The new picture comes with the player's data.
        GameEvents::NetWorkEvents::SendAsyncMsg(MakePlayerRequest<CSPlayerInfoRequest>());
}

}  // namespace QuarinGame
