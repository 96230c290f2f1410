// The city and its main screen, when something goes wrong on the way.
#include <gtest/gtest.h>

#include "config/tables/CityTables.h"
#include "events/game/BigWorldEvents.h"
#include "events/game/NetWorkEvents.h"
#include "msg.pb.h"
#include "platform/Scene.h"
#include "platform/render/Camera.h"
#include "support/ClientStage.h"

using namespace QuarinGame;
using namespace Platform;
using GameEvents::NetWorkEvents::SendMsg;

namespace {

struct MainScreen : testing::Test {
    ClientStage stage;
};

TEST_F(MainScreen, ComesThoughTheBuildingsWereLostOnTheirWay) {
    int asked = 0;
    auto send = SendMsg;
    SendMsg = Bind(nullptr, [&](const GameEvents::NetWorkEvents::Request& request) {
        if (dynamic_cast<const CSBuildingListReq*>(request.get()) && ++asked == 1) return;
        send(request);
    });
    stage.EnterCity();
    EXPECT_EQ(asked, 2);
    SendMsg = send;
}

TEST_F(MainScreen, TheCameraStaysWhereItWasSent) {
    stage.EnterCity();
    auto house = Scenes::FindWithTag("sceneRoot")->Find(ConfBuilding::Get(5)->lockResource + "/center");
    auto distance = [&] {
        return glm::distance(Camera::Main()->GetTransform()->Position(), house->GetTransform()->Position());
    };
    ASSERT_GT(distance(), 1);
    GameEvents::BigWorld_Event::OnCameraMove(5);
    stage.Run(4);
    EXPECT_LT(distance(), 0.01f);
    stage.Run(4);
    EXPECT_LT(distance(), 0.01f) << "it glided back";
}

}  // namespace
