#include <gmock/gmock.h>

#include "client/services/BasePageUILogic.h"
#include "client/services/CommonHelper.h"
#include "events/UIEvent.h"
#include "support/Stage.h"

using namespace Platform;
using testing::ElementsAre;

namespace {

std::vector<std::string> changes;  // tabs that were selected or deselected

// A window with tabs, which the base class calls pages. "Canel" stands for "cancel".
class TabsUILogic final : public QuarinGame::BasePageTweenUILogic {
    void OnPageChangeClick(int tab) override {
        BasePageTweenUILogic::OnPageChangeClick(tab);
        changes.push_back("selected " + std::to_string(tab));
    }
    void OnPageChangeCanel(int tab) override {
        BasePageTweenUILogic::OnPageChangeCanel(tab);
        changes.push_back("deselected " + std::to_string(tab));
    }
};
REGISTER_WINDOW(TabsUILogic, "test_tabs.prefab")

TEST(WindowWithTabs, SelectsTheFirstTabWhenItOpensAndAnotherOneWhenTapped) {
    Stage stage;
    auto root = stage.CreateWindowPrefab("test_tabs.prefab", /*order=*/1);
    auto tabs = AddObject<ToggleGroup>(*AddObject(*root, "Panel_down"), "leftBtn");
    float x = -100;
    // BasePageTweenUILogic expects widgets with these names.
    for (auto* name : {"btnTotal", "btnNotGet"}) {
        auto tab = AddObject<Image, Toggle, KXGUI::TweenPosition>(*tabs, name, {x, 0, 100, 40});
        tab->Get<Toggle>()->SetGroup(tabs->Get<ToggleGroup>());
        AddObject(*tab, "UI_haoyou");  // the glow of the selected tab
        AddObject<Image>(*AddObject(*tab, "Background"), "Arrow")->Get<Image>()->SetRayTarget(false);
        AddObject<Text>(*tab, "Label")->Get<Text>()->SetRayTarget(false);
        x += 200;
    }
    const std::string window = "test_tabs", secondTab = "Panel_down:leftBtn:btnNotGet";
    auto open = [&] {
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent("test_tabs.prefab");
        stage.WaitFor(window);
        stage.WaitSeconds(0.5f);
    };
    open();
    EXPECT_THAT(changes, ElementsAre("selected 0"));
    EXPECT_EQ(stage.lastSound, "") << "only taps may make a sound";
    EXPECT_FALSE(stage.Find(window, secondTab + ":Background:Arrow")->IsActive());

    changes.clear();
    stage.Tap(window, secondTab);
    stage.Tap(window, secondTab);  // is already selected
    EXPECT_THAT(changes, testing::UnorderedElementsAre("selected 1", "deselected 0"));
    EXPECT_TRUE(stage.Find(window, secondTab + ":Background:Arrow")->IsActive());

    EngineCore::EngineCoreEvents::UIEvent::HideUIEvent("test_tabs.prefab");
    stage.WaitSeconds(0.5f);
    changes.clear();
    open();
    EXPECT_THAT(changes, testing::UnorderedElementsAre("selected 0", "deselected 1"));
}

// A window with four rows, each for the icon and the amount of one reward.
class RewardsUILogic final : public EngineCore::UILogicBase {
public:
    std::vector<QuarinGame::OutPutItemView> rows{Row("0"), Row("1"), Row("2"), Row("3")};

private:
    QuarinGame::OutPutItemView Row(const std::string& name) {
        return {Make<EngineCore::GameImage>(name), Make<EngineCore::GameLabel>(name + ":Text")};
    }
};
REGISTER_WINDOW(RewardsUILogic, "test_rewards.prefab")

// Rewards of 0 are left out, and the rows that remain at the end are hidden.
TEST(Rewards, AreShownWithoutGaps) {
    Stage stage;
    auto window = stage.CreateWindowPrefab("test_rewards.prefab", /*order=*/1);
    for (auto* name : {"0", "1", "2", "3"}) AddObject<Text>(*AddObject<Image>(*window, name), "Text");
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent("test_rewards.prefab");
    stage.WaitFor("test_rewards");
    auto logic = EngineCore::FrameMgr::Instance().GetFrame("test_rewards.prefab")->LogicHandler();
    constexpr int32_t experience = 0, coins = 50, cash = 0, energy = 5;
    QuarinGame::CommonHelper::ShowOutput(dynamic_cast<RewardsUILogic*>(logic.Raw())->rows, experience, coins,
                                         cash, energy);
    stage.WaitSeconds(0.1f);
    std::string shown;
    for (auto* name : {"0", "1", "2", "3"})
        shown += stage.Find("test_rewards", name)->IsActive() ? stage.Text("test_rewards", name) + " " : "- ";
    EXPECT_EQ(shown, "50 5 - - ") << "a hidden row is shown as -";
}

}  // namespace
