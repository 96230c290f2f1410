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

std::vector<Weak<SceneObject>> WhatAnswersTaps(const SceneObject& root) {
    std::vector<Weak<SceneObject>> found;
    for (auto& part : root.GetAllBelow<Component>())
        if (dynamic_cast<PointerClickHandler*>(part.Get()) ||
            dynamic_cast<KXGUI::EventTriggerListener*>(part.Get()))
            if (found.empty() || found.back() != part->Owner()) found.push_back(part->Owner());
    return found;
}

TEST_P(EveryWindowTest, ReactsToAllButtonsAlsoWhenOpenedAgain) {
    ClientStage stage;
    stage.WaitFor("UI_login_1");
    stage.Run(1);
    FrameMgr::Instance().HideAllFrames();
    LoadShaders(stage);
    ASSERT_TRUE(ResourceModule::Instance().Knows(GetParam())) << "has no prefab";
    // Ignore requests to open other windows, which have their own tests.
    auto open = std::exchange(UIEvent::ShowUIEventWithParam, {});
    UIEvent::ShowUIEvent = {};
    auto sample = UILogicMapper::AllWindows().at(GetParam()).sample;
    auto window = GetParam().substr(0, GetParam().rfind('.'));
    std::vector<std::string> heard;  // sounds since the last tap
    AudioEvents::PlayEffectAudio = Bind(nullptr, [&](const std::string& name, Weak<SceneObject>) {
        heard.push_back(name);
        return Weak<AudioSource>();
    });

    auto tapAll = [&] {
        Random::Seed(1);  // The pieces of a jigsaw lie in the same order.
        std::set<std::string> answers;
        for (size_t i = 0, count = 1; i < count; ++i) {
            open({.UIName = GetParam(), .Param = sample ? sample() : Value()});
            stage.WaitFor(window);
            stage.Run(1);
            auto buttons = WhatAnswersTaps(*FrameMgr::Instance().GetFrame(GetParam())->Root());
            count = buttons.size();
            if (i >= count || !buttons[i]->IsActive()) continue;
            heard.clear();
            auto name = buttons[i]->Name();
            stage.TapAt(stage.CentreOf(*buttons[i]));
            for (auto& sound : heard) answers.insert(name + ": " + sound);
            stage.Run(1);
            EXPECT_THAT(QuarinGame::FindTextOverflows(), testing::IsEmpty()) << "after a tap on " << name;
        }
        return answers;
    };
    auto answers = tapAll();
    FrameMgr::Instance().HideAllFrames();
    stage.Run(40);
    EXPECT_EQ(tapAll(), answers);
}

std::vector<std::string> AllWindows() {
    std::vector<std::string> names;
    for (auto& [name, window] : UILogicMapper::AllWindows())
        if (!name.starts_with("own_")) names.push_back(name);  // windows of tests
    return names;
}
INSTANTIATE_TEST_SUITE_P(Window, EveryWindowTest, testing::ValuesIn(AllWindows()),
                         [](auto& info) { return info.param.substr(0, info.param.rfind('.')); });

}  // namespace
