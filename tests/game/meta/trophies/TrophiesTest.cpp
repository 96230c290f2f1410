#include <gmock/gmock.h>

#include "client/player/PlayerInfo.h"
#include "client/session/GlobalInfo.h"
#include "events/game/NetWorkEvents.h"
#include "game/meta/trophies/AchievementTools.h"
#include "msg.pb.h"
#include "support/ServedByHand.h"

using namespace QuarinGame;
using GameEvents::NetWorkEvents::SendAsyncMsg;
using testing::ElementsAre;

namespace {

const std::string home = "UI_mainpanel_1", shelf = "UI_achievement_1", trophy = "UI_achievement_2",
                  firstRow = "Panel:grid[0]:", firstStage = "Image_1:";

// A player who has reached an achievement by adding a first friend.
struct Trophies : testing::Test {
    ClientStage stage;

    Trophies() {
        stage.ComeHome();
        auto request = std::make_shared<CSFriendAddRequest>();
        request->set_playerid(100001);  // a built-in player who accepts everybody
        SendAsyncMsg(request);
        EXPECT_TRUE(stage.Until([&] { return Shows(home, "Toggle_4:ImgWarn"); }));
        stage.Tap(home, "Toggle_4");
        stage.WaitFor(shelf);
        stage.Run(1);
    }
    bool Shows(const std::string& window, const std::string& id) {
        return stage.Find(window, id)->IsActive();
    }
    static int32_t Cash() { return GlobalInfo::MY_PLAYER_INFO()->Cash(); }
    void OpenFirst() {
        stage.Tap(shelf, firstRow + "icon");
        stage.WaitFor(trophy);
        stage.Run(1);
    }
};

TEST_F(Trophies, PayOnceHoweverOftenOneTaps) {
    EXPECT_FALSE(Shows(home, "Toggle_4:ImgWarn"));
    EXPECT_EQ(stage.Text(shelf, firstRow + "Text_name"), "Well Connected");
    EXPECT_TRUE(Shows(shelf, firstRow + "Image_tips"));
    OpenFirst();
    EXPECT_EQ(stage.Text(trophy, "title"), "Friend of the Whole Quay");
    EXPECT_FALSE(Shows(trophy, "Image_2:btn_1"));

    int32_t before = Cash();
    auto at = stage.CentreOf(*stage.Find(trophy, firstStage + "btn_1"));
    for (int i = 0; i < 5; ++i) stage.TapAt(at);
    EXPECT_TRUE(stage.Until([&] { return Shows(trophy, firstStage + "Image_received"); }));
    stage.Run(3);
    EXPECT_EQ(Cash(), before + 5);
    EXPECT_FALSE(Shows(shelf, firstRow + "Image_tips"));
    EXPECT_EQ(stage.Text(shelf, "totalAchievement:Text"), "10");

    stage.Tap(trophy, "Button_close");
    stage.WaitUntilGone(trophy);
    stage.Tap(shelf, "btnNotGet");
    stage.Run(0.5f);
    EXPECT_EQ(stage.Text(shelf, firstRow + "Text_name"), "Nothing Stays Hidden");
    EXPECT_FALSE(Shows(shelf, firstRow + "Image_lock"));
}

TEST_F(Trophies, AreTakenThoughTheAnswerWasLost) {
    OpenFirst();
    int32_t before = Cash();
    auto claim = std::make_shared<CSAchievementSubmitRequest>();
    claim->set_id(6);
    claim->set_stage(1);
    SendAsyncMsg(claim);  // the window ignores its reply
    stage.Run(1);
    EXPECT_TRUE(Shows(trophy, firstStage + "btn_1"));

    stage.Tap(trophy, firstStage + "btn_1");
    EXPECT_TRUE(stage.Until([&] { return Shows(trophy, firstStage + "Image_received"); }));
    EXPECT_TRUE(stage.Until([&] { return Cash() == before + 5; }));
    EXPECT_FALSE(Shows(shelf, firstRow + "Image_tips"));
}

TEST(TrophyWindow, ShowsOneAchievementUntilItIsClosed) {
    ServedByHand stage;
    stage.Open(shelf);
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
        stage.Tap(shelf, firstRow + "icon");
        stage.WaitFor(trophy);
        stage.Run(1);
    };
    open();
    for (auto* reached : {"Image_1", "Image_2"}) {
        stage.Tap(trophy, std::string(reached) + ":btn_1");
        stage.Receive(SCAchievementSubmitResponse());
        stage.Run(2);
    }
    EXPECT_EQ(stage.Text(trophy, "name"), "Nothing Stays Hidden");
    stage.Tap(trophy, "Button_close");
    stage.WaitUntilGone(trophy);
    open();
    const Platform::Vec2 background{20, 20};
    stage.TapAt(background);
    stage.WaitUntilGone(trophy);
}

TEST(TrophyOrder, WhatWasWonLastComesFirst) {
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
