// The real tutorial, as a new player sees it. It consists of guides, each of which shows the player how to do
// something. The guides belong to groups. The enum Lesson has names for most groups.
#include <SDL2/SDL_keycode.h>
#include <gmock/gmock.h>

#include <atomic>

#include "client/player/GuidNewManager.h"
#include "client/player/PlayerInfo.h"
#include "client/session/GameRoot.h"
#include "client/session/GlobalInfo.h"
#include "config/local/GameConst.h"
#include "events/game/BigWorldEvents.h"
#include "events/game/GuidEvents.h"
#include "events/game/NetWorkEvents.h"
#include "main/ReplyDelay.h"
#include "platform/Clock.h"
#include "platform/pointer/InputField.h"
#include "platform/pointer/PointerEvent.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "support/Interceptor.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

using namespace QuarinGame;
using namespace Platform;
using testing::Contains;
using testing::Not;

namespace {

// Windows. buildingIcon shows an icon over the building that the tutorial is about.
const std::string comic = "UI_comics_newhand_new", mainScreen = "UI_mainpanel_1",
                  officersWindow = "UI_Police", searchPanel = "UI_start_1", buildingIcon = "UI_build_top";
// Tabs of the main screen.
const std::string cityTab = "Toggle_0", officersTab = "Toggle_2", bagTab = "Toggle_3";
// Saved progress at these points of the tutorial: a number with one bit for each completed group.
const std::string beforeFirstHouse = "7", beforeSecondSearch = "31", beforeFirstHire = "65599",
                  beforeBag = "65663";
const Vec2 besideControls{20, 20};  // a tap here turns the comic's page

struct FirstPlay : testing::Test {
    ClientStage stage{"0"};  // nothing of the tutorial is done
    Interceptor interceptor{stage.server.Address()};
    std::atomic<bool> losesNextPurchase = false;  // loses the reply of the server

    FirstPlay() {
        interceptor.losesResponse = [this](const std::string& path) {
            return (path == "building/unlock" || path == "officer/combine") &&
                   losesNextPurchase.exchange(false);
        };
        GameConst::SetServerIP(interceptor.Address());
        GlobalInfo::SERVER_ADDRESS = interceptor.Address();
        stage.ReachLogin();
        stage.Tap("UI_login_1", "btn_play");
    }
    void LogInWithProgress(const std::string& progress) {
        auto save = std::make_shared<CSPlayerGuildUpdateRequest>();
        save->set_guild(progress);  // "guild" stands for "guide"
        GameEvents::NetWorkEvents::SendAsyncMsg(save);
        stage.WaitSeconds(1);
        LogOutAndIn();
    }
    void LogOutAndIn() {
        GameRoot::Instance()->GameFSM().GotoState(ClientFSM::LOGIN);
        // Hides all windows except these.
        EngineCore::FrameMgr::Instance().HideAllFrames({UIDefine::UI_GUEST_LOGIN, UIDefine::UI_GUID});
        stage.WaitSeconds(1);
        stage.Tap("UI_login_1", "btn_play");
    }
    // Closes the dialog about the lost connection.
    void TryAgain() {
        stage.WaitFor("UI_popup_0");
        stage.Tap("UI_popup_0", "Panel_use:two:btn0");
        stage.WaitSeconds(3);
    }
    // True if the guide shows its mask, and the button can be tapped through the hole of the mask.
    bool GuidePointsAt(const std::string& window, const std::string& id) {
        return stage.Find("UI_Guid", "guid:mask")->IsActive() && stage.CanTap(window, id);
    }
    // Number of the comic page and of all pages, such as "3/9".
    std::string Page() { return stage.Text(comic, "Text_pagenumber"); }
    // Some taps only skip an animation, so a page takes several.
    void TurnPagesTo(const std::string& page) {
        for (int taps = 0; Page() != page && taps < 40; ++taps) {
            stage.TapAt(besideControls);
            stage.WaitSeconds(0.3f);
        }
        EXPECT_EQ(Page(), page);
        stage.WaitSeconds(1);
    }
};

TEST_F(FirstPlay, LeadsThroughTheComicToTheMainScreen) {
    stage.WaitFor(comic);
    EXPECT_THAT(stage.Windows(), Not(Contains(mainScreen)));
    TurnPagesTo("3/9");
    // On this page, the player chooses and confirms a portrait.
    stage.Tap(comic, "Panel_3:Panel:grid[1]");
    stage.Tap(comic, "Panel_3:Panel:grid[1]:sure");
    stage.WaitSeconds(1);
    TurnPagesTo("4/9");

    // The comic continues at the page where the player quit.
    LogOutAndIn();
    stage.WaitFor(comic);
    stage.WaitSeconds(1);
    EXPECT_EQ(Page(), "4/9");
    TurnPagesTo("8/9");
    stage.Find(comic, "Panel_8:Panel (1):RawImage:InputField")->Get<InputField>()->SetText("Ada");
    TurnPagesTo("9/9");
    stage.WaitSeconds(1);
    stage.TapAt(besideControls);
    stage.WaitFor(mainScreen, 60);
    stage.WaitSeconds(3);
    EXPECT_THAT(stage.Windows(), Not(Contains(comic)));
    EXPECT_TRUE(GuidNewManager::Instance().GetProgressByIndex(Lesson::Comic));

    LogOutAndIn();
    stage.WaitFor(mainScreen, 60);
    EXPECT_THAT(stage.Windows(), Not(Contains(comic)));
}

// The café is the first house that the player buys. They quit right after that, before the guide has ended.
TEST_F(FirstPlay, TheGuideSkipsTheCafeIfItIsBought) {
    stage.WaitFor(comic);
    LogInWithProgress(beforeFirstHouse);
    stage.WaitFor(buildingIcon, 60);
    stage.WaitSeconds(2);
    stage.Tap(buildingIcon, "top");
    stage.WaitFor("UI_unlockbuilding_animate");
    stage.Tap("UI_unlockbuilding_animate", "btn_unlock");
    stage.WaitUntilGone("UI_unlockbuilding_animate");
    stage.WaitSeconds(0.5f);
    EXPECT_FALSE(GuidNewManager::Instance().GetProgressByIndex(Lesson::FirstHouse));

    LogOutAndIn();
    stage.WaitFor(buildingIcon, 60);
    stage.WaitSeconds(5);
    stage.TapAt({300, 300});  // closes the talk about the new café
    stage.WaitSeconds(1);
    stage.Tap(buildingIcon, "top");  // now opens a search instead of the purchase
    stage.WaitFor(searchPanel);
}

// The player leaves the officers' window before the guide has shown the next step there.
TEST_F(FirstPlay, TheGuideRestartsAfterThePlayerHasLeftTheOfficersWindow) {
    stage.WaitFor(comic);
    LogInWithProgress(beforeFirstHire);
    stage.WaitFor(mainScreen, 60);
    auto pointsAtOfficers = [this] { return GuidePointsAt(mainScreen, officersTab); };
    ASSERT_TRUE(stage.Until(pointsAtOfficers));
    stage.Tap(mainScreen, officersTab);
    stage.WaitFor(officersWindow);
    stage.WaitUntilGone("UI_Loading_Sync");
    stage.TapAt(stage.CentreOf(*stage.Find(mainScreen, cityTab)));
    stage.WaitUntilGone(officersWindow);
    stage.WaitSeconds(1);
    EXPECT_FALSE(pointsAtOfficers()) << "the guide must wait some seconds before it restarts";
    EXPECT_TRUE(stage.Until(pointsAtOfficers, 15));
}

TEST_F(FirstPlay, TheGuideContinuesInTheOfficersWindowDespiteSlowReplies) {
    stage.WaitFor(comic);
    LogInWithProgress(beforeFirstHire);
    stage.WaitFor(mainScreen, 60);
    ASSERT_TRUE(stage.Until([this] { return GuidePointsAt(mainScreen, officersTab); }));
    SetReplyDelay(/*seconds=*/8);
    stage.Tap(mainScreen, officersTab);
    EXPECT_TRUE(stage.Until([this] { return GuidePointsAt(officersWindow, "leftBtn:5"); }, 20));
}

// The second search starts at the police station.
TEST_F(FirstPlay, TheGuideRestartsAfterThePlayerHasClosedTheSearchPanel) {
    stage.WaitFor(comic);
    LogInWithProgress(beforeSecondSearch);
    stage.WaitFor(buildingIcon, 60);
    auto pointsAtStation = [this] { return GuidePointsAt(buildingIcon, "top"); };
    ASSERT_TRUE(stage.Until(pointsAtStation));
    stage.Tap(buildingIcon, "top");
    stage.WaitFor(searchPanel);
    stage.WaitSeconds(1);
    PointerInput::Key(SDLK_ESCAPE, 0);
    stage.WaitUntilGone(searchPanel);
    EXPECT_TRUE(stage.Until(pointsAtStation, 10));
}

TEST_F(FirstPlay, TheGuideRestartsAfterTheCameraHasLeftTheStation) {
    stage.WaitFor(comic);
    LogInWithProgress(beforeSecondSearch);
    stage.WaitFor(buildingIcon, 60);
    auto pointsAtStation = [this] { return GuidePointsAt(buildingIcon, "top"); };
    ASSERT_TRUE(stage.Until(pointsAtStation));
    constexpr int64_t observatory = 6;  // a building that is far from the station
    GameEvents::BigWorld_Event::OnCameraMove(observatory);
    stage.WaitSeconds(5);
    ASSERT_FALSE(pointsAtStation());
    EXPECT_TRUE(stage.Until(pointsAtStation, 15));
}

TEST_F(FirstPlay, TheGuideWaitsWhileATaskRewardIsOpen) {
    stage.WaitFor(comic);
    LogInWithProgress(beforeBag);
    stage.WaitFor(mainScreen, 60);
    auto pointsAtBag = [this] { return GuidePointsAt(mainScreen, bagTab); };
    ASSERT_TRUE(stage.Until(pointsAtBag));
    auto reward = stage.Find(mainScreen, "Panel_TaskReward");
    reward->SetActive(true);
    stage.WaitSeconds(1);
    EXPECT_FALSE(pointsAtBag());
    reward->SetActive(false);
    EXPECT_TRUE(stage.Until(pointsAtBag));
}

// Outages close no windows during the tutorial, so this one must close itself.
TEST_F(FirstPlay, TheOfferOfTheCafeClosesIfTheReplyToItsPurchaseIsLost) {
    AllowConnectionErrors();
    stage.WaitFor(comic);
    LogInWithProgress(beforeFirstHouse);
    stage.WaitFor(buildingIcon, 60);
    stage.WaitSeconds(2);
    stage.Tap(buildingIcon, "top");
    stage.WaitFor("UI_unlockbuilding_animate");
    losesNextPurchase = true;
    stage.Tap("UI_unlockbuilding_animate", "btn_unlock");
    TryAgain();
    EXPECT_THAT(stage.Windows(), Not(Contains("UI_unlockbuilding_animate")));
}

TEST_F(FirstPlay, AnOfficerIsShownAsHiredIfTheReplyIsLost) {
    AllowConnectionErrors();
    stage.WaitFor(comic);
    LogInWithProgress(beforeFirstHire);
    stage.WaitFor(mainScreen, 60);
    ASSERT_TRUE(stage.Until([this] { return GuidePointsAt(mainScreen, officersTab); }));
    stage.Tap(mainScreen, officersTab);
    stage.WaitFor(officersWindow);
    stage.WaitSeconds(2);
    stage.Tap(officersWindow, "leftBtn:5");
    stage.WaitSeconds(1.5f);
    losesNextPurchase = true;
    stage.Tap(officersWindow, "Upgrade:btnEmploy");
    TryAgain();
    EXPECT_FALSE(stage.Find(officersWindow, "Upgrade:btnEmploy")->IsActive());
    EXPECT_TRUE(stage.Find(officersWindow, "Upgrade:btnUpgrade")->IsActive());
}

struct Hiring {
    const char* testName;
    // Widgets to tap, to select another officer than the guide shows: an officer's icon, or tabs of
    // professions. Each tab selects its first officer.
    std::vector<std::string> taps;
    bool quits = false;  // the player logs out right after hiring
};
const std::string csiTab = "leftBtn:5", forensicsTab = "leftBtn:6";
struct FirstHire : FirstPlay, testing::WithParamInterface<Hiring> {
    // Unlike stage.Tap(), doesn't wait for the widget: by then, the guide's mask would cover it.
    void TapNow(const std::string& id) {
        stage.WaitSeconds(0.1f);
        stage.TapAt(stage.CentreOf(*stage.Find(officersWindow, id)));
    }
    // Taps the hole of the mask, or anywhere if the guide only shows a talk.
    void FollowTheGuide() {
        auto targets = stage.TutorialTargets();
        bool waitsForAnyTap = stage.Find("UI_Guid", "maskBG")->IsActive();  // blocks the game during a talk
        if (!targets.empty() || waitsForAnyTap) stage.TapAt(targets.empty() ? Vec2(300, 400) : targets[0]);
        stage.WaitSeconds(0.5f);
    }
};

// Hiring costs props, items from the player's bag. After hiring another officer than the guide shows, the
// player can't afford the shown one. The guide must not point at the disabled hire button for ever.
TEST_P(FirstHire, CanBeAnotherOfficerThanTheGuideShows) {
    stage.WaitFor(comic);
    LogInWithProgress(beforeFirstHire);
    stage.WaitFor(mainScreen, 60);
    ASSERT_TRUE(stage.Until([this] { return GuidePointsAt(mainScreen, officersTab); }));
    stage.Tap(mainScreen, officersTab);
    stage.WaitFor(officersWindow);
    stage.WaitSeconds(0.3f);  // until the window has slid in
    for (auto& id : GetParam().taps) TapNow("Panel_down:" + id);
    TapNow("Panel_down:Right_Root:Upgrade:btnEmploy");
    constexpr size_t officersAfterHiring = 3;  // new players have two
    ASSERT_TRUE(stage.Until(
        [] { return GlobalInfo::MY_PLAYER_INFO()->Officer_infos().size() == officersAfterHiring; }, 5));
    if (GetParam().quits) LogOutAndIn();
    auto isLessonDone = [] { return GuidNewManager::Instance().GetProgressByIndex(Lesson::Officers); };
    for (double start = Clock::UnscaledTime(); !isLessonDone() && Clock::UnscaledTime() < start + 60;) {
        FollowTheGuide();
        if (stage.TutorialTargets().empty() && stage.CanTap(mainScreen, cityTab))
            stage.Tap(mainScreen, cityTab);  // as the last talk of the guide asks
    }
    EXPECT_TRUE(isLessonDone());
}
// The guide shows the CSI tab, and then its first officer. Blum is on the tab of all officers, which opens
// first. For Vell, the player follows the guide to the CSI tab, but then goes on to the forensics tab.
INSTANTIATE_TEST_SUITE_P(Hires, FirstHire,
                         testing::Values(Hiring{"Blum", {"Panel:grid[7]"}},
                                         Hiring{"BlumAndQuits", {"Panel:grid[7]"}, /*quits=*/true},
                                         Hiring{"VellOfForensics", {csiTab, forensicsTab}}),
                         [](auto& info) { return info.param.testName; });

// The guide's touch blockers must not cover the login screen.
TEST_F(FirstPlay, CanBeQuitWhileTouchesAreBlocked) {
    namespace Guid = GameEvents::UI_Guid_Event;
    stage.WaitFor(comic);
    Guid::OnEnableClick(/*enable=*/false);
    Guid::OnUIEnableClick(/*enable=*/false);
    LogOutAndIn();
    stage.WaitFor(comic);
}

}  // namespace
