// The guide unlocks the tabs of the main screen one after the other.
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

struct MainIcons : testing::Test {
    ClientStage stage;
    std::vector<int32_t> done;

    MainIcons() {
        stage.EnterCityAndCollectReward();
        Guid::OnMainIconUnLockComplete += Bind(nullptr, [this](int32_t icon) { done.push_back(icon); });
    }
    // Loads all icons. The first ones, in the order in which the tutorial unlocks them, are unlocked.
    static void Load(size_t unlocked) {
        const int32_t icons[] = {0, 1, 2, 3, 6, 4, 5, 7, 8, 9, 10};
        std::vector<GuidNewMainIconData> list;
        for (int32_t icon : icons)
            list.push_back({"tab_bag.png", icon, list.size() < unlocked, icon > 6 ? 1 : 0});
        Guid::OnMainIcon(list);
    }
    // The indices of all unlocked tabs, from left to right.
    std::vector<std::string> Tabs() {
        std::vector<std::string> tabs;
        for (auto& tab : stage.Find(home, "Panel_down:grid")->Children()) {
            bool isOpen = tab->Find("Label")->IsActive();
            EXPECT_EQ(tab->Find("Background")->IsActive(), isOpen);
            EXPECT_EQ(tab->Find("Guid")->IsActive(), !isOpen);
            EXPECT_EQ(tab->Get<Toggle>()->IsInteractable(), isOpen);
            if (isOpen) tabs.push_back(tab->Name().substr(7));
        }
        return tabs;
    }
};

TEST_F(MainIcons, UnlockTabsInTheirPlaces) {
    Load(1);
    EXPECT_THAT(Tabs(), ElementsAre("0"));
    EXPECT_EQ(stage.Find(home, "Panel_down:grid:Toggle_0")->SiblingIndex(), 3) << "alone in the middle";
    const int32_t order[] = {1, 2, 3, 7, 8, 9, 10, 6, 4, 5};
    for (int32_t icon : order) {
        done.clear();
        Guid::OnMainIconUnLock(icon);
        stage.Run(6);
        EXPECT_THAT(done, ElementsAre(icon));
    }
    EXPECT_THAT(Tabs(), ElementsAre("0", "1", "2", "3", "4", "5", "6"));
}

TEST_F(MainIcons, UnlockWhileAnotherTabHidesTheIcons) {
    Load(4);
    Guid::OnMainIconUnLock(6);
    stage.Run(0.5f);
    stage.Tap(home, "Panel_down:grid:Toggle_3");
    stage.Run(6);
    EXPECT_THAT(done, ElementsAre(6));
}

TEST_F(MainIcons, RestoreUnlockedTabs) {
    Load(4);
    EXPECT_THAT(Tabs(), ElementsAre("0", "1", "2", "3"));
    Load(5);
    EXPECT_THAT(Tabs(), ElementsAre("0", "1", "2", "3", "6"));
    Guid::OnMainIconUnLock(4);
    stage.Run(6);
    EXPECT_THAT(Tabs(), ElementsAre("0", "1", "2", "3", "4", "6"));

    // The player quit before the progress was saved.
    done.clear();
    Load(5);
    Guid::OnMainIconUnLock(4);
    stage.Run(6);
    EXPECT_THAT(done, ElementsAre(4));
}

TEST_F(MainIcons, ShowTheBadgeOfALockedTabOnceItIsUnlocked) {
    auto hasBadge = [this] {
        auto badge = stage.Find(home, "Toggle_6:ImgWarn");
        return badge->IsActive() && badge->GetTransform()->LocalScale().x > 0;
    };
    Load(4);
    GameEvents::RedPointEvents::User_OnNewFriendEvent(true);
    EXPECT_FALSE(hasBadge());
    Guid::OnMainIconUnLock(6);
    stage.Run(6);
    EXPECT_TRUE(hasBadge());
}

TEST_F(MainIcons, CompleteAtOnceWithoutIcons) {
    Guid::OnMainIconUnLock(2);
    EXPECT_THAT(done, ElementsAre(2)) << "no icons were loaded";
}

}  // namespace
