#include <gmock/gmock.h>

#include "client/player/PlayerInfo.h"
#include "client/session/GlobalInfo.h"
#include "events/game/NetWorkEvents.h"
#include "game/meta/trophies/AchievementTools.h"
#include "msg.pb.h"
#include "support/ManualServerStage.h"

using namespace QuarinGame;
using GameEvents::NetWorkEvents::SendAsyncMsg;
using testing::ElementsAre;

namespace {

const std::string home = "UI_mainpanel_1", list = "UI_achievement_1", popUp = "UI_achievement_2",
                  firstRow = "Panel:grid[0]:", firstStage = "Image_1:";

// A player who has reached an achievement by adding a first friend.
struct Achievements : testing::Test {
    ClientStage stage;

    Achievements() {
        stage.ComeHome();
        auto request = std::make_shared<CSFriendAddRequest>();
        request->set_playerid(100001);  // a built-in player, who accepts every friend request
        SendAsyncMsg(request);
        EXPECT_TRUE(stage.Until([&] { return Shows(home, "Toggle_4:ImgWarn"); }));
        stage.Tap(home, "Toggle_4");
        stage.WaitFor(list);
        stage.Run(1);
    }
    bool Shows(const std::string& window, const std::string& id) {
        return stage.Find(window, id)->IsActive();
    }
    static int32_t Cash() { return GlobalInfo::MY_PLAYER_INFO()->Cash(); }
    void OpenFirst() {
        stage.Tap(list, firstRow + "icon");
        stage.WaitFor(popUp);
        stage.Run(1);
    }
};

TEST_F(Achievements, GiveTheirRewardOnceForSeveralTaps) {
    EXPECT_FALSE(Shows(home, "Toggle_4:ImgWarn"));
    EXPECT_EQ(stage.Text(list, firstRow + "Text_name"), "Well Connected");
    EXPECT_TRUE(Shows(list, firstRow + "Image_tips"));
    OpenFirst();
    EXPECT_EQ(stage.Text(popUp, "title"), "Friend of the Whole Quay");
    EXPECT_FALSE(Shows(popUp, "Image_2:btn_1"));

    int32_t before = Cash();
    auto at = stage.CentreOf(*stage.Find(popUp, firstStage + "btn_1"));
    for (int i = 0; i < 5; ++i) stage.TapAt(at);
    EXPECT_TRUE(stage.Until([&] { return Shows(popUp, firstStage + "Image_received"); }));
    stage.Run(3);
    EXPECT_EQ(Cash(), before + 5);
    EXPECT_FALSE(Shows(list, firstRow + "Image_tips"));
    EXPECT_EQ(stage.Text(list, "totalAchievement:Text"), "10");

    stage.Tap(popUp, "Button_close");
    stage.WaitUntilGone(popUp);
    stage.Tap(list, "btnNotGet");
    stage.Run(0.5f);
    EXPECT_EQ(stage.Text(list, firstRow + "Text_name"), "Nothing Stays Hidden");
    EXPECT_FALSE(Shows(list, firstRow + "Image_lock"));
}

TEST_F(Achievements, CountAsClaimedIfTheReplyWasLost) {
    OpenFirst();
    int32_t before = Cash();
    auto claim = std::make_shared<CSAchievementSubmitRequest>();
    claim->set_id(6);
    claim->set_stage(1);
    SendAsyncMsg(claim);  // the window ignores its reply
    stage.Run(1);
    EXPECT_TRUE(Shows(popUp, firstStage + "btn_1"));

    stage.Tap(popUp, firstStage + "btn_1");
    EXPECT_TRUE(stage.Until([&] { return Shows(popUp, firstStage + "Image_received"); }));
    EXPECT_TRUE(stage.Until([&] { return Cash() == before + 5; }));
    EXPECT_FALSE(Shows(list, firstRow + "Image_tips"));
}

TEST(AchievementWindow, ShowsOneAchievementUntilItIsClosed) {
    ManualServerStage stage;
    stage.Open(list);
    SCAchievementResponse all;
    for (auto [id, progress] : {std::pair(1, 30), {2, 0}, {3, 1}}) {
        auto* one = all.add_achievements();
        one->set_id(id);
        one->set_progress(progress);
        one->set_finishtime1(progress ? 1'800'000'000'000 - id : 0);
    }
    stage.Receive(all);
    stage.Run(0.5f);
    auto open = [&] {
        stage.Tap(list, firstRow + "icon");
        stage.WaitFor(popUp);
        stage.Run(1);
    };
    open();
    for (auto* reached : {"Image_1", "Image_2"}) {
        stage.Tap(popUp, std::string(reached) + ":btn_1");
        stage.Receive(SCAchievementSubmitResponse());
        stage.Run(2);
    }
    EXPECT_EQ(stage.Text(popUp, "name"), "Nothing Stays Hidden");
    stage.Tap(popUp, "Button_close");
    stage.WaitUntilGone(popUp);
    open();
    const Platform::Vec2 background{20, 20};
    stage.TapAt(background);
    stage.WaitUntilGone(popUp);
}

TEST(AchievementOrder, BeginsWithTheLastReached) {
    std::vector<AchievementMsg> all;
    for (auto [id, time] : {std::pair(7, 0), {3, 0}, {4, 100}, {5, 200}}) {
        all.emplace_back().set_id(id);
        all.back().set_finishtime1(time);
    }
    std::sort(all.begin(), all.end(), AchievementTools::CompareAchievement);
    std::vector<int64_t> ids;
    for (auto& one : all) ids.push_back(one.id());
    EXPECT_THAT(ids, ElementsAre(5, 4, 3, 7));
}

}  // namespace
