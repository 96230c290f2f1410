// The guides that come with the game, played by somebody who has just arrived.
#include <gmock/gmock.h>

#include "client/player/GuidNewManager.h"
#include "client/session/GameRoot.h"
#include "events/game/GuidEvents.h"
#include "events/game/NetWorkEvents.h"
#include "platform/pointer/InputField.h"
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
    // The same player, who is that far in the tutorial.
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

TEST_F(FirstPlay, LeadsThroughTheComicIntoTown) {
    stage.WaitFor(comic);
    EXPECT_THAT(stage.Windows(), Not(Contains("UI_mainpanel_1")));
    ReadUntil("3/9");
    stage.Tap(comic, "Panel_3:Panel:grid[1]");
    stage.Tap(comic, "Panel_3:Panel:grid[1]:sure");
    stage.Run(1);
    ReadUntil("4/9");

    // Whoever stops here goes on here.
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

// He left while the paint was drying.
TEST_F(FirstPlay, LeadsNobodyToTheCafeWhoHasBoughtIt) {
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

// He is home again before it could show him the next thing in there.
TEST_F(FirstPlay, LeadsBackWhoHasLeftTheWay) {
    stage.WaitFor(comic);
    ComeBackAt("65599");  // until he shall employ somebody
    stage.WaitFor("UI_mainpanel_1", 60);
    auto pointsAtOfficers = [this] {
        auto mask = stage.Find("UI_Guid", "guid:mask");
        return mask->IsActive() && stage.CanTap("UI_mainpanel_1", "Toggle_2");
    };
    ASSERT_TRUE(stage.Until(pointsAtOfficers));
    stage.Tap("UI_mainpanel_1", "Toggle_2");
    stage.WaitFor("UI_Police");
    stage.TapAt(stage.CentreOf(*stage.Find("UI_mainpanel_1", "Toggle_0")));
    stage.WaitUntilGone("UI_Police");
    stage.Run(1);
    EXPECT_FALSE(pointsAtOfficers()) << "he has just been there";
    EXPECT_TRUE(stage.Until(pointsAtOfficers, 15));
}

// What the guide has put before the game must not lie before the login.
TEST_F(FirstPlay, CanBeLeftWhileTapsAreBlocked) {
    namespace Guid = GameEvents::UI_Guid_Event;
    stage.WaitFor(comic);
    Guid::OnEnableClick(false);
    Guid::OnUIEnableClick(false);
    LeaveAndReturn();
    stage.WaitFor(comic);
}

}  // namespace
