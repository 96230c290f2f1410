#include <gmock/gmock.h>

#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/session/GlobalInfo.h"
#include "game/meta/activities/Activity.h"
#include "platform/pointer/Controls.h"
#include "platform/system/Dates.h"
#include "support/ErrorLines.h"
#include "support/ManualServerStage.h"

using namespace QuarinGame;
using testing::ElementsAre;

namespace {

const std::string strip = "UI_activities_3", collection = "UI_activities_common";

std::string Card(int index) { return "Panel:grid[" + std::to_string(index) + "]"; }

TEST(Activities, OpenTheirTargetWindows) {
    ManualServerStage stage;
    struct Case {
        const char* windows;
        int stage, type;
        const char* opens;
    };
    const std::vector<Case> cases{
        {"UI_activities_common_2.prefab,UI_activities_common.prefab", 0, 0, "UI_activities_common_2"},
        {"UI_activities_common_2.prefab,UI_activities_common.prefab", 1, 0, "UI_activities_common"},
        {"UI_slots_1.prefab", 1, 0, "UI_slots_1"},
        {"UI_slots_1.prefab", 0, 3, ""},
        {"UI_nowhere.prefab", 0, 0, ""},
        {"", 1, 0, ""}};
    SCActivityBaseListResponse list;
    for (auto& c : cases) {
        auto* activity = list.add_baseinfos();
        activity->set_id(list.baseinfos_size());
        activity->set_targetprefab(c.windows);
        activity->set_stage(c.stage);
        activity->set_targettype(c.type);
    }
    ExpectErrorLine("activity 5: no window UI_nowhere.prefab");
    ExpectErrorLine("activity 6: no window ");
    for (int i = 0; i < static_cast<int>(cases.size()); ++i) {
        SCOPED_TRACE(cases[i].windows);
        stage.Open(strip);
        stage.Receive(list);
        stage.Run(1.5f);
        if (i >= 4) {  // the card is outside the screen
            auto at = stage.CentreOf(*stage.Find(strip, Card(2)));
            stage.Press(at);
            stage.Move(at - Platform::Vec2(400, 0), 0.3f);
            stage.Release();
            stage.Run(1);
        }
        stage.Tap(strip, Card(i));
        stage.WaitUntilGone(strip);
        stage.Run(1);
        auto open = stage.Windows();
        if (*cases[i].opens)
            EXPECT_THAT(open, testing::Contains(cases[i].opens));
        else
            EXPECT_THAT(open, testing::Not(testing::Contains(testing::StartsWith("UI_activities"))));
        EngineCore::FrameMgr::Instance().HideAllFrames();
        stage.Run(0.5f);
    }
    // It can be closed while the cards are still moving in.
    for (auto& shown : {list, SCActivityBaseListResponse()}) {
        stage.Open(strip);
        stage.Receive(shown);
        stage.Run(0.1f);
        stage.Tap(strip, "Button_close");
        stage.WaitUntilGone(strip, 1);
    }
    // Closing the list after choosing a card opens nothing.
    stage.Open(strip);
    stage.Receive(list);
    stage.Run(1.5f);
    stage.Tap(strip, Card(0));
    stage.Run(0.6f);
    stage.Tap(strip, "Button_close");
    stage.Run(3);
    EXPECT_THAT(stage.Windows(), testing::IsEmpty());
}

TEST(Activities, ShowStartAndEndTimes) {
    ActivityBaseInfo activity;
    activity.set_starttime(Platform::ToUniversal({.year = 2026, .month = 5, .day = 9}));
    activity.set_endtime(Platform::ToUniversal(
        {.year = 2026, .month = 12, .day = 31, .hour = 23, .minute = 59, .second = 59}));
    EXPECT_EQ(TimeSpanText(activity), "2026-05-09 00:00:00 ~ 2026-12-31 23:59:59");
}

struct Collection : testing::Test {
    ManualServerStage stage;

    Collection() {
        GlobalInfo::MY_PLAYER_ID = 7;
        PlayerInfoManager::Instance().AddPlayerInfo(Platform::Make<PlayerInfo>(7));
    }
    void Open(std::vector<std::pair<int32_t, int32_t>> items, bool hasReward = false) {
        auto activity = std::make_shared<ActivityBaseInfo>();
        activity->set_id(3);
        stage.Open(collection, std::shared_ptr<const ActivityBaseInfo>(activity));
        SCActivityDropResponse details;
        details.set_hasreward(hasReward);
        for (size_t i = 0; i < items.size(); ++i) {
            auto* item = details.add_items();
            item->set_id(601 + static_cast<int64_t>(i));
            item->set_hasnum(items[i].first);
            item->set_num(items[i].second);
        }
        details.add_items()->set_id(999);  // not in the table
        details.add_sceneid(999);
        details.add_sceneid(10101);
        stage.Receive(details);
        stage.Run(0.5f);
    }
    std::string Item(int index) const {
        return stage.Text(collection,
                          "Panel_left:Scroll View_1:Viewport[" + std::to_string(index) + "]:Text");
    }
    bool CanClaim() {
        return stage.Find(collection, "Panel_right:btn_receive")->Get<Platform::Button>()->IsInteractable();
    }
};

TEST_F(Collection, CanBeClaimedWhenComplete) {
    Open({{3, 5}, {5, 5}});
    EXPECT_EQ(Item(0), "3/5");
    EXPECT_EQ(Item(1), "5/5");
    EXPECT_FALSE(CanClaim());
    Open({{1, 5}}, true);
    EXPECT_EQ(Item(0), "5/5");
    EXPECT_TRUE(CanClaim());

    stage.Tap(collection, "Panel_right:btn_receive");
    stage.WaitUntilGone(collection);
    EXPECT_THAT(stage.asked, ElementsAre("CSActivityRewardRequest id: 3"));
    SCActivityRewardResponse reward;
    auto* gift = reward.add_items();
    gift->set_itemid(302);
    gift->set_num(1);
    stage.Receive(reward);
    stage.Receive(reward);
    stage.WaitFor("UI_GiftResult");
    EXPECT_EQ(GlobalInfo::MY_PLAYER_INFO()->GetBagInfosByID(302)->count, 1);
}

TEST_F(Collection, OpensItsScenes) {
    Open({{3, 5}});
    stage.Tap(collection, "Panel_left:Scroll View_2:Viewport[0]:RawImage");
    stage.WaitFor("UI_start_1");
    stage.WaitUntilGone(collection);
}

TEST_F(Collection, WithoutAnActivityCanOnlyBeClosed) {
    ExpectErrorLine("no activity data");
    stage.Open(collection);
    stage.Tap(collection, "Button_close");
    stage.WaitUntilGone(collection);
}

}  // namespace
