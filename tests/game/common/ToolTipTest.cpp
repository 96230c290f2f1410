#include "game/common/ToolTip.h"

#include <gmock/gmock.h>

#include "client/player/PlayerInfoManager.h"
#include "config/tables/PropTables.h"
#include "support/ManualServerStage.h"

using namespace QuarinGame;
namespace UIEvent = EngineCore::EngineCoreEvents::UIEvent;

namespace {

const std::string levelUp = "UI_levelup", toolTip = "UI_ToolTips";

struct ToolTips : testing::Test {
    ManualServerStage stage;

    // Opens a window that shows these props as rewards, 3 of each. Their icons have tool tips.
    void OpenWindowWith(const std::vector<int64_t>& props) {
        auto notice = std::make_shared<SCPlayerUpLevel>();
        for (auto id : props) {
            auto* reward = notice->add_rewards();
            reward->set_propid(id);
            reward->set_num(3);
        }
        stage.Open(levelUp, std::make_shared<LevelUpData>(LevelUpData{.msg = notice}));
        stage.WaitSeconds(2);
    }
    Platform::Vec2 IconPosition(size_t index) {
        return stage.CentreOf(
            *stage.Find(levelUp, "Viewport[" + std::to_string(index) + "]:Background:Image"));
    }
};

// An address is a way to get a prop. The tool tip has a line for each.
TEST_F(ToolTips, ShowTheCountAndGrowWithTheNumberOfAddresses) {
    const std::vector<int64_t> props{201, 1, 11};  // with 1, 2 and 3 addresses
    OpenWindowWith(props);
    constexpr int heightWithoutLines = 145, lineHeight = 25;
    for (size_t i = 0; i < props.size(); ++i) {
        size_t addresses = i + 1;
        ASSERT_EQ(ConfProp::Get(props[i])->address.size(), addresses);
        stage.Press(IconPosition(i));
        stage.WaitFor(toolTip);
        stage.WaitSeconds(0.1f);
        EXPECT_EQ(stage.Find(toolTip, "BG")->GetRect()->Size().y,
                  heightWithoutLines + lineHeight * addresses);
        EXPECT_EQ(stage.Text(toolTip, "Text_number"), "3");
        stage.Release();
        stage.WaitUntilGone(toolTip, 0.5f);
    }
}

TEST_F(ToolTips, OpenAndCloseOnceForAQuickPress) {
    OpenWindowWith({11});
    std::vector<std::string> events;
    UIEvent::ShowUIEventWithParam += Platform::Bind(
        nullptr, [&](const EngineCore::OpenUIParams& window) { events.push_back("show " + window.UIName); });
    UIEvent::HideUIEvent +=
        Platform::Bind([&](const std::string& window) { events.push_back("hide " + window); });
    stage.TapAt(IconPosition(0));
    stage.WaitSeconds(4);
    EXPECT_THAT(events, testing::ElementsAre("show UI_ToolTips.prefab", "hide UI_ToolTips.prefab"));
    EXPECT_THAT(stage.Windows(), testing::Not(testing::Contains(toolTip)));
}

}  // namespace
