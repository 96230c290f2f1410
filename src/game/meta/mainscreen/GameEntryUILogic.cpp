#include <array>

#include "client/GameHooks.h"
#include "client/player/GuidNewManager.h"
#include "client/services/GameCustomAudioKey.h"
#include "engine/kernel/AudioModule.h"
#include "engine/kernel/TimeModule.h"
#include "events/AudioEvents.h"
#include "events/UIEvent.h"
#include "events/game/GameEntryEvents.h"
#include "events/game/GameSystemEvents.h"
#include "events/game/GuidEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/RedPointEvents.h"
#include "game/common/GameEntryCommonManager.h"
#include "game/guide/GuidNewMainIconUILogic.h"
#include "game/meta/mainscreen/GameEntry.h"
#include "game/meta/mainscreen/PlayerTaskComponent.h"
#include "ui/windows/ControlWidgets.h"
#include "ui/windows/GameUIEffect.h"
#include "ui/windows/UIDefine.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using namespace GameEvents;
using Platform::Bind;
namespace MainScreenEvents = UIEvents::UI_GameEntry_Event;

namespace {

// The tabs of the main screen from left to right. Each is identified by the window that it opens.
struct GameEntryTab {
    const char *window, *sound;
};
constexpr std::array<GameEntryTab, 7> gameEntryTabs{
    {{UIDefine::UI_CITY, EngineCommonAudioKey::table_change},
     {UIDefine::UI_CHAPTER, GameCustomAudioKey::file_open},
     {UIDefine::UI_POLICE, GameCustomAudioKey::policeman_open},
     {UIDefine::UI_BAG, GameCustomAudioKey::bag_open},
     {UIDefine::UI_ACHIEVEMENT, GameCustomAudioKey::achievement_open},
     {UIDefine::UI_SHOP, GameCustomAudioKey::shop_open},
     {UIDefine::UI_FRIEND, GameCustomAudioKey::friend_open}}};

// Indices of this list. Tab 0 is the city.
constexpr int officersTab = 2, achievementsTab = 4, friendsTab = 6;

// Label colours: of the chosen tab (m_pressColor) and of the others.
const Platform::Colour m_defaultColor{0.4627451f, 0.58431375f, 0.6431373f, 1}, m_pressColor{1, 1, 1, 1};

struct TabWidgets {
    Weak<GameCheckBox> toggle;
    Weak<GameImage> highlight, background, badge;
    Weak<GameLabel> label;
};

// The main screen ("game entry" in names), over the city map: a bar of tabs, the task list, and the button
// for activities.
class GameEntryUILogic final : public UILogicBase {
    void OnInit() override {
        for (int i = 0; i < static_cast<int>(m_tabs.size()); ++i) {
            auto id = "Panel_down:grid:Toggle_" + std::to_string(i);
            auto& tab = m_tabs[i];
            tab = {Make<GameCheckBox>(id), Make<GameImage>(id + ":Image"),
                   Make<GameImage>(id + ":Background"), Make<GameImage>(id + ":ImgWarn"),
                   Make<GameLabel>(id + ":Label")};
            GameEntryCommonManager::Instance().AddTab(gameEntryTabs[i].window);
            // The first tab's highlight moves to the chosen tab. The other highlights are never shown.
            tab.highlight->SetActive(i == 0);
            tab.badge->SetActive(false);
            tab.label->SetColor(m_defaultColor);
            tab.toggle->AddChangeCallBack(Bind(this, [this, i](bool on) { OnTab(i, on); }));
        }
        m_entrySlider_tween = m_tabs[0].highlight->GetComponent<KXGUI::TweenPosition>();
        m_entrySlider_tween->AddOnFinished(Bind(this, [this] { SetHighlightAlpha(1); }));
        m_Effect_tween->AddOnFinished(Bind(this, [this] { m_Effect->SetVisible(false); }));
        m_activity_btn->ClickSound = "";  // the window that it opens plays a sound
        m_activity_btn->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) {
            m_ActivityRedPoint->SetVisible(false);
            RedPointEvents::Sys_OnNewActivityReadedEvent();
            UIEvent::ShowUIEvent(UIDefine::UI_ACTIVITY);
        }));
        std::vector<Weak<GameCheckBox>> toggles;
        for (auto& tab : m_tabs) toggles.push_back(tab.toggle);
        // m_MainIcon is the tutorial's part of this window: it locks each tab until the tutorial introduces
        // it with a flying icon. It is only active while the city tab is chosen.
        m_MainIcon->SetBannerWidget(toggles);
        Make<PlayerTaskComponent>("Panel_Task");
    }

    // The parameter is usually empty. After a lost search, it can be the window of a tab to open: the player
    // gets tips then, each of which leads to a tab.
    void OnShow(const Value& param) override {
        // Calls SlideIn() if the main screen opens for the first time.
        GameEntryCommonManager::Instance().SetMainUITweener(Bind<&GameEntryUILogic::SlideIn>(this));
        WhileShown(MainScreenEvents::OnOpenPanel, Bind<&GameEntryUILogic::OpenPanel>(this));
        WhileShown(MainScreenEvents::OnControlActivity, Bind<&GameEntryUILogic::ShowActivityButton>(this));
        WhileShown(RedPointEvents::User_OnNewPoliceEvent,
                   Bind(this, [this](bool show) { ShowBadge(officersTab, show); }));
        WhileShown(RedPointEvents::User_OnNewFriendEvent,
                   Bind(this, [this](bool show) { ShowBadge(friendsTab, show); }));
        WhileShown(RedPointEvents::User_OnNewAchievementEvent, Bind(this, [this] {
                       if (!m_tabs[achievementsTab].toggle->Checked()) ShowBadge(achievementsTab, true);
                   }));
        WhileShown(RedPointEvents::User_OnNewActivityEvent,
                   Bind(this, [this] { m_ActivityRedPoint->SetVisible(true); }));
        // While the start window of a search or a side game is open, the tutorial's icons are hidden.
        WhileShown(UI_Guid_Event::OnSeekOpenClose,
                   Bind(this, [this](bool open) { m_MainIcon->SetActive(!open && m_currentIndex == 0); }));
        MainScreenEvents::GetCurrentGameEntryUI = Bind(this, [this] {
            return std::string(m_currentIndex < 0 ? UIDefine::UI_CITY : gameEntryTabs[m_currentIndex].window);
        });
        GameEntryHelper::Instance().OnMainScreenShown();

        m_currentIndex = -1;
        if (m_tabs[0].toggle->Checked())
            OnTab(0, true);
        else
            m_tabs[0].toggle->SetChecked(true);
        m_tabs[0].highlight->SetX(0);
        SetHighlightAlpha(1);

        auto window = param.Text();
        if (!window.empty()) OpenPanel(window);
        // The badges may still be those of another player. Show those that are stored for this one.
        for (auto& tab : m_tabs) tab.badge->SetVisible(false);
        m_ActivityRedPoint->SetVisible(false);
        RedPointEvents::Sys_OnRefreshByPlayerPrefs();
        // The player may have used props in the lost search: request the bag, unless the tab does so itself.
        if (!window.empty() && window != UIDefine::UI_BAG && window != UIDefine::UI_POLICE)
            NetWorkEvents::SendAsyncMsg(std::make_shared<CSPlayerPropRequest>());
        System_Events::PlayMainBGM(true);
    }
    void OnHide() override {
        GameEntryHelper::Instance().OnMainScreenHidden();
        MainScreenEvents::GetCurrentGameEntryUI = {};
        m_currentIndex = -1;
    }

    // Slides the bar of tabs in. Then an effect moves along the bar.
    void SlideIn() {
        m_Effect->SetEffectPrefabName("UI_xinshouyindao_01.prefab");
        m_tweenPos->AddOnFinished(Bind(this,
                                       [this] {
                                           m_Effect->SetVisible(true);
                                           m_Effect_tween->ResetAndPlayForward();
                                           GameEntryCommonManager::Instance().MainUITweenerOver();
                                       }),
                                  /*once=*/true);
        m_tweenPos->ResetAndPlayForward();
    }

    // Called by the tutorial to hide parts of the main screen: all badges, and all tabs but the city.
    void OnGuidShow(int type) override {
        constexpr int hideBadgesAndTabs = 1;
        if (type != hideBadgesAndTabs) return;
        m_tabs[0].badge->SetVisible(false);
        for (size_t i = 1; i < m_tabs.size(); ++i) {
            // Only by its scale: if the badge is activated meanwhile, it must appear with the tab.
            m_tabs[i].badge->SetScale(Vec3(0));
            m_tabs[i].background->SetVisible(false);
            m_tabs[i].label->SetVisible(false);
            m_tabs[i].toggle->SetEnabled(false);
        }
    }

    void OpenPanel(const std::string& window) {
        for (size_t i = 0; i < gameEntryTabs.size(); ++i)
            if (window == gameEntryTabs[i].window) m_tabs[i].toggle->SetChecked(true);
    }
    // Shows the button only on the city tab, and not until the tutorial has introduced all tabs.
    void ShowActivityButton(bool show) {
        m_activity_btn->SetVisible(show && m_currentIndex == 0 &&
                                   GuidNewManager::Instance().GetProgressByIndex(Lesson::AllTabs));
    }
    void ShowBadge(int tab, bool show) { m_tabs[tab].badge->SetVisible(show); }

    // When the player chooses a tab, this is called with false for the old tab, and then with true for the
    // new one.
    void OnTab(int i, bool on) {
        std::string window = gameEntryTabs[i].window;
        m_BG->SetVisible(i != 0);
        m_MainIcon->SetActive(i == 0);
        if (!on) {
            m_tabs[i].label->SetColor(m_defaultColor);
            UIEvent::HideUIEvent(window);
            return;
        }
        if (i == m_currentIndex) return;
        // The direction in which the new window moves. It comes from the side on which its tab is.
        auto direction = m_currentIndex >= i ? ENUM_UI_TWEEN_DIR::E_RIGHT : ENUM_UI_TWEEN_DIR::E_LEFT;
        MainScreenEvents::OnGameEntryOpen(window);
        AudioEvents::PlayEffectAudio(gameEntryTabs[i].sound, {});
        MoveHighlight(m_currentIndex, i);
        m_currentIndex = i;
        ShowActivityButton(true);
        m_tabs[i].label->SetColor(m_pressColor);
        GameEntryHelper::Instance().btnTransPanel(window, direction);  // opens the window
        // The friends' tab keeps its badge until the player has seen all news there.
        if (i != friendsTab) ShowBadge(i, false);
        if (i == achievementsTab) RedPointEvents::Sys_OnNewAchievementReadedEvent();
    }

    void MoveHighlight(int from, int to) {
        if (from < 0 || to < 0) return;
        auto slide = Bind(this, [this, from, to] { SlideHighlight(from, to); });
        // Just after the window has opened, the tabs have no width yet. Then wait until they are laid out.
        bool isLaidOut = m_tabs[from].toggle->Widget()->Size().x > 0;
        constexpr float layoutDelay = 0.25f;  // in seconds
        TimeModule::Instance().SetTimeout(slide, isLaidOut ? 0 : layoutDelay);
    }
    void SlideHighlight(int from, int to) {
        // Tabs are laid out in the order of their scene objects, which the tutorial can change.
        float width = m_tabs[from].toggle->Widget()->Size().x;
        auto positionOf = [&](int tab) {
            auto order = [this](int i) { return m_tabs[i].toggle->gameObject()->SiblingIndex(); };
            return Vec3(static_cast<float>(order(tab) - order(0)) * width, 0, 0);
        };
        m_entrySlider_tween->from = positionOf(from);
        m_entrySlider_tween->to = positionOf(to);
        SetHighlightAlpha(0.4f);
        m_entrySlider_tween->ResetAndPlayForward();
    }
    void SetHighlightAlpha(float alpha) { m_tabs[0].highlight->SetColor({1, 1, 1, alpha}); }

    std::array<TabWidgets, gameEntryTabs.size()> m_tabs;
    Weak<GameUIComponent> m_BG = Make<GameUIComponent>("RawImage_bg"),
                          m_bar = Make<GameUIComponent>("Panel_down");
    Weak<GameButton> m_activity_btn = Make<GameButton>("Button_activities");
    Weak<GameImage> m_ActivityRedPoint = Make<GameImage>("Button_activities:ImgWarn");
    Weak<GuidNewMainIconUILogic> m_MainIcon = Make<GuidNewMainIconUILogic>("Guid");
    Weak<GameUIEffect> m_Effect = Make<GameUIEffect>("Panel_down:UI_xinshouyindao_01");
    Weak<KXGUI::TweenPosition> m_tweenPos = m_bar->gameObject()->Get<KXGUI::TweenPosition>(),
                               m_Effect_tween = m_Effect->gameObject()->Get<KXGUI::TweenPosition>(),
                               m_entrySlider_tween;  // moves the highlight

    int m_currentIndex = -1;  // the chosen tab; -1 while the main screen is hidden
};
REGISTER_WINDOW(GameEntryUILogic, "UI_mainpanel_1.prefab")

}  // namespace
}  // namespace QuarinGame
