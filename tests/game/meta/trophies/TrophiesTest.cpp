#include <gmock/gmock.h>

#include "client/player/PlayerInfo.h"
#include "client/services/LocalizeModule.h"
#include "client/session/GlobalInfo.h"
#include "events/game/NetWorkEvents.h"
#include "game/meta/trophies/AchievementTools.h"
#include "msg.pb.h"
#include "support/ManualServerStage.h"

using namespace QuarinGame;
using GameEvents::NetWorkEvents::SendAsyncMsg;
using testing::ElementsAre;

namespace {

const std::string home = "UI_mainpanel_1", list = "UI_achievement_1", details = "UI_achievement_2";
// The badge on the main screen's tab for achievements.
const std::string badge = "Toggle_4:ImgWarn";
// The first achievement of the list.
const std::string firstRow = "Panel:grid[0]:";
// The first stage in the details of an achievement: the button that claims its reward, and the sign that the
// reward was claimed.
const std::string claimButton = "Image_1:btn_1", claimedSign = "Image_1:Image_received";

// The player has made a first friend, and so reached the first stage of the achievement for friends. The
// list of achievements is open.
struct Achievements : testing::Test {
    ClientStage client;

    Achievements() {
        client.EnterCityAndCollectReward();  // the daily reward
        auto request = std::make_shared<CSFriendAddRequest>();
        request->set_playerid(100001);  // a built-in player, who accepts every friend request
        SendAsyncMsg(request);
        EXPECT_TRUE(client.Until([&] { return Shows(home, badge); }));
        client.Tap(home, "Toggle_4");
        client.WaitFor(list);
        client.WaitSeconds(1);
    }
    bool Shows(const std::string& window, const std::string& id) {
        return client.Find(window, id)->IsActive();
    }
    static int32_t Cash() { return GlobalInfo::MY_PLAYER_INFO()->Cash(); }
    void OpenFirst() {
        client.Tap(list, firstRow + "icon");
        client.WaitFor(details);
        client.WaitSeconds(1);
    }
    bool CanClaimFirst() { return Shows(list, firstRow + "Image_tips"); }
    static constexpr int64_t wellConnected = 6;  // id of the achievement
    static constexpr int32_t reward = 5;         // cash for its first stage
};

TEST_F(Achievements, GiveTheirRewardOnceForSeveralTaps) {
    EXPECT_FALSE(Shows(home, badge)) << "must vanish when the list opens";
    EXPECT_EQ(client.Text(list, firstRow + "Text_name"), LocalizeModule::GetString("achievement.friend"));
    EXPECT_TRUE(CanClaimFirst());
    OpenFirst();
    EXPECT_EQ(client.Text(details, "title"), LocalizeModule::GetString("title.captain"))
        << "must name the title that the player earns with the achievement";
    EXPECT_FALSE(Shows(details, "Image_2:btn_1"))
        << "must not offer the reward of the second stage, which isn't reached";

    int32_t cash = Cash();
    auto buttonCentre = client.CentreOf(*client.Find(details, claimButton));
    for (int i = 0; i < 5; ++i) client.TapAt(buttonCentre);
    EXPECT_TRUE(client.Until([&] { return Shows(details, claimedSign); }));
    client.WaitSeconds(3);  // until the replies to all taps have arrived
    EXPECT_EQ(Cash(), cash + reward);
    EXPECT_EQ(client.Text(list, "totalAchievement:Text"), "10")
        << "must count the points of the claimed stage";
    EXPECT_FALSE(CanClaimFirst());
}

TEST_F(Achievements, ListThoseWithoutAReachedStageOnATabOfTheirOwn) {
    client.Tap(list, "btnNotGet");  // the tab
    client.WaitSeconds(0.5f);
    EXPECT_EQ(client.Text(list, firstRow + "Text_name"), LocalizeModule::GetString("achievement.searcher"));
    EXPECT_FALSE(Shows(list, firstRow + "Image_lock"))
        << "must show no lock, as this tab only has achievements that aren't reached";
}

TEST_F(Achievements, CountAsClaimedIfTheReplyWasLost) {
    OpenFirst();
    int32_t cash = Cash();
    // Has the same effect as a lost reply: the server gives the reward, but the window still offers it, since
    // it ignores replies to requests that it hasn't sent.
    auto claim = std::make_shared<CSAchievementSubmitRequest>();
    claim->set_id(wellConnected);
    claim->set_stage(1);
    SendAsyncMsg(claim);
    client.WaitSeconds(1);
    EXPECT_TRUE(Shows(details, claimButton));

    client.Tap(details, claimButton);
    EXPECT_TRUE(client.Until([&] { return Shows(details, claimedSign); }));
    EXPECT_TRUE(client.Until([&] { return Cash() == cash + reward; }));
    EXPECT_FALSE(CanClaimFirst());
}

TEST(AchievementDetails, StayOpenUntilThePlayerClosesThem) {
    ManualServerStage client;  // The test sends the server's replies.
    client.Open(list);
    SCAchievementResponse all;
    for (auto [id, progress] : {std::pair(1, 30), {2, 0}, {3, 1}}) {
        auto* achievement = all.add_achievements();
        achievement->set_id(id);
        achievement->set_progress(progress);  // 30 reaches two stages of achievement 1
        // Achievement 1 was reached last, so it is the first in the list.
        achievement->set_finishtime1(progress ? 1'800'000'000'000 - id : 0);
    }
    // 15 January 2027, 10:00 UTC: the same day in nearly all time zones.
    all.mutable_achievements(0)->set_finishtime2(1'800'007'200'000);
    client.Receive(all);
    client.WaitSeconds(0.5f);
    EXPECT_EQ(client.Text(list, firstRow + "Text_time"), "2027.01.15");
    auto openFirst = [&] {
        client.Tap(list, firstRow + "icon");
        client.WaitFor(details);
        client.WaitSeconds(1);
    };
    openFirst();
    for (auto* reachedStage : {"Image_1", "Image_2"}) {
        client.Tap(details, std::string(reachedStage) + ":btn_1");  // claims the reward
        client.Receive(SCAchievementSubmitResponse());
        client.WaitSeconds(2);
    }
    EXPECT_EQ(client.Text(details, "name"), LocalizeModule::GetString("achievement.searcher"))
        << "must still show the same achievement";
    client.Tap(details, "Button_close");
    client.WaitUntilGone(details);
    openFirst();
    const Platform::Vec2 outsideTheDialog{20, 20};
    client.TapAt(outsideTheDialog);
    client.WaitUntilGone(details);
}

TEST(AchievementOrder, LatestReachedFirstThenUnreachedById) {
    std::vector<AchievementMsg> all;
    for (auto [id, time] : {std::pair(7, 0), {3, 0}, {4, 100}, {5, 200}}) {  // time 0: not reached
        all.emplace_back().set_id(id);
        all.back().set_finishtime1(time);
    }
    std::sort(all.begin(), all.end(), AchievementTools::CompareAchievement);
    std::vector<int64_t> ids;
    for (auto& achievement : all) ids.push_back(achievement.id());
    EXPECT_THAT(ids, ElementsAre(5, 4, 3, 7));
}

}  // namespace
