#include <gmock/gmock.h>

#include "client/services/BasePageUILogic.h"
#include "client/services/CommonHelper.h"
#include "events/UIEvent.h"
#include "support/Stage.h"

using namespace Platform;
using testing::ElementsAre;

namespace {

std::vector<std::string> story;

class FolderUILogic final : public QuarinGame::BasePageTweenUILogic {
    void OnPageChangeClick(int tab) override {
        BasePageTweenUILogic::OnPageChangeClick(tab);
        story.push_back("to " + std::to_string(tab));
    }
    void OnPageChangeCanel(int tab) override {
        BasePageTweenUILogic::OnPageChangeCanel(tab);
        story.push_back("from " + std::to_string(tab));
    }
};
REGISTER_WINDOW(FolderUILogic, "own_folder.prefab")

TEST(Pages, FollowTheirTabs) {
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
    EXPECT_THAT(story, ElementsAre("to 0"));
    EXPECT_EQ(stage.lastSound, "");
    EXPECT_FALSE(stage.Find(folder, second + ":Background:Arrow")->IsActive());

    story.clear();
    stage.Tap(folder, second);
    stage.Tap(folder, second);
    EXPECT_THAT(story, testing::UnorderedElementsAre("to 1", "from 0"));
    EXPECT_TRUE(stage.Find(folder, second + ":Background:Arrow")->IsActive());

    EngineCore::EngineCoreEvents::UIEvent::HideUIEvent("own_folder.prefab");
    stage.Run(0.5f);
    story.clear();
    open();
    EXPECT_THAT(story, testing::UnorderedElementsAre("to 0", "from 1"));
}

class GainsUILogic final : public EngineCore::UILogicBase {
public:
    std::vector<QuarinGame::OutPutItemView> rows{Row("0"), Row("1"), Row("2"), Row("3")};

private:
    QuarinGame::OutPutItemView Row(const std::string& name) {
        return {Make<EngineCore::GameImage>(name), Make<EngineCore::GameLabel>(name + ":Text")};
    }
};
REGISTER_WINDOW(GainsUILogic, "own_gains.prefab")

TEST(Gains, FillTheirPlacesWithoutGaps) {
    Stage stage;
    auto window = stage.Window("own_gains.prefab", 1);
    for (auto* name : {"0", "1", "2", "3"}) Put<Text>(*Put<Image>(*window, name), "Text");
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent("own_gains.prefab");
    stage.WaitFor("own_gains");
    auto logic = EngineCore::FrameMgr::Instance().GetFrame("own_gains.prefab")->LogicHandler();
    QuarinGame::CommonHelper::ShowOutput(dynamic_cast<GainsUILogic*>(logic.Raw())->rows, 0, 50, 0, 5);
    stage.Run(0.1f);
    std::string shown;
    for (auto* name : {"0", "1", "2", "3"})
        shown += stage.Find("own_gains", name)->IsActive() ? stage.Text("own_gains", name) + " " : "- ";
    EXPECT_EQ(shown, "50 5 - - ");
}

}  // namespace
