#include <gmock/gmock.h>

#include "client/services/BasePageUILogic.h"
#include "client/services/CommonHelper.h"
#include "events/UIEvent.h"
#include "support/Stage.h"

using namespace Platform;
using testing::ElementsAre;

namespace {

std::vector<std::string> changes;

class FolderUILogic final : public QuarinGame::BasePageTweenUILogic {
    void OnPageChangeClick(int tab) override {
        BasePageTweenUILogic::OnPageChangeClick(tab);
        changes.push_back("to " + std::to_string(tab));
    }
    void OnPageChangeCanel(int tab) override {
        BasePageTweenUILogic::OnPageChangeCanel(tab);
        changes.push_back("from " + std::to_string(tab));
    }
};
REGISTER_WINDOW(FolderUILogic, "own_folder.prefab")

TEST(Pages, SelectTheFirstTabWhenTheyOpen) {
    Stage stage;
    auto window = stage.Window("own_folder.prefab", 1);
    auto tabs = Put<ToggleGroup>(*Put(*window, "Panel_down"), "leftBtn");
    float x = -100;
    for (auto* name : {"btnTotal", "btnNotGet"}) {
        auto tab = Put<Image, Toggle, KXGUI::TweenPosition>(*tabs, name, {x, 0, 100, 40});
        tab->Get<Toggle>()->SetGroup(tabs->Get<ToggleGroup>());
        Put(*tab, "UI_haoyou");
        Put<Image>(*Put(*tab, "Background"), "Arrow")->Get<Image>()->SetRayTarget(false);
        Put<Text>(*tab, "Label")->Get<Text>()->SetRayTarget(false);
        x += 200;
    }
    const std::string folder = "own_folder", second = "Panel_down:leftBtn:btnNotGet";
    auto open = [&] {
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent("own_folder.prefab");
        stage.WaitFor(folder);
        stage.Run(0.5f);
    };
    open();
    EXPECT_THAT(changes, ElementsAre("to 0"));
    EXPECT_EQ(stage.lastSound, "");
    EXPECT_FALSE(stage.Find(folder, second + ":Background:Arrow")->IsActive());

    changes.clear();
    stage.Tap(folder, second);
    stage.Tap(folder, second);
    EXPECT_THAT(changes, testing::UnorderedElementsAre("to 1", "from 0"));
    EXPECT_TRUE(stage.Find(folder, second + ":Background:Arrow")->IsActive());

    EngineCore::EngineCoreEvents::UIEvent::HideUIEvent("own_folder.prefab");
    stage.Run(0.5f);
    changes.clear();
    open();
    EXPECT_THAT(changes, testing::UnorderedElementsAre("to 0", "from 1"));
}

class RewardsUILogic final : public EngineCore::UILogicBase {
public:
    std::vector<QuarinGame::OutPutItemView> rows{Row("0"), Row("1"), Row("2"), Row("3")};

private:
    QuarinGame::OutPutItemView Row(const std::string& name) {
        return {Make<EngineCore::GameImage>(name), Make<EngineCore::GameLabel>(name + ":Text")};
    }
};
REGISTER_WINDOW(RewardsUILogic, "own_rewards.prefab")

TEST(Rewards, AreShownWithoutGaps) {
    Stage stage;
    auto window = stage.Window("own_rewards.prefab", 1);
    for (auto* name : {"0", "1", "2", "3"}) Put<Text>(*Put<Image>(*window, name), "Text");
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent("own_rewards.prefab");
    stage.WaitFor("own_rewards");
    auto logic = EngineCore::FrameMgr::Instance().GetFrame("own_rewards.prefab")->LogicHandler();
    QuarinGame::CommonHelper::ShowOutput(dynamic_cast<RewardsUILogic*>(logic.Raw())->rows, 0, 50, 0, 5);
    stage.Run(0.1f);
    std::string shown;
    for (auto* name : {"0", "1", "2", "3"})
        shown += stage.Find("own_rewards", name)->IsActive() ? stage.Text("own_rewards", name) + " " : "- ";
    EXPECT_EQ(shown, "50 5 - - ");
}

}  // namespace
