// The game's own guides, played by a new player.
#include <SDL2/SDL_keycode.h>
#include <gmock/gmock.h>

#include "client/player/GuidNewManager.h"
#include "client/player/PlayerInfo.h"
#include "client/session/GameRoot.h"
#include "client/session/GlobalInfo.h"
#include "events/game/BigWorldEvents.h"
#include "events/game/GuidEvents.h"
#include "events/game/NetWorkEvents.h"
#include "platform/Clock.h"
#include "platform/pointer/InputField.h"
#include "platform/pointer/PointerEvent.h"
#include "support/ClientStage.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

using namespace QuarinGame;
using namespace Platform;
using testing::Contains;
using testing::Not;

namespace {

const std::string comic = "UI_comics_newhand_new";

struct FirstPlay : testing::Test {
    ClientStage stage{"0"};

    FirstPlay() {
        stage.ReachLogin();
        stage.Tap("UI_login_1", "btn_play");
    }
    // Sets the player's tutorial progress and logs in again.
    void ComeBackAt(const std::string& mask) {
        auto save = std::make_shared<CSPlayerGuildUpdateRequest>();
        save->set_guild(mask);
        GameEvents::NetWorkEvents::SendAsyncMsg(save);
        stage.Run(1);
        LeaveAndReturn();
    }
    void LeaveAndReturn() {
        GameRoot::Instance()->GameFSM().GotoState(ClientFSM::LOGIN);
        EngineCore::FrameMgr::Instance().HideAllFrames({UIDefine::UI_GUEST_LOGIN, UIDefine::UI_GUID});
        stage.Run(1);
        stage.Tap("UI_login_1", "btn_play");
    }
    bool PointsAt(const std::string& window, const std::string& id) {
        return stage.Find("UI_Guid", "guid:mask")->IsActive() && stage.CanTap(window, id);
    }
    std::string Page() { return stage.Text(comic, "Text_pagenumber"); }
    void ReadUntil(const std::string& page) {
        for (int taps = 0; Page() != page && taps < 40; ++taps) {
            stage.TapAt({20, 20});
            stage.Run(0.3f);
        }
        EXPECT_EQ(Page(), page);
        stage.Run(1);
    }
};

TEST_F(FirstPlay, LeadsThroughTheComicToTheMainScreen) {
    stage.WaitFor(comic);
    EXPECT_THAT(stage.Windows(), Not(Contains("UI_mainpanel_1")));
    ReadUntil("3/9");
    stage.Tap(comic, "Panel_3:Panel:grid[1]");
    stage.Tap(comic, "Panel_3:Panel:grid[1]:sure");
    stage.Run(1);
    ReadUntil("4/9");

    // The comic continues at the page where the player quit.
    LeaveAndReturn();
    stage.WaitFor(comic);
    stage.Run(1);
    EXPECT_EQ(Page(), "4/9");
    ReadUntil("8/9");
    stage.Find(comic, "Panel_8:Panel (1):RawImage:InputField")->Get<InputField>()->SetText("Ada");
    ReadUntil("9/9");
    stage.Run(1);
    stage.TapAt({20, 20});
    stage.WaitFor("UI_mainpanel_1", 60);
    stage.Run(3);
    EXPECT_THAT(stage.Windows(), Not(Contains(comic)));
    EXPECT_TRUE(GuidNewManager::Instance().GetProgressByIndex(Lesson::Comic));

    LeaveAndReturn();
    stage.WaitFor("UI_mainpanel_1", 60);
    EXPECT_THAT(stage.Windows(), Not(Contains(comic)));
}

// The player quits right after buying the café, before the guide has ended.
TEST_F(FirstPlay, SkipsTheCafeIfItIsBought) {
    stage.WaitFor(comic);
    ComeBackAt("7");
    stage.WaitFor("UI_build_top", 60);
    stage.Run(2);
    stage.Tap("UI_build_top", "top");
    stage.WaitFor("UI_unlockbuilding_animate");
    stage.Tap("UI_unlockbuilding_animate", "btn_unlock");
    stage.WaitUntilGone("UI_unlockbuilding_animate");
    stage.Run(0.5f);
    EXPECT_FALSE(GuidNewManager::Instance().GetProgressByIndex(Lesson::FirstHouse));

    LeaveAndReturn();
    stage.WaitFor("UI_build_top", 60);
    stage.Run(5);
    stage.TapAt({300, 300});
    stage.Run(1);
    stage.Tap("UI_build_top", "top");
    stage.WaitFor("UI_start_1");
}

// The player leaves the officers' window before the guide has shown the next step there.
TEST_F(FirstPlay, RestartsAfterThePlayerHasLeftTheOfficersWindow) {
    stage.WaitFor(comic);
    ComeBackAt("65599");  // until he shall employ somebody
    stage.WaitFor("UI_mainpanel_1", 60);
    auto pointsAtOfficers = [this] { return PointsAt("UI_mainpanel_1", "Toggle_2"); };
    ASSERT_TRUE(stage.Until(pointsAtOfficers));
    stage.Tap("UI_mainpanel_1", "Toggle_2");
    stage.WaitFor("UI_Police");
    stage.WaitUntilGone("UI_Loading_Sync");
    stage.TapAt(stage.CentreOf(*stage.Find("UI_mainpanel_1", "Toggle_0")));
    stage.WaitUntilGone("UI_Police");
    stage.Run(1);
    EXPECT_FALSE(pointsAtOfficers()) << "the player has only just left";
    EXPECT_TRUE(stage.Until(pointsAtOfficers, 15));
}

TEST_F(FirstPlay, RestartsAfterThePlayerHasClosedTheSearchPanel) {
    stage.WaitFor(comic);
    ComeBackAt("31");  // until his second search
    stage.WaitFor("UI_build_top", 60);
    auto pointsAtStation = [this] { return PointsAt("UI_build_top", "top"); };
    ASSERT_TRUE(stage.Until(pointsAtStation));
    stage.Tap("UI_build_top", "top");
    stage.WaitFor("UI_start_1");
    stage.Run(1);
    PointerInput::Key(SDLK_ESCAPE, 0);
    stage.WaitUntilGone("UI_start_1");
    EXPECT_TRUE(stage.Until(pointsAtStation, 10));
}

TEST_F(FirstPlay, RestartsAfterABuildingWasDraggedOutOfView) {
    stage.WaitFor(comic);
    ComeBackAt("31");  // until his second search
    stage.WaitFor("UI_build_top", 60);
    auto pointsAtStation = [this] { return PointsAt("UI_build_top", "top"); };
    ASSERT_TRUE(stage.Until(pointsAtStation));
    constexpr int64_t observatory = 6;
    GameEvents::BigWorld_Event::OnCameraMove(observatory);
    stage.Run(5);
    ASSERT_FALSE(pointsAtStation());
    EXPECT_TRUE(stage.Until(pointsAtStation, 15));
}

TEST_F(FirstPlay, WaitsWhileATaskRewardIsOpen) {
    stage.WaitFor(comic);
    ComeBackAt("65663");  // until he shall see his bag
    stage.WaitFor("UI_mainpanel_1", 60);
    auto pointsAtBag = [this] { return PointsAt("UI_mainpanel_1", "Toggle_3"); };
    ASSERT_TRUE(stage.Until(pointsAtBag));
    auto pay = stage.Find("UI_mainpanel_1", "Panel_TaskReward");
    pay->SetActive(true);
    stage.Run(1);
    EXPECT_FALSE(pointsAtBag());
    pay->SetActive(false);
    EXPECT_TRUE(stage.Until(pointsAtBag));
}

struct Hiring {
    const char* whom;
    std::vector<std::string> taps;  // select the officer before the guide's mask appears
    bool leaves = false;            // the player quits right afterwards
};
struct FirstOfficer : FirstPlay, testing::WithParamInterface<Hiring> {
    void TapNow(const std::string& id) {
        stage.Run(0.1f);
        stage.TapAt(stage.CentreOf(*stage.Find("UI_Police", id)));
    }
    void FollowTheGuide() {
        auto holes = stage.HolesOfGuide();
        if (!holes.empty() || stage.Find("UI_Guid", "maskBG")->IsActive())
            stage.TapAt(holes.empty() ? Vec2(300, 400) : holes[0]);
        stage.Run(0.5f);
    }
};

// The props for hiring are spent then. The guide must not point at a disabled button for ever.
TEST_P(FirstOfficer, CanBeAnotherOneThanTheGuideShows) {
    stage.WaitFor(comic);
    ComeBackAt("65599");
    stage.WaitFor("UI_mainpanel_1", 60);
    ASSERT_TRUE(stage.Until([this] { return PointsAt("UI_mainpanel_1", "Toggle_2"); }));
    stage.Tap("UI_mainpanel_1", "Toggle_2");
    stage.WaitFor("UI_Police");
    stage.Run(0.3f);  // it slides in
    for (auto& id : GetParam().taps) TapNow("Panel_down:" + id);
    TapNow("Panel_down:Right_Root:Upgrade:btnEmploy");
    ASSERT_TRUE(stage.Until([] { return GlobalInfo::MY_PLAYER_INFO()->Officer_infos().size() == 3; }, 5));
    if (GetParam().leaves) LeaveAndReturn();
    auto isTaught = [] { return GuidNewManager::Instance().GetProgressByIndex(Lesson::Officers); };
    for (double start = Clock::UnscaledTime(); !isTaught() && Clock::UnscaledTime() < start + 60;) {
        FollowTheGuide();
        if (stage.HolesOfGuide().empty() && stage.CanTap("UI_mainpanel_1", "Toggle_0"))
            stage.Tap("UI_mainpanel_1", "Toggle_0");  // as the guide's last talk says
    }
    EXPECT_TRUE(isTaught());
}
INSTANTIATE_TEST_SUITE_P(Hires, FirstOfficer,
                         testing::Values(Hiring{"Blum", {"Panel:grid[7]"}},
                                         Hiring{"BlumAndLeaves", {"Panel:grid[7]"}, true},
                                         Hiring{"VellByWayOfForensics", {"leftBtn:5", "leftBtn:6"}}),
                         [](auto& info) { return info.param.whom; });

// The guide's touch blockers must not cover the login screen.
TEST_F(FirstPlay, CanBeQuitWhileTouchesAreBlocked) {
    namespace Guid = GameEvents::UI_Guid_Event;
    stage.WaitFor(comic);
    Guid::OnEnableClick(false);
    Guid::OnUIEnableClick(false);
    LeaveAndReturn();
    stage.WaitFor(comic);
}

}  // namespace
