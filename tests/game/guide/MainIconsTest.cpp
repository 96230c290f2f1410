// The tutorial ("Guid" in names) unlocks the tabs of the main screen one by one. Locked tabs show only a lock
// and are at both ends of the tab bar. To unlock a tab, its icon flies into the bar, unlocked tabs make room,
// and the new tab appears there.
#include <gmock/gmock.h>

#include "events/game/GuidEvents.h"
#include "events/game/RedPointEvents.h"
#include "game/common/GuidTypes.h"
#include "platform/pointer/Controls.h"
#include "support/ClientStage.h"

using namespace QuarinGame;
using namespace Platform;
using testing::ElementsAre;
namespace Guid = GameEvents::UI_Guid_Event;

namespace {

const std::string mainScreen = "UI_mainpanel_1", tabBar = "Panel_down:grid";  // a window and its part
constexpr const char* anyPicture = "tab_bag.png";
constexpr float unlockTime = 6;  // seconds, more than the unlock animation takes

// Icons of tabs, from left to right once all are unlocked: city, cases, officers, bag, trophies, market,
// friends. The others unlock nothing: toBag only flies to the bag's tab, and coins, diamonds and mail to the
// bar at the top of the screen.
using enum GuidNewMainIconData::Icon;

std::string PathOf(int32_t tab) { return tabBar + ":Toggle_" + std::to_string(tab); }

struct MainIcons : testing::Test {
    ClientStage stage;
    std::vector<int32_t> completed;  // icons that were reported as unlocked

    MainIcons() {
        stage.EnterCityAndCollectReward();
        Guid::OnMainIconUnLockComplete += Bind([this](int32_t icon) { completed.push_back(icon); });
    }
    // Sets all icons. The tabs up to lastUnlocked, in the order of unlocking, are unlocked from the start.
    static void LoadIcons(int32_t lastUnlocked) {
        const int32_t tabsInOrderOfUnlocking[] = {city, cases, officers, bag, friends, trophies, market};
        constexpr int32_t tabType = 0, otherType = 1;
        std::vector<GuidNewMainIconData> icons;
        bool isUnlocked = true;
        for (int32_t tab : tabsInOrderOfUnlocking) {
            icons.push_back({anyPicture, tab, isUnlocked, tabType});
            if (tab == lastUnlocked) isUnlocked = false;
        }
        for (int32_t icon : {toBag, coins, diamonds, mail})
            icons.push_back({anyPicture, icon, /*IsUnLock=*/false, otherType});
        Guid::OnMainIcon(icons);
    }
    void Unlock(int32_t icon) {
        Guid::OnMainIconUnLock(icon);
        stage.WaitSeconds(unlockTime);
    }
    // From left to right. Also checks that each tab shows either its content or a lock.
    std::vector<int32_t> UnlockedTabs() {
        std::vector<int32_t> tabs;
        for (auto& tab : stage.Find(mainScreen, tabBar)->Children()) {
            bool isUnlocked = tab->Find("Label")->IsActive();
            EXPECT_EQ(tab->Find("Background")->IsActive(), isUnlocked);
            EXPECT_EQ(tab->Find("Guid")->IsActive(), !isUnlocked) << "the lock";
            EXPECT_EQ(tab->Get<Toggle>()->IsInteractable(), isUnlocked);
            if (isUnlocked) tabs.push_back(std::stoi(tab->Name().substr(std::string("Toggle_").size())));
        }
        return tabs;
    }
};

TEST_F(MainIcons, UnlockTabsInTheirPlaces) {
    LoadIcons(/*lastUnlocked=*/city);
    EXPECT_THAT(UnlockedTabs(), ElementsAre(city));
    EXPECT_EQ(stage.Find(mainScreen, PathOf(city))->SiblingIndex(), 3)
        << "the city's tab must be in the middle, with three locked tabs on each side";
    for (int32_t icon : {cases, officers, bag, toBag, coins, diamonds, mail, friends, trophies, market}) {
        completed.clear();
        Unlock(icon);
        EXPECT_THAT(completed, ElementsAre(icon));
    }
    EXPECT_THAT(UnlockedTabs(), ElementsAre(city, cases, officers, bag, trophies, market, friends));
}

TEST_F(MainIcons, UnlockATabEvenIfThePlayerLeavesTheCityMeanwhile) {
    LoadIcons(/*lastUnlocked=*/bag);
    Guid::OnMainIconUnLock(friends);
    stage.WaitSeconds(0.5f);
    stage.Tap(mainScreen, PathOf(bag));  // hides the flying icon, which is only visible on the city's tab
    stage.WaitSeconds(unlockTime);
    EXPECT_THAT(completed, ElementsAre(friends));
}

TEST_F(MainIcons, KeepTabsThatWereUnlockedEarlier) {
    LoadIcons(/*lastUnlocked=*/bag);
    EXPECT_THAT(UnlockedTabs(), ElementsAre(city, cases, officers, bag));
    LoadIcons(/*lastUnlocked=*/friends);
    EXPECT_THAT(UnlockedTabs(), ElementsAre(city, cases, officers, bag, friends));
    Unlock(trophies);
    EXPECT_THAT(UnlockedTabs(), ElementsAre(city, cases, officers, bag, trophies, friends));
}

TEST_F(MainIcons, UnlockATabAgainIfItsProgressWasNotSaved) {
    LoadIcons(/*lastUnlocked=*/friends);
    Unlock(trophies);
    completed.clear();
    LoadIcons(/*lastUnlocked=*/friends);  // locks the trophies again
    Unlock(trophies);
    EXPECT_THAT(completed, ElementsAre(trophies));
}

TEST_F(MainIcons, ShowTheBadgeOfALockedTabOnceItIsUnlocked) {
    auto hasBadge = [this] {
        auto badge = stage.Find(mainScreen, PathOf(friends) + ":ImgWarn");
        return badge->IsActive() && badge->GetTransform()->LocalScale().x > 0;
    };
    LoadIcons(/*lastUnlocked=*/bag);
    GameEvents::RedPointEvents::User_OnNewFriendEvent(true);  // requests the badge
    EXPECT_FALSE(hasBadge());
    Unlock(friends);
    EXPECT_TRUE(hasBadge());
}

TEST_F(MainIcons, CompleteAtOnceWithoutIcons) {
    Guid::OnMainIconUnLock(officers);
    EXPECT_THAT(completed, ElementsAre(officers)) << "must complete although no icons were loaded";
}

}  // namespace
