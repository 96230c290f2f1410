// Somebody who taps whatever can be tapped, all over the client.
#include <gtest/gtest.h>

#include "platform/Scene.h"
#include "platform/system/Device.h"
#include "platform/system/Random.h"
#include "support/ClientStage.h"
#include "ui/toolkit/EventTriggerListener.h"

using namespace Platform;

namespace {

std::vector<Vec2> WhatCanBeTapped() {
    std::vector<Vec2> points;
    for (auto& part : Scenes::FindAll<Component>()) {
        if (!part || !part->IsActive() || !part->GetRect()) continue;
        if (!dynamic_cast<PointerClickHandler*>(part.Get()) &&
            !dynamic_cast<KXGUI::EventTriggerListener*>(part.Get()))
            continue;
        Vec2 at = QuarinGame::AutoPlayer::CentreOf(*part->Owner());
        auto hits = EventSystem::HitsAt(at);
        if (!hits.empty() && hits[0].object->IsBelow(part->Owner().Get())) points.push_back(at);
    }
    return points;
}

class WildPlayerTest : public testing::TestWithParam<int> {};

TEST_P(WildPlayerTest, FindsNeitherAFaultNorADeadEnd) {
    ClientStage stage;
    openWebAddress = [](const std::string&) {};
    stage.WaitFor("UI_login_1");
    Random::Seed(GetParam());
    for (int i = 0; i < 300; ++i) {
        std::vector<Vec2> points;
        ASSERT_TRUE(stage.Until([&] { return !(points = WhatCanBeTapped()).empty(); }, 20))
            << "nothing answers after " << i << " taps";
        // Mostly a button, sometimes whatever lies there: the street has things to tap too.
        Vec2 at = Random::Integer(0, 4) == 0 ? Vec2(Random::Float(0, 1136), Random::Float(0, 640))
                                             : points[Random::Integer(0, static_cast<int>(points.size()))];
        stage.Press(at);
        if (Random::Integer(0, 10) == 0) stage.Move(at + Random::Direction() * 200.0f, 0.2f);
        stage.Release();
        stage.Run(Random::Float(0, 1));
    }
}
INSTANTIATE_TEST_SUITE_P(Seed, WildPlayerTest, testing::Range(1, 3));

}  // namespace
