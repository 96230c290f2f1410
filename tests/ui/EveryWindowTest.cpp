#include <gmock/gmock.h>

#include "engine/resources/ResourceModule.h"
#include "events/AudioEvents.h"
#include "events/UIEvent.h"
#include "main/TextOverflows.h"
#include "platform/system/Random.h"
#include "support/ClientStage.h"
#include "support/Shaders.h"
#include "ui/windows/UILogicBase.h"

using namespace Platform;
using namespace EngineCore;
using namespace EngineCoreEvents;

namespace {

// Tests all registered windows. An error in the log fails the test, as everywhere.
class EveryWindowTest : public testing::TestWithParam<std::string> {};

std::vector<Weak<SceneObject>> FindTapTargets(const SceneObject& root) {
    std::vector<Weak<SceneObject>> found;
    for (auto& part : root.GetAllBelow<Component>())
        if (dynamic_cast<PointerClickHandler*>(part.Get()) ||
            dynamic_cast<KXGUI::EventTriggerListener*>(part.Get()))
            if (found.empty() || found.back() != part->Owner()) found.push_back(part->Owner());
    return found;
}

TEST_P(EveryWindowTest, ReactsToTapsInTheSameWayWhenOpenedAgain) {
    ClientStage stage;
    stage.WaitFor("UI_login_1");
    stage.Run(1);
    FrameMgr::Instance().HideAllFrames();
    LoadShaders(stage);
    ASSERT_TRUE(ResourceModule::Instance().Knows(GetParam())) << "the window has no prefab";
    // Ignore requests to open other windows, which have their own tests.
    auto open = std::exchange(UIEvent::ShowUIEventWithParam, {});
    UIEvent::ShowUIEvent = {};
    auto sample = UILogicMapper::AllWindows().at(GetParam()).sample;
    auto window = GetParam().substr(0, GetParam().rfind('.'));
    std::vector<std::string> sounds;  // since the last tap
    AudioEvents::PlayEffectAudio = Bind(nullptr, [&](const std::string& name, Weak<SceneObject>) {
        sounds.push_back(name);
        return Weak<AudioSource>();
    });

    // Opens the window and taps each of its buttons. Returns the buttons with the sounds that they caused.
    auto tapAll = [&] {
        Random::Seed(1);  // so that the pieces of a jigsaw are in the same order
        std::set<std::string> reactions;
        for (size_t i = 0, count = 1; i < count; ++i) {
            open({.UIName = GetParam(), .Param = sample ? sample() : Value()});
            stage.WaitFor(window);
            stage.Run(1);
            auto buttons = FindTapTargets(*FrameMgr::Instance().GetFrame(GetParam())->Root());
            count = buttons.size();
            if (i >= count || !buttons[i]->IsActive()) continue;
            sounds.clear();
            auto name = buttons[i]->Name();
            stage.TapAt(stage.CentreOf(*buttons[i]));
            for (auto& sound : sounds) reactions.insert(name + ": " + sound);
            stage.Run(1);
            EXPECT_THAT(QuarinGame::FindTextOverflows(), testing::IsEmpty()) << "after a tap on " << name;
        }
        return reactions;
    };
    auto reactions = tapAll();
    FrameMgr::Instance().HideAllFrames();
    stage.Run(40);  // until the window has been destroyed
    EXPECT_EQ(tapAll(), reactions);
}

std::vector<std::string> AllWindows() {
    std::vector<std::string> names;
    for (auto& [name, window] : UILogicMapper::AllWindows())
        if (name.starts_with("UI_")) names.push_back(name);  // Other tests register windows with other names.
    return names;
}
INSTANTIATE_TEST_SUITE_P(Window, EveryWindowTest, testing::ValuesIn(AllWindows()),
                         [](auto& info) { return info.param.substr(0, info.param.rfind('.')); });

}  // namespace
