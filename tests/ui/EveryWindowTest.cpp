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

// Runs once for each window of the game. The parameter is the name of its asset, such as "UI_mail_1.prefab".
// Errors in the log fail the test, as in all tests.
class EveryWindowTest : public testing::TestWithParam<std::string> {};

// Returns all objects that react to taps, each once, even if several of their components do.
std::vector<Weak<SceneObject>> FindTapTargets(const SceneObject& root) {
    std::vector<Weak<SceneObject>> found;
    for (auto& component : root.GetAllBelow<Component>()) {
        bool reactsToTaps = dynamic_cast<PointerClickHandler*>(component.Get()) ||
                            dynamic_cast<KXGUI::EventTriggerListener*>(component.Get());
        // The components of an object follow each other in the list.
        bool isListed = !found.empty() && found.back() == component->Owner();
        if (reactsToTaps && !isListed) found.push_back(component->Owner());
    }
    return found;
}

// Taps can change the objects of a window. These changes must not survive the window: if it is destroyed and
// created again, each button must play the same sounds as the first time. All texts must fit, too.
TEST_P(EveryWindowTest, PlaysTheSameSoundsAfterItWasDestroyedAndOpenedAgain) {
    ClientStage stage;
    stage.WaitFor("UI_login_1");  // the first window of the client
    stage.WaitSeconds(1);
    FrameMgr::Instance().HideAllFrames();  // closes all windows
    LoadShaders(stage);
    ASSERT_TRUE(ResourceModule::Instance().Knows(GetParam())) << "the window must have a prefab";
    // From now on, buttons can't open other windows. Only this test can, through openWindow().
    auto openWindow = std::exchange(UIEvent::ShowUIEventWithParam, {});
    UIEvent::ShowUIEvent = {};
    // Creates an example of the parameter that the window needs. Null if it needs none.
    auto makeParameter = UILogicMapper::AllWindows().at(GetParam()).makeSampleParameter;
    auto windowName = GetParam().substr(0, GetParam().rfind('.'));  // without ".prefab"
    std::vector<std::string> sounds;                                // since the last tap
    AudioEvents::PlayEffectAudio = Bind([&](const std::string& name, Weak<SceneObject>) {
        sounds.push_back(name);
        return Weak<AudioSource>();
    });

    // Taps each button of the window. Returns the sounds, each after the name of its button: "name: sound".
    auto tapAll = [&] {
        Random::Seed(1);  // Each call uses the same random numbers, such as for the order of jigsaw pieces.
        std::set<std::string> buttonSounds;
        // The number of buttons is known once the window is open.
        for (size_t i = 0, buttonCount = 1; i < buttonCount; ++i) {
            // Open the window for each button, since the tap before may have closed it.
            openWindow({.UIName = GetParam(), .Param = makeParameter ? makeParameter() : Value()});
            stage.WaitFor(windowName);
            stage.WaitSeconds(1);
            auto buttons = FindTapTargets(*FrameMgr::Instance().GetFrame(GetParam())->Root());
            buttonCount = buttons.size();
            if (i >= buttonCount || !buttons[i]->IsActive()) continue;
            sounds.clear();
            auto name = buttons[i]->Name();
            stage.TapAt(stage.CentreOf(*buttons[i]));
            for (auto& sound : sounds) buttonSounds.insert(name + ": " + sound);
            stage.WaitSeconds(1);
            EXPECT_THAT(QuarinGame::FindTextOverflows(), testing::IsEmpty())
                << "all texts must fit after a tap on " << name;
        }
        return buttonSounds;
    };
    auto firstSounds = tapAll();
    FrameMgr::Instance().HideAllFrames();
    stage.WaitSeconds(40);  // Closed windows are destroyed after 30 s.
    EXPECT_EQ(tapAll(), firstSounds);
}

std::vector<std::string> WindowsOfTheGame() {
    std::vector<std::string> names;
    for (auto& [name, window] : UILogicMapper::AllWindows())
        if (name.starts_with("UI_")) names.push_back(name);  // Other tests register windows with other names.
    return names;
}
INSTANTIATE_TEST_SUITE_P(Window, EveryWindowTest, testing::ValuesIn(WindowsOfTheGame()),
                         [](auto& info) { return info.param.substr(0, info.param.rfind('.')); });

}  // namespace
