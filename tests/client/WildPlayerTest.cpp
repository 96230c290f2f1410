// Somebody who taps whatever can be tapped, all over the client.
#include <gtest/gtest.h>

#include <atomic>

#include "client/session/GlobalInfo.h"
#include "config/local/GameConst.h"
#include "platform/Log.h"
#include "platform/Scene.h"
#include "platform/system/Device.h"
#include "platform/system/Random.h"
#include "support/ClientStage.h"
#include "support/Interceptor.h"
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

struct WildPlayerTest : testing::TestWithParam<int> {
    ClientStage stage;
    void TapAbout(int times);
};

void WildPlayerTest::TapAbout(int times) {
    openWebAddress = [](const std::string&) {};
    stage.WaitFor("UI_login_1");
    Random::Seed(GetParam());
    for (int i = 0; i < times; ++i) {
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

TEST_P(WildPlayerTest, FindsNeitherAFaultNorADeadEnd) { TapAbout(300); }

// Every tenth answer gets lost, after the server has acted.
TEST_P(WildPlayerTest, FindsAWayOnAlsoOnABadLine) {
    std::atomic<int> requests = 0;
    Interceptor between(stage.server.Address());
    between.loses = [&](const std::string&) { return ++requests % 10 == 0; };
    QuarinGame::GameConst::SetServerIP(between.Address());
    QuarinGame::GlobalInfo::SERVER_ADDRESS =
        between.Address();  // in case the client has looked at it already
    Log::SetSink([](Log::Level level, const std::string& line) {
        bool isLost = false;
        for (auto* loss : {"returned nothing", "connect to server", "receiving data from the peer"})
            isLost |= line.find(loss) != line.npos;
        if (level == Log::Level::Error && !isLost) ADD_FAILURE() << line;
    });
    TapAbout(400);
    EXPECT_GT(requests, 100);
}
INSTANTIATE_TEST_SUITE_P(Seed, WildPlayerTest, testing::Range(1, 3));

}  // namespace
