#include <algorithm>

#include "client/player/GuidNewManager.h"
#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/services/LocalizeModule.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/session/GameSettingUIComponent.h"
#include "client/session/GlobalInfo.h"
#include "client/session/LoginUtil.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "events/game/GameEntryEvents.h"
#include "events/game/NetWorkEvents.h"
#include "game/common/PictureWidgets.h"
#include "game/common/PlayerAchievementComponent.h"
#include "game/meta/profile/PlayerTitleComponent.h"
#include "game/meta/trophies/AchievementTools.h"
#include "net/Replies.h"
#include "platform/Log.h"
#include "ui/windows/UIDefine.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using GameEvents::NetWorkEvents::SendMsg;
using Platform::Bind;

namespace {

// The profile of the player, with the settings beside it. Names with "rank" are about the player's title.
class PlayerInfoUILogic final : public UILogicBase {
    void OnInit() override {
        StaysOpenAfterOutage = false;  // closes if the connection was lost
        SetCloseBtnID("Panel_main:Button_close");
        m_btnChangeNick->AddClickCallBack(Bind<&PlayerInfoUILogic::OnBtnChangePlayerNameClick>(this));
        m_btnChangeIcon->AddClickCallBack(Bind<&PlayerInfoUILogic::OnBtnChangePlayerIconClick>(this));
        m_rank_btn->AddClickCallBack(Bind<&PlayerInfoUILogic::OnBtnRank>(this));
        m_btnCopyIdNumber->AddClickCallBack(Bind<&PlayerInfoUILogic::OnBtnCopyPlayerIDClick>(this));
        m_btnAchievementDetail->AddClickCallBack(
            Bind<&PlayerInfoUILogic::OnBtnShowAchievementDetailClick>(this));
    }

    void OnShow(const Value&) override {
        WhileShown(PlayerInfoManager::OnPlayerInfoUpdatedEvent,
                   Bind<&PlayerInfoUILogic::RefreshPlayerInfo>(this));
        WhileShown(GameEvents::UIEvents::UI_PlayerTitle_Event::OnChoose,
                   Bind<&PlayerInfoUILogic::OnRankChoose>(this));
        Replies::ListenWhileShown<&PlayerInfoUILogic::OnAchievement>(this);
        Replies::ListenWhileShown<&PlayerInfoUILogic::OnTitle>(this);
        Replies::ListenWhileShown<&PlayerInfoUILogic::OnAccountBound>(this);
        Replies::ListenWhileShown<&PlayerInfoUILogic::OnAccessToken>(this);
        // Tells the settings panel that it isn't the one of the login window.
        m_gameSettingComponent->SetPlayerInfoStatus(true);
        // The button appears when the tutorial has introduced the achievements.
        m_btnAchievementDetail->SetVisible(GuidNewManager::Instance().GetProgressByIndex(Lesson::Trophies));
        RefreshPlayerInfo();
        SendMsg(std::make_shared<CSAchievementRequest>());
        SendMsg(std::make_shared<CSTitleGetRequest>());
    }

    void OnHide() override {
        for (auto& panel :
             {Weak<GameUIComponent>(m_panelRename), Weak<GameUIComponent>(m_panelPlayerChangeIcon),
              Weak<GameUIComponent>(m_playTitle_com), Weak<GameUIComponent>(m_panelCopyIdTip)})
            panel->SetVisible(false);
    }

    void OnBtnChangePlayerNameClick() { m_panelRename->SetVisible(true); }
    void OnBtnChangePlayerIconClick() { m_panelPlayerChangeIcon->SetVisible(true); }
    void OnBtnRank() { m_playTitle_com->SetVisible(true); }
    void OnBtnCopyPlayerIDClick() { m_panelCopyIdTip->CopyAndShow(m_lbPlayerIdNumber->Text()); }
    void OnBtnShowAchievementDetailClick() {
        CloseFrame();
        GameEvents::UIEvents::UI_GameEntry_Event::OnOpenPanel(UIDefine::UI_ACHIEVEMENT);
    }

    void RefreshPlayerInfo() {
        auto player = GlobalInfo::MY_PLAYER_INFO();
        if (!player) return DebugUtil::Log("player info is not initialize,please log in");
        m_lbPlayerNick->SetText(player->PlayerNickName());
        m_imgPlayerIcon->SetTextureName(player->PlayerIcon());
        m_lbPlayerLevel->SetText(LocalizeModule::GetString("UI_start_1.lvl", {int64_t{player->Level()}}));
        m_ExpProgress->SetValue(player->LevelProgress());
        m_lbPlayerIdNumber->SetText(player->Player_id());
        if (m_panelRename->Visible()) m_panelRename->Refresh();
    }

    // Shows the four achievements that were reached last.
    void OnAchievement(const std::shared_ptr<const SCAchievementResponse>& reply) {
        if (reply->has_status()) return;  // an error
        std::vector<const AchievementMsg*> reached;
        for (auto& achievement : reply->achievements())
            if (AchievementTools::ReachedStages(achievement)) reached.push_back(&achievement);
        // Of those with the same time, the last one in the list comes first.
        std::reverse(reached.begin(), reached.end());
        std::stable_sort(reached.begin(), reached.end(), [](auto* a, auto* b) {
            return AchievementTools::getFinishTime(*a) > AchievementTools::getFinishTime(*b);
        });
        reached.resize(std::min<size_t>(reached.size(), 4));
        m_noAchievements->SetVisible(reached.empty());
        m_containerPlayerAchievement->EnsureSize<PlayerAchievementComponent>(
            static_cast<int>(reached.size()));
        for (size_t i = 0; i < reached.size(); ++i) {
            int highestStage = AchievementTools::ReachedStages(*reached[i]) - 1;  // 0 to 2
            m_containerPlayerAchievement->GetChild<PlayerAchievementComponent>(static_cast<int>(i))
                ->SetData(*reached[i], highestStage);
        }
    }

    void OnTitle(const std::shared_ptr<const SCTitleGetResponse>& reply) {
        // Without a title, this id is 0, which clears the previous title: it may have expired.
        m_playTitle_com->SetChooseTitle(reply->title().titleid());
        if (reply->has_status() || !reply->has_title()) return m_rank_lab->SetText("");
        OnRankChoose({}, reply->title().titleid());
    }
    void OnRankChoose(const Weak<TitleComponent>&, int64_t id) {
        auto* title = ConfTitle::Get(id);
        m_rank_lab->SetText(title ? LocalizeModule::GetString(title->name) : "No");
    }

    // The player has bound their account to a social account ("third account"), which is used for the next
    // logins.
    void OnAccountBound(const std::shared_ptr<const SCFBBindResponse>& reply) {
        if (MsgStatusCodeUtil::OnError(*reply)) return;  // has shown a message to the player
        if (reply->has_status())                         // an error without such a message
            DebugUtil::LogError("bind facebook error code = ", reply->status().code());
        else
            LoginUtil::UseThirdAccount(reply->identify());
    }
    // The server has accepted the social account, and sends an access token.
    void OnAccessToken(const std::shared_ptr<const SCIdentifyCheckRepsonse>& reply) {
        if (!MsgStatusCodeUtil::OnError(*reply)) LoginUtil::RecordToken(reply->accesstoken());
    }

    Weak<GameUIComponent> m_leftRootComponent = Make<GameUIComponent>("Panel_main:Panel_lift"),
                          m_noAchievements =
                              m_leftRootComponent->Make<GameUIComponent>("Image_achievement:Text_nobody");
    // A widget in the left half of the window.
    template <class T>
    Weak<T> Left(const std::string& id) {
        return m_leftRootComponent->Make<T>(id);
    }
    Weak<GameLabel> m_lbPlayerNick = Left<GameLabel>("Image_name:Text (1)"),
                    m_rank_lab = Left<GameLabel>("Image_rank:Dropdown:Label"),
                    m_lbPlayerIdNumber = Left<GameLabel>("Image_id:Text (1)"),
                    m_lbPlayerLevel = Left<GameLabel>("RawImage_head:Slider:Text_number");
    Weak<GameProgressBar> m_ExpProgress = Left<GameProgressBar>("RawImage_head:Slider");
    Weak<GameNetworkRawImage> m_imgPlayerIcon = Left<GameNetworkRawImage>("RawImage_head");
    Weak<GameUIContainer> m_containerPlayerAchievement =
        Left<GameUIContainer>("Image_achievement:Scroll View:Viewport");
    Weak<GameButton> m_btnChangeNick = Left<GameButton>("Image_name:Button"),
                     m_btnChangeIcon = Left<GameButton>("RawImage_head:Button"),
                     m_btnAchievementDetail = Left<GameButton>("Image_achievement:Button"),
                     m_btnCopyIdNumber = Left<GameButton>("Image_id:Button"),
                     m_rank_btn = Left<GameButton>("Image_rank:Dropdown");
    Weak<GameSettingUIComponent> m_gameSettingComponent =
        Make<GameSettingUIComponent>("Panel_main:Panel_right");
    Weak<CopyIDComponent> m_panelCopyIdTip = Make<CopyIDComponent>("Panel_copyID");
    Weak<RenameComponent> m_panelRename = Make<RenameComponent>("Panel_rename_1");
    Weak<PlayerChangeIconComponent> m_panelPlayerChangeIcon =
        Make<PlayerChangeIconComponent>("Panel_exchangeimage");
    Weak<PlayerTitleComponent> m_playTitle_com = Make<PlayerTitleComponent>("Panel_exchangetitle");
};
REGISTER_WINDOW(PlayerInfoUILogic, "UI_playerdetail_1.prefab")

}  // namespace
}  // namespace QuarinGame
