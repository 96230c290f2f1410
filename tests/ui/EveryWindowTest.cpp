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

// Runs once for each registered window. Errors in the log fail the test, as in all tests.
class EveryWindowTest : public testing::TestWithParam<std::string> {};

// Returns all objects that react to taps, each once.
std::vector<Weak<SceneObject>> FindTapTargets(const SceneObject& root) {
    std::vector<Weak<SceneObject>> found;
    for (auto& component : root.GetAllBelow<Component>()) {
        bool reactsToTaps = dynamic_cast<PointerClickHandler*>(component.Get()) ||
                            dynamic_cast<KXGUI::EventTriggerListener*>(component.Get());
        bool isKnown = !found.empty() && found.back() == component->Owner();
        if (reactsToTaps && !isKnown) found.push_back(component->Owner());
    }
    return found;
}

TEST_P(EveryWindowTest, PlaysTheSameSoundsAfterItWasDestroyedAndOpenedAgain) {
    ClientStage stage;
    stage.WaitFor("UI_login_1");  // the first window of the client
    stage.Run(1);
    FrameMgr::Instance().HideAllFrames();
    LoadShaders(stage);
    ASSERT_TRUE(ResourceModule::Instance().Knows(GetParam())) << "the window has no prefab";
    // From now on, buttons can't open other windows. Only this test can, through openWindow().
    auto openWindow = std::exchange(UIEvent::ShowUIEventWithParam, {});
    UIEvent::ShowUIEvent = {};
    auto makeParameter = UILogicMapper::AllWindows().at(GetParam()).sample;
    auto window = GetParam().substr(0, GetParam().rfind('.'));  // without ".prefab"
    std::vector<std::string> sounds;                            // since the last tap
    AudioEvents::PlayEffectAudio = Bind(nullptr, [&](const std::string& name, Weak<SceneObject>) {
        sounds.push_back(name);
        return Weak<AudioSource>();
    });

    // Taps each button of the window. Returns the buttons with the sounds that they caused.
    auto tapAll = [&] {
        Random::Seed(1);  // The same random numbers each time, such as for the order of jigsaw pieces.
        std::set<std::string> reactions;
        size_t i = 0, buttonCount = 0;
        do {
            // Open the window for each button, since the tap before may have closed it.
            openWindow({.UIName = GetParam(), .Param = makeParameter ? makeParameter() : Value()});
            stage.WaitFor(window);
            stage.Run(1);
            auto buttons = FindTapTargets(*FrameMgr::Instance().GetFrame(GetParam())->Root());
            buttonCount = buttons.size();
            if (i >= buttonCount || !buttons[i]->IsActive()) continue;
            sounds.clear();
            auto name = buttons[i]->Name();
            stage.TapAt(stage.CentreOf(*buttons[i]));
            for (auto& sound : sounds) reactions.insert(name + ": " + sound);
            stage.Run(1);
            EXPECT_THAT(QuarinGame::FindTextOverflows(), testing::IsEmpty()) << "after a tap on " << name;
        } while (++i < buttonCount);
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
