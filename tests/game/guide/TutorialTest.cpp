// Players with different habits go through the whole tutorial ("guide"), from the comic until all features
// are unlocked. It consists of numbered groups of steps; Lesson names the groups that unlock features. To
// show what to tap, the guide darkens the screen with a mask that has a hole there.
#include <SDL2/SDL_keycode.h>
#include <gmock/gmock.h>

#include <random>

#include "client/player/GuidNewManager.h"
#include "events/game/GuidEvents.h"
#include "game/search/GameSceneBase.h"
#include "game/search/SceneModule.h"
#include "main/FindItem.h"
#include "platform/Clock.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "ui/toolkit/LazyLoad.h"
#include "ui/windows/UILogicBase.h"

using namespace QuarinGame;
using namespace Platform;
namespace Guid = GameEvents::UI_Guid_Event;

namespace {

constexpr const char *mainScreen = "UI_mainpanel_1", *cityTab = "Toggle_0";  // the first tab there

// A new player. Finish() does what the guide shows until the tutorial is finished, and calls afterEachStep()
// after each tap. Buttons are given by their window and their path in it.
class Newcomer {
public:
    Newcomer() {
        Guid::OnShowMask += Bind([this](const std::vector<std::vector<Vec2>>& holes,
                                        const std::vector<MaskEmptyType>&, MaskAnimType, const std::string&,
                                        bool) { m_holeCentre = (holes[0][0] + holes[0][2]) / 2.0f; });
    }

    void Finish(const std::function<void()>& afterEachStep = {}) {
        constexpr double timeLimit = 4000;  // in seconds
        constexpr int maxWaits = 30;        // for a hint, 0.5 s each; then the player acts without the guide
        int waits = 0;
        while (!GuidNewManager::Instance().IsFinish()) {
            ASSERT_LT(Clock::UnscaledTime(), timeLimit)
                << "stuck in the windows " << testing::PrintToString(stage.Windows()) << " after the groups "
                << Progress();
            if (DismissInterruption()) {
                waits = 0;
                continue;
            }
            if (ReadNewcomerComic() || FollowTheGuide() || Search()) {
                waits = 0;
                if (afterEachStep) afterEachStep();
            } else if (++waits > maxWaits) {
                ASSERT_FALSE(expectsHints && IsOnMainScreen())
                    << "no hint from the guide with the windows " << testing::PrintToString(stage.Windows())
                    << " after the groups " << Progress();
                if (ActWithoutGuide()) waits = 0;
            } else {
                stage.WaitSeconds(0.5f);
            }
        }
    }

    std::string Progress() const {  // one digit for each group: 1 if it is done
        std::string groups;
        for (int i = 0; i < 17; ++i) groups += GuidNewManager::Instance().GetProgressByIndex(i) ? '1' : '0';
        return groups;
    }

    // Taps what a player would try without hints: the button that continues, or the way back to the main
    // screen. After the second search, only collects rewards and returns, as the guide needs that screen.
    bool ActWithoutGuide() {
        // In the entry panel of a search: starts it, or first chooses an officer.
        const char* startOrOfficer = randomNumber() % 2 ? "Button_action" : "Panel_role_1:RawImage_1";
        if (GuidNewManager::Instance().GetProgressByIndex(Lesson::SecondSearch))
            return TapOneOf({{mainScreen, "Panel_Task:Panel_TaskReward:page:Button"}}) ||
                   TurnPageOrCloseWindow() ||
                   TapOneOf({{"UI_mainpanel_toparea", "Button_quit"}, {mainScreen, cityTab}});
        return TapOneOf({{"UI_select_police2", "Button_send"},
                         {"UI_start_1", startOrOfficer},
                         {"UI_unlockbuilding_animate", "btn_unlock"}}) ||
               TurnPageOrCloseWindow() ||
               TapOneOf({{"UI_mainpanel_toparea", "Button_quit"},
                         {"UI_build_top", "top"},  // the tutorial's icon over a building
                         {mainScreen, cityTab}});
    }

    // Turns the page of an open story comic, or presses the escape key. False if that changed nothing.
    bool TurnPageOrCloseWindow() {
        if (TapOneOf({{"UI_comics_1", "Panel_1:Button_next"},
                      {"UI_comics_1", "Panel_2:Button_next"},
                      {"UI_comics_1", "Panel_3:Button_next"},
                      {"UI_comics_1", "Panel_4:Button_next"}}))
            return true;
        auto before = stage.Windows();
        PointerInput::Key(SDLK_ESCAPE, 0);
        stage.WaitSeconds(1);
        return stage.Windows() != before;
    }

    ClientStage stage{"0"};        // The player has completed no group of the tutorial yet.
    std::mt19937 randomNumber{1};  // the same numbers in each run
    bool expectsHints = false;     // The test fails if the guide gives no hint on the main screen.

private:
    bool IsOnMainScreen() {
        return stage.Windows() ==
                   std::vector<std::string>{"UI_build_top", mainScreen, "UI_mainpanel_toparea", "UI_Guid"} &&
               Part(mainScreen, cityTab)->Get<Toggle>()->IsOn();
    }
    Weak<SceneObject> Part(const std::string& window, const std::string& id) {
        if (!stage.IsShown(window)) return {};
        auto frame = EngineCore::FrameMgr::Instance().GetFrame(window + ".prefab");
        return EngineCore::KXEGuiExtensions::GetUIObjectByID(frame->Root(), id);
    }
    // Taps a visible and enabled button; false if there is none.
    bool TapIfThere(const Weak<SceneObject>& button) {
        auto control = button ? button->Get<Control>() : Weak<Control>();
        if (!button || !button->IsActive() || (control && !control->IsInteractable())) return false;
        auto at = stage.CentreOf(*button);
        auto hits = EventSystem::HitsAt(at);
        if (hits.empty()) return false;
        auto& front = hits[0].object;
        // The front object covers the button unless one of them contains the other.
        if (!front->IsPartOf(button.Get()) && !button->IsPartOf(front.Get())) return false;
        stage.TapAt(at);
        stage.WaitSeconds(1);
        return true;
    }
    bool TapIfThere(const std::string& window, const std::string& id) { return TapIfThere(Part(window, id)); }

    using Buttons = std::initializer_list<std::pair<const char*, const char*>>;
    bool TapOneOf(Buttons buttons) {
        return std::any_of(buttons.begin(), buttons.end(),
                           [this](auto& button) { return TapIfThere(button.first, button.second); });
    }
    // Leaves a window that interrupts the tutorial's steps, such as a message, the login or a result.
    bool DismissInterruption() {
        return TapOneOf({{"UI_popup_0", "Panel_use:one:btn0"},
                         {"UI_popup_0", "Panel_use:two:btn0"},
                         {"UI_levelup", "btnSure"},
                         {"UI_activities_1", "Button_close"},
                         {"UI_login_1", "btn_play"},
                         {"UI_sence_1", "Panel_Buy:btn_quit"},
                         {"UI_sence_pause", "Button_continue"},
                         {"UI_castchat_1", "Panel_right:Image:Panel_text:Toggle_1"},
                         {"UI_castchat_1", "Button_skip"},
                         {"UI_sence_win", "Panel_win:Button_continue"},
                         {"UI_sence_win", "Panel_lose:Button_continue"}});
    }
    // Turns the page of the comic with which the tutorial begins. False if the comic isn't open.
    bool ReadNewcomerComic() {
        const std::string comic = "UI_comics_newhand_new";
        const char* nameField = "Panel_8:Panel (1):RawImage:InputField";
        const char* confirmPortrait = "Panel_3:Panel:grid:Template(Clone):sure";
        if (!stage.IsShown(comic)) return false;
        if (TapIfThere(comic, nameField)) stage.Type("A");
        if (!TapIfThere(comic, confirmPortrait)) stage.WaitSeconds(1);
        stage.TapAt({20, 20});  // turns the page
        stage.WaitSeconds(1);
        return true;
    }
    bool IsGuideLayerActive(const char* layer) {
        auto part = Part("UI_Guid", layer);
        return part && part->IsActive();
    }
    // Taps where the guide points. False if it gives no hint.
    bool FollowTheGuide() {
        if (IsGuideLayerActive("guid:mask"))  // There is a hole to tap.
            stage.TapAt(Vec2(KXGUI::KXGUITools::UICamera->WorldToScreen({m_holeCentre, 0})));
        else if (IsGuideLayerActive("maskBG"))  // A talk waits for a tap anywhere.
            stage.TapAt({300, 400});
        else
            return false;
        stage.WaitSeconds(0.6f);
        return true;
    }
    // Finds one item. False if no search is running.
    bool Search() {
        auto scenes = SceneModule::Instance();
        auto search = scenes ? scenes->CurrentGameScene() : Weak<GameSceneBase>();
        bool isRunning = search && search->CurGameStatus() == GameStatus::GAMING;
        if (!isRunning || !stage.IsShown("UI_sence_1")) return false;
        try {
            FindItem(stage);
        } catch (const std::runtime_error&) {
            // The search has ended.
        }
        stage.WaitSeconds(1);
        return true;
    }

    Vec2 m_holeCentre{0};  // of the hole in the guide's dark mask, in world space
};

TEST(Tutorial, UnlocksEverythingWithinTenMinutes) {
    Newcomer newcomer;
    newcomer.Finish();
    EXPECT_LT(Clock::UnscaledTime(), 600) << "in seconds";
}

TEST(Tutorial, EndsDespiteRandomTaps) {
    AllowErrorLines("requests come too fast");
    Newcomer newcomer;
    newcomer.Finish([&] {
        for (int i = 0; i < 10; ++i) {
            newcomer.stage.TapAt({newcomer.randomNumber() % 1136, newcomer.randomNumber() % 640});
            newcomer.stage.WaitSeconds(0.1f);
        }
    });
}

TEST(Tutorial, EndsForPlayersWhoDontWaitForHints) {
    Newcomer newcomer;
    newcomer.Finish([&] { newcomer.ActWithoutGuide(); });
}

// The guide waits while the player reads the case files ("archives"), whose tab has just been unlocked. It
// unlocks the next tab only when the player is back on the first one.
TEST(Tutorial, WaitsWhileThePlayerReadsTheCaseFile) {
    Newcomer newcomer;
    auto& stage = newcomer.stage;
    bool hasRead = false;
    newcomer.Finish([&] {
        if (hasRead || !GuidNewManager::Instance().GetProgressByIndex(Lesson::Cases)) return;
        hasRead = true;
        stage.WaitSeconds(1);
        stage.Tap(mainScreen, "Toggle_1");  // the tab of the case files
        stage.WaitSeconds(20);
        EXPECT_THAT(stage.Windows(), testing::Contains("UI_archives_1"));
        EXPECT_FALSE(stage.Find(mainScreen, "Toggle_2:Label")->IsActive())
            << "the next tab must still be locked";
        stage.Tap(mainScreen, cityTab);
    });
    EXPECT_TRUE(hasRead);
}

// Closes each window once in each group of steps.
TEST(Tutorial, EndsForPlayersWhoCloseEachWindow) {
    Newcomer newcomer;
    newcomer.expectsHints = true;
    std::set<std::string> closed;  // progress and open windows
    newcomer.Finish([&] {
        auto situation = newcomer.Progress() + testing::PrintToString(newcomer.stage.Windows());
        if (closed.insert(situation).second) newcomer.TurnPageOrCloseWindow();
    });
}

TEST(Tutorial, EndsForPlayersWhoMinimiseTheGame) {
    Newcomer newcomer;
    newcomer.Finish([&] {
        newcomer.stage.Minimise(true);
        newcomer.stage.Minimise(false);
        newcomer.stage.WaitSeconds(0.5f);
    });
}

TEST(Tutorial, EndsDespiteLostConnections) {
    AllowConnectionErrors();
    Newcomer newcomer;
    newcomer.Finish([&] {
        newcomer.stage.server.Stop();
        newcomer.stage.WaitSeconds(3);
        newcomer.stage.server.Start();
        newcomer.stage.WaitSeconds(1);
    });
}

// After each login the tutorial continues at the beginning of the current group. The player quits after its
// first step, next time after the second, and so on.
TEST(Tutorial, EndsForPlayersWhoQuitAfterEachStep) {
    Newcomer newcomer;
    std::string lastProgress;
    int steps = 0;                               // in the current group since the last login
    std::map<std::string, int> stepsAtLastQuit;  // by progress
    newcomer.Finish([&] {
        auto progress = newcomer.Progress();
        if (std::exchange(lastProgress, progress) != progress) steps = 0;
        if (++steps <= stepsAtLastQuit[progress]) return;  // not yet further than last time
        stepsAtLastQuit[progress] = steps;
        steps = 0;
        newcomer.stage.server.LogInElsewhere();  // ends the client's session
        newcomer.stage.WaitSeconds(5);
    });
}

}  // namespace
