// The tutorial ("Guid" in names) unlocks the tabs and some buttons of the main screen one after the other.
// The icon of each flies to its place.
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

const std::string home = "UI_mainpanel_1";
constexpr float unlockTime = 6;  // seconds, more than the unlock animation takes
// Icons of tabs, from left to right once all are unlocked: city, cases, officers, bag, trophies, market,
// friends. Icons that unlock no tab: toBag flies to the bag's tab, coins, diamonds and mail to the top bar.
using enum GuidNewMainIconData::Icon;

struct MainIcons : testing::Test {
    ClientStage stage;
    std::vector<int32_t> completed;  // icons that were reported as unlocked

    MainIcons() {
        stage.EnterCityAndCollectReward();
        Guid::OnMainIconUnLockComplete += Bind([this](int32_t icon) { completed.push_back(icon); });
    }
    // Loads all icons. The first ones of the list are already unlocked.
    static void Load(size_t unlocked) {
        // The tabs come in the order in which the tutorial unlocks them.
        const int32_t icons[] = {city,   cases, officers, bag,      friends, trophies,
                                 market, toBag, coins,    diamonds, mail};
        std::vector<GuidNewMainIconData> list;
        for (int32_t icon : icons)
            list.push_back({.IconName = "tab_bag.png",  // any picture will do
                            .IconIndex = icon,
                            .IsUnLock = list.size() < unlocked,
                            .IconType = icon <= friends ? 0 : 1});  // 0: a tab. The enum's last is friends.
        Guid::OnMainIcon(list);
    }
    // The indices of all unlocked tabs, from left to right.
    std::vector<std::string> UnlockedTabs() {
        std::vector<std::string> tabs;
        for (auto& tab : stage.Find(home, "Panel_down:grid")->Children()) {
            bool isUnlocked = tab->Find("Label")->IsActive();
            EXPECT_EQ(tab->Find("Background")->IsActive(), isUnlocked);
            EXPECT_EQ(tab->Find("Guid")->IsActive(), !isUnlocked);
            EXPECT_EQ(tab->Get<Toggle>()->IsInteractable(), isUnlocked);
            if (isUnlocked) tabs.push_back(tab->Name().substr(std::string("Toggle_").size()));
        }
        return tabs;
    }
};

TEST_F(MainIcons, UnlockTabsInTheirPlaces) {
    Load(/*unlocked=*/1);
    EXPECT_THAT(UnlockedTabs(), ElementsAre("0"));
    EXPECT_EQ(stage.Find(home, "Panel_down:grid:Toggle_0")->SiblingIndex(), 3)
        << "the city's tab must be in the middle, with three locked tabs on each side";
    for (int32_t icon : {cases, officers, bag, toBag, coins, diamonds, mail, friends, trophies, market}) {
        completed.clear();
        Guid::OnMainIconUnLock(icon);
        stage.WaitSeconds(unlockTime);
        EXPECT_THAT(completed, ElementsAre(icon));
    }
    EXPECT_THAT(UnlockedTabs(), ElementsAre("0", "1", "2", "3", "4", "5", "6"));
}

// Flying icons are only visible while the city's tab is chosen.
TEST_F(MainIcons, UnlockATabEvenIfItsFlyingIconIsHidden) {
    Load(/*unlocked=*/4);
    Guid::OnMainIconUnLock(friends);
    stage.WaitSeconds(0.5f);
    stage.Tap(home, "Panel_down:grid:Toggle_3");  // chooses the bag's tab
    stage.WaitSeconds(unlockTime);
    EXPECT_THAT(completed, ElementsAre(friends));
}

TEST_F(MainIcons, RestoreUnlockedTabs) {
    Load(/*unlocked=*/4);
    EXPECT_THAT(UnlockedTabs(), ElementsAre("0", "1", "2", "3"));
    Load(/*unlocked=*/5);
    EXPECT_THAT(UnlockedTabs(), ElementsAre("0", "1", "2", "3", "6"));
    Guid::OnMainIconUnLock(trophies);
    stage.WaitSeconds(unlockTime);
    EXPECT_THAT(UnlockedTabs(), ElementsAre("0", "1", "2", "3", "4", "6"));

    // As if the player had quit before the progress was saved: the tab is locked again.
    completed.clear();
    Load(/*unlocked=*/5);
    Guid::OnMainIconUnLock(trophies);
    stage.WaitSeconds(unlockTime);
    EXPECT_THAT(completed, ElementsAre(trophies));
}

TEST_F(MainIcons, ShowTheBadgeOfALockedTabOnceItIsUnlocked) {
    auto hasBadge = [this] {
        auto badge = stage.Find(home, "Toggle_6:ImgWarn");
        return badge->IsActive() && badge->GetTransform()->LocalScale().x > 0;
    };
    Load(/*unlocked=*/4);
    GameEvents::RedPointEvents::User_OnNewFriendEvent(true);
    EXPECT_FALSE(hasBadge());
    Guid::OnMainIconUnLock(friends);
    stage.WaitSeconds(unlockTime);
    EXPECT_TRUE(hasBadge());
}

TEST_F(MainIcons, CompleteAtOnceWithoutIcons) {
    Guid::OnMainIconUnLock(officers);
    EXPECT_THAT(completed, ElementsAre(officers)) << "must complete although no icons were loaded";
}

}  // namespace
