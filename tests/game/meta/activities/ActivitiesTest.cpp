// Tests the list of activities, which has a card for each, and the window of an activity in which players
// collect items.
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

const std::string listWindow = "UI_activities_3", collectionWindow = "UI_activities_common";

std::string Card(int index) { return "Panel:grid[" + std::to_string(index) + "]"; }

// The phases of an activity, before and after its start. Messages call them stages.
constexpr int announced = 0, running = 1;
struct ActivityCase {
    const char* windows;  // one; or two with a comma, the first for the time before the start
    int phase;
    int targetType;            // a window only opens for type 0
    const char* openedWindow;  // expected when the player taps the activity; empty: none
};
const std::vector<ActivityCase> activityCases{
    {"UI_activities_common_2.prefab,UI_activities_common.prefab", announced, 0, "UI_activities_common_2"},
    {"UI_activities_common_2.prefab,UI_activities_common.prefab", running, 0, "UI_activities_common"},
    {"UI_slots_1.prefab", running, 0, "UI_slots_1"},
    {"UI_slots_1.prefab", announced, 3, ""},
    {"UI_nowhere.prefab", announced, 0, ""},
    {"", running, 0, ""}};

struct ActivityList : testing::Test {
    ManualServerStage stage;
    SCActivityBaseListResponse list;

    ActivityList() {
        for (auto& c : activityCases) {
            auto* activity = list.add_baseinfos();
            activity->set_id(list.baseinfos_size());  // 1 for the first activity
            activity->set_targetprefab(c.windows);
            activity->set_stage(c.phase);
            activity->set_targettype(c.targetType);
        }
    }
    void Open() {
        stage.Open(listWindow);
        stage.Receive(list);
        stage.WaitSeconds(1.5f);  // until the cards are at their places
    }
};

TEST_F(ActivityList, OpensTheWindowOfTheChosenActivity) {
    constexpr int cardsOnTheScreen = 4;
    ExpectErrorLine("activity 5: no window UI_nowhere.prefab");
    ExpectErrorLine("activity 6: no window ");
    for (int i = 0; i < static_cast<int>(activityCases.size()); ++i) {
        auto& c = activityCases[i];
        SCOPED_TRACE(c.windows);
        Open();
        if (i >= cardsOnTheScreen) {  // drag the row to the left, so that the other cards appear
            auto at = stage.CentreOf(*stage.Find(listWindow, Card(2)));
            stage.Press(at);
            stage.Move(at - Platform::Vec2(400, 0), 0.3f);
            stage.Release();
            stage.WaitSeconds(1);
        }
        stage.Tap(listWindow, Card(i));
        stage.WaitUntilGone(listWindow);
        stage.WaitSeconds(1);
        if (*c.openedWindow)
            EXPECT_THAT(stage.Windows(), testing::Contains(c.openedWindow));
        else
            EXPECT_THAT(stage.Windows(), testing::IsEmpty());
        EngineCore::FrameMgr::Instance().HideAllFrames();
        stage.WaitSeconds(0.5f);
    }
}

TEST_F(ActivityList, CanBeClosedAtOnce) {
    const SCActivityBaseListResponse emptyList;
    for (auto& shown : {list, emptyList}) {
        stage.Open(listWindow);
        stage.Receive(shown);
        stage.WaitSeconds(0.1f);  // The cards, if there are any, are still moving.
        stage.Tap(listWindow, "Button_close");
        stage.WaitUntilGone(listWindow, 1);
    }
}

TEST_F(ActivityList, ClosingItCancelsTheChoiceOfAnActivity) {
    Open();
    stage.Tap(listWindow, Card(0));
    stage.WaitSeconds(0.6f);  // The cards are leaving. After that, the activity's window would open.
    stage.Tap(listWindow, "Button_close");
    stage.WaitSeconds(3);
    EXPECT_THAT(stage.Windows(), testing::IsEmpty()) << "the activity's window must not open";
}

TEST(Activities, ShowStartAndEndTimes) {
    ActivityBaseInfo activity;
    activity.set_starttime(Platform::ToUniversalMillis({.year = 2026, .month = 5, .day = 9}));
    activity.set_endtime(Platform::ToUniversalMillis(
        {.year = 2026, .month = 12, .day = 31, .hour = 23, .minute = 59, .second = 59}));
    EXPECT_EQ(TimeSpanText(activity), "2026-05-09 00:00:00 ~ 2026-12-31 23:59:59");
}

// The window of an activity in which players collect items.
struct Collection : testing::Test {
    ManualServerStage stage;

    Collection() {
        GlobalInfo::MY_PLAYER_ID = 7;
        PlayerInfoManager::Instance().AddPlayerInfo(Platform::Make<PlayerInfo>(7));
    }
    struct ItemProgress {
        int32_t found, needed;
    };
    void Open(const std::vector<ItemProgress>& items, bool isDeclaredComplete = false) {
        auto activity = std::make_shared<ActivityBaseInfo>();
        activity->set_id(3);
        stage.Open(collectionWindow, std::shared_ptr<const ActivityBaseInfo>(activity));
        constexpr int64_t firstItem = 601, scene = 10101;  // The player can find the items in this scene.
        SCActivityDropResponse details;
        details.set_hasreward(isDeclaredComplete);  // true: can be claimed, even if items are missing
        for (size_t i = 0; i < items.size(); ++i) {
            auto* item = details.add_items();
            item->set_id(firstItem + static_cast<int64_t>(i));
            item->set_hasnum(items[i].found);
            item->set_num(items[i].needed);
        }
        constexpr int64_t unknown = 999;  // id in no table: the window must leave it out
        details.add_items()->set_id(unknown);
        details.add_sceneid(unknown);
        details.add_sceneid(scene);
        stage.Receive(details);
        stage.WaitSeconds(0.5f);
    }
    std::string ItemText(int index) const {
        return stage.Text(collectionWindow,
                          "Panel_left:Scroll View_1:Viewport[" + std::to_string(index) + "]:Text");
    }
    bool CanClaim() {
        return stage.Find(collectionWindow, "Panel_right:btn_receive")
            ->Get<Platform::Button>()
            ->IsInteractable();
    }
};

TEST_F(Collection, GivesItsRewardOnceWhenItIsComplete) {
    Open({{.found = 3, .needed = 5}, {.found = 5, .needed = 5}});
    EXPECT_EQ(ItemText(0), "3/5");
    EXPECT_EQ(ItemText(1), "5/5");
    EXPECT_FALSE(CanClaim());
    // If the server declares the activity complete, all items count as found.
    Open({{.found = 1, .needed = 5}}, /*isDeclaredComplete=*/true);
    EXPECT_EQ(ItemText(0), "5/5");
    EXPECT_TRUE(CanClaim());

    stage.Tap(collectionWindow, "Panel_right:btn_receive");
    stage.WaitUntilGone(collectionWindow);
    EXPECT_THAT(stage.requests, ElementsAre("CSActivityRewardRequest id: 3"));
    constexpr int64_t hamper = 302;
    SCActivityRewardResponse reward;
    auto* gift = reward.add_items();
    gift->set_itemid(hamper);
    gift->set_num(1);
    stage.Receive(reward);
    stage.Receive(reward);  // a repeated reply must be ignored
    stage.WaitFor("UI_GiftResult");
    EXPECT_EQ(GlobalInfo::MY_PLAYER_INFO()->GetBagInfosByID(hamper)->count, 1);
}

TEST_F(Collection, OpensTheSceneOfItsItems) {
    Open({{.found = 3, .needed = 5}});
    stage.Tap(collectionWindow, "Panel_left:Scroll View_2:Viewport[0]:RawImage");
    stage.WaitFor("UI_start_1");  // the window in which the search of a scene starts
    stage.WaitUntilGone(collectionWindow);
}

TEST_F(Collection, WithoutAnActivityCanOnlyBeClosed) {
    ExpectErrorLine("no activity data");
    stage.Open(collectionWindow);
    stage.Tap(collectionWindow, "Button_close");
    stage.WaitUntilGone(collectionWindow);
}

}  // namespace
