#include <algorithm>

#include "client/player/PlayerInfo.h"
#include "client/services/Analytics.h"
#include "client/services/CommonHelper.h"
#include "client/services/LocalizeModule.h"
#include "client/session/OfPlayer.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "events/game/NetWorkEvents.h"
#include "game/common/ListItems.h"
#include "game/meta/mainscreen/RedPointManager.h"
#include "game/meta/officers/PolicePanels.h"
#include "net/Replies.h"
#include "platform/Log.h"
#include "ui/windows/GameUIContainer.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using GameEvents::NetWorkEvents::SendMsg;
using Platform::Bind;

namespace {

constexpr int32_t succeeded = 1;  // value of `result` in replies of the server

void PlaySelectionSound() {
    EngineCoreEvents::AudioEvents::PlayEffectAudio(EngineCommonAudioKey::table_change, {});
}

// An officer's icon in the list.
class ToggleIconItem final : public GameUIComponent {
public:
    int64_t Officer() const { return m_info; }
    void Refresh(int32_t idx, const ConfOfficer& officer, bool chosen, const ItemCallback& clicked) {
        m_item_idx = idx;
        m_info = officer.id;
        m_icon_img->SetSprite(officer.icon);
        m_item_btn->SetChecked(false);  // so that SetChecked(true) below calls the callback
        m_onItemIsClicked = clicked;
        m_item_btn->SetChecked(chosen);
    }
    void RedPointVisible(bool visible) { m_red_point->SetVisible(visible); }

private:
    void OnInit() override {
        m_item_btn->AddChangeCallBack(Bind(this, [this](bool on) { m_onItemIsClicked(on, m_item_idx); }));
    }

    Weak<GameImage> m_icon_img = Make<GameImage>("Icon"), m_red_point = Make<GameImage>("ImgWarn");
    Weak<GameCheckBox> m_item_btn = Make<GameCheckBox>(gameObject());
    ItemCallback m_onItemIsClicked;
    int32_t m_item_idx = 0;  // position in the list
    int64_t m_info = 0;      // id of the officer
};

// Title colour of the pages that aren't selected.
const Platform::Colour R_TOGGLE_DISABLE_COLOR{151 / 255.f, 181 / 255.f, 194 / 255.f, 1};

// The officers' window. Its first page lists all officers of the game, the others one profession each. Beside
// the list is a panel for the chosen officer: m_upgrade_window shows how to employ or promote them, and
// m_detail_window their abilities. Names call these panels windows, too.
//
// Employing and promoting an officer takes several items from the player's bag ("props"), so some names call
// both "combine". A badge, the "red point", marks the officers for whom the player has enough props.
class PoliceWholeUILogic final : public UILogicBase {
    struct Page {
        Weak<GameCheckBox> toggle;
        Weak<GameLabel> title;
        Weak<GameImage> red_point;
        Weak<GameUIEffect> effect;
        std::vector<UIOfficerInfo> officers;
    };

    void OnInit() override {
        // Parts of language keys, in the order of ENUM_PAGE_TYPE.
        const char* titles[] = {"all", "special", "patrol", "inspector", "bau", "csi", "forensic"};
        for (int i = 0; i < static_cast<int>(m_pages.size()); ++i) {
            auto& page = m_pages[i];
            page.toggle = Make<GameCheckBox>("Panel_down:leftBtn:" + std::to_string(i));
            page.title = page.toggle->Make<GameLabel>("Label");
            page.title->SetText(LocalizeModule::GetString(std::string("UI_Police.") + titles[i]));
            page.title->SetColor(R_TOGGLE_DISABLE_COLOR);
            page.red_point = page.toggle->Make<GameImage>("ImgWarn");
            page.effect = page.toggle->Make<GameUIEffect>("UI_haoyou");
            page.effect->SetEffectPrefabName("UI_haoyou.prefab");
            page.toggle->AddChangeCallBack(Bind(this, [this, i](bool on) { ChangePageType(i, on); }));
        }
        // The back button of each panel leads to the other panel.
        m_upgrade_window->RegisterBack(Bind<&PoliceWholeUILogic::OpenDetailWindow>(this));
        m_detail_window->RegisterBack(Bind(this, [this] { OpenUpgradeWindow(/*hasNewLevel=*/false); }));
    }

    void OnShow(const Value&) override {
        // The toggle only calls ChangePageType() if its state changes, so it is unchecked first.
        m_pages[0].toggle->SetChecked(false);
        m_pages[0].toggle->SetChecked(true);
        ShowRedPoints();
        Replies::ListenWhileShown<&PoliceWholeUILogic::OnEmployed>(this);
        Replies::ListenWhileShown<&PoliceWholeUILogic::OnPromoted>(this);
        Replies::ListenWhileShown<&PoliceWholeUILogic::OnOfficers>(this);
        Replies::ListenWhileShown<&PoliceWholeUILogic::OnProps>(this);
        LogEvent(UBSEventKeyName::police_in, /*value=*/1.f);
        CommonHelper::UItween(m_tweenPos);  // slides the window in
    }
    void OnHide() override { m_currentPageType = noPage; }

    void RefreshOfficerDatas() {
        for (size_t i = 0; i < m_pages.size(); ++i)
            m_pages[i].officers = PoliceUILogicAssist::GetOfficerByPageType(static_cast<ENUM_PAGE_TYPE>(i));
    }

    // A page was selected or deselected. `type` is its ENUM_PAGE_TYPE.
    void ChangePageType(int type, bool on) {
        auto& page = m_pages[type];
        if (on) {
            if (m_currentPageType != noPage) PlaySelectionSound();  // no sound when the window opens
            if (type == m_currentPageType) return;
            m_currentPageType = type;
            m_choose_item_idx = 0;
            m_last_choose_item_idx = -1;
            for (auto& other : m_pages) other.effect->SetVisible(&other == &page);
        }
        ChangePage(page, on);
    }
    // Shows whether the page is selected. If so, lists its officers.
    void ChangePage(Page& page, bool on) {
        page.title->SetColor(on ? Platform::Colour{1, 1, 1, 1} : R_TOGGLE_DISABLE_COLOR);
        if (!on) return;
        RefreshOfficerDatas();
        Refresh(page.officers);
    }
    // Lists these officers. The item of the chosen one calls OnPoliceItemClicked(), which opens the panel.
    void Refresh(const std::vector<UIOfficerInfo>& officers) {
        if (officers.empty()) CloseRightWindow();
        auto count = static_cast<int32_t>(officers.size());
        m_grid->EnsureSize<ToggleIconItem>(count);
        for (int32_t i = 0; i < count; ++i)
            m_grid->GetChild<ToggleIconItem>(i)->Refresh(
                i, *officers[i].m_data, i == m_choose_item_idx,
                Bind<&PoliceWholeUILogic::OnPoliceItemClicked>(this));
        ShowRedPoints();
        m_scroll_view->ScrollToTop();
    }
    void OnPoliceItemClicked(bool on, int32_t idx) {
        if (!on) return;
        // A new page chooses its first officer itself, without a sound.
        if (std::exchange(m_last_choose_item_idx, idx) != -1) PlaySelectionSound();
        m_choose_item_idx = idx;
        OpenUpgradeWindow(/*hasNewLevel=*/false);
    }

    const ConfOfficer* ChosenOfficer() const {
        if (m_currentPageType == noPage) return nullptr;
        auto& officers = m_pages[m_currentPageType].officers;
        return m_choose_item_idx < static_cast<int32_t>(officers.size()) ? officers[m_choose_item_idx].m_data
                                                                         : nullptr;
    }
    // hasNewLevel: the officer was just employed or promoted, which plays an effect.
    void OpenUpgradeWindow(bool hasNewLevel) {
        auto* officer = ChosenOfficer();
        if (!officer) return;
        m_detail_window->SetVisible(false);
        m_upgrade_window->Refresh(*officer, PoliceUILogicAssist::GetOfficerServerInfo(*officer), hasNewLevel);
        m_upgrade_window->SetVisible(true);
    }
    void OpenDetailWindow() {
        auto* officer = ChosenOfficer();
        if (!officer) return;
        m_upgrade_window->SetVisible(false);
        m_detail_window->Refresh(*officer, PoliceUILogicAssist::GetOfficerServerInfo(*officer));
        m_detail_window->SetVisible(true);
    }

    void CloseRightWindow() {
        m_upgrade_window->SetVisible(false);
        m_detail_window->SetVisible(false);
    }

    // Updates the badges of the officers, and of the pages that list them.
    void ShowRedPoints() {
        auto& badges = RedPointManager::Instance();
        badges.RefreshAllOfficersListCouldCombine();  // finds those who can be employed or promoted
        bool hasAnyPageBadge = false;
        for (size_t i = 1; i < m_pages.size(); ++i) {
            auto& officers = m_pages[i].officers;
            bool hasBadge = std::any_of(officers.begin(), officers.end(), [&](auto& officer) {
                return badges.IsThisOfficerInCombinedList(officer.m_data->id);
            });
            m_pages[i].red_point->SetVisible(hasBadge);
            hasAnyPageBadge = hasAnyPageBadge || hasBadge;
        }
        m_pages[0].red_point->SetVisible(hasAnyPageBadge);
        for (int i = 0; i < m_grid->ChildCount(); ++i) {
            auto item = m_grid->GetChild<ToggleIconItem>(i);
            item->RedPointVisible(badges.IsThisOfficerInCombinedList(item->Officer()));
        }
    }

    // After an officer was employed or promoted, the window requests the list of officers, then the bag, and
    // then shows the new level.
    void OnEmployed(const std::shared_ptr<const SCOfficerCombineResponse>& reply) {
        if (reply->result() != succeeded) return DebugUtil::LogWarning("雇佣警员失败");  // "employing failed"
        ReqServerOfficerInfo();
        if (auto* officer = ChosenOfficer())
            LogEvent(UBSEventKeyName::police_get, /*value=*/{},
                     UBSParams{{UBSParamKeyName::ContentID, officer->id}});
    }
    void OnPromoted(const std::shared_ptr<const SCOfficerUpdateResponse>& reply) {
        if (reply->result() != succeeded) return DebugUtil::LogWarning("升级警员失败");  // "promoting failed"
        auto* officer = ChosenOfficer();
        // The player's record of the officer still has the old level.
        if (auto record = officer ? PoliceUILogicAssist::GetOfficerServerInfo(*officer) : nullptr)
            LogEvent(UBSEventKeyName::police_promote, /*value=*/{},
                     UBSParams{{UBSParamKeyName::ContentID, officer->id},
                               {UBSParamKeyName::NumItems, record->level() + 1}});
        ReqServerOfficerInfo();
    }
    void ReqServerOfficerInfo() {
        m_hasNewLevel = true;
        SendMsg(MakePlayerRequest<CSOfficerListRequest>());
    }
    // PlayerInfoManager also handles this reply, and has updated the player's officers before this call. It
    // requests the list itself if the reply to employing or promoting was lost. Then no effect is played.
    void OnOfficers(const std::shared_ptr<const SCOfficerListResponse>&) {
        if (m_hasNewLevel) return ReqServerBagInfo();
        if (m_upgrade_window->Visible()) OpenUpgradeWindow(/*hasNewLevel=*/false);
        ShowRedPoints();
    }
    static void ReqServerBagInfo() { SendMsg(std::make_shared<CSPlayerPropRequest>()); }
    // Opens the upgrade panel for an officer with a new level. Otherwise only refreshes it if it is open:
    // other windows request the bag, too.
    void OnProps(const std::shared_ptr<const SCPlayerPropResponse>&) {
        bool hasNewLevel = std::exchange(m_hasNewLevel, false);
        if (hasNewLevel || m_upgrade_window->Visible()) OpenUpgradeWindow(hasNewLevel);
        ShowRedPoints();
    }

    static constexpr int noPage = -1;
    Weak<GameUIComponent> m_panel_down = Make<GameUIComponent>("Panel_down");
    Weak<KXGUI::TweenPosition> m_tweenPos = m_panel_down->gameObject()->Get<KXGUI::TweenPosition>();
    Weak<PoliceUpgradeUI> m_upgrade_window = Make<PoliceUpgradeUI>("Panel_down:Right_Root:Upgrade");
    Weak<PoliceDetailUI> m_detail_window = Make<PoliceDetailUI>("Panel_down:Right_Root:detail");
    Weak<GameScrollView> m_scroll_view = Make<GameScrollView>("Panel_down:Panel");
    Weak<GameUIContainer> m_grid = Make<GameUIContainer>("Panel_down:Panel:grid");
    std::array<Page, 7> m_pages;
    int m_currentPageType = noPage;
    int32_t m_choose_item_idx = 0;        // position of the chosen officer in the list
    int32_t m_last_choose_item_idx = -1;  // -1: the page is new
    bool m_hasNewLevel = false;  // an officer was employed or promoted, and the new bag hasn't arrived yet
};
REGISTER_WINDOW(PoliceWholeUILogic, "UI_Police.prefab")

}  // namespace
}  // namespace QuarinGame
