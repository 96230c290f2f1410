#include <gtest/gtest.h>

#include "events/InputEvent.h"
#include "game/scenes/CameraManager.h"
#include "game/scenes/GameCamera.h"
#include "support/Stage.h"

using namespace QuarinGame;
using namespace Platform;
namespace InputEvent = EngineCore::EngineCoreEvents::InputEvent;

namespace {

// A camera in front of a picture of 20 x 15 units.
struct GameCameraTest : testing::Test {
    Stage stage;
    Ref<SceneObject> eye = SceneObject::Create("eye");
    const Vec3 start{0, 0, -10};

    GameCameraTest() {
        eye->SetActive(false);
        eye->SetTag("MainCamera");
        eye->GetTransform()->SetPosition(start);
        eye->Add<Camera>()->viewAngle = 40;
        auto limits = eye->Add<SceneCameraParams>();
        limits->ZNear = -5;
        limits->SceneCenterTransform = SceneObject::Create("centre");
        limits->SceneLeftEdgeObject = Edge({-9, 0, 0}, {0.2f, 15, 0.2f});
        limits->SceneRightEdgeObject = Edge({9, 0, 0}, {0.2f, 15, 0.2f});
        limits->SceneUpEdgeObject = Edge({0, 5, 0}, {20, 0.2f, 0.2f});
        limits->SceneBottonEdgeObject = Edge({0, -5, 0}, {20, 0.2f, 0.2f});
        eye->SetActive(true);
        CameraManager::EnableGameCameraController(true);
    }
    static Weak<SceneObject> Edge(const Vec3& at, const Vec3& size) {
        auto edge = SceneObject::Create("edge");
        edge->GetTransform()->SetPosition(at);
        edge->Add<BoxCollider>()->size = size;
        return edge;
    }
    void Swipe(float x, float y) {
        InputEvent::OnSwipe(Gesture{.swipeVector = {x, y}});
        stage.Run(0.3f);
    }
    void Pinch(InputEvent::GestureAction& way, int times) {
        while (times--) {
            way(Gesture{.deltaPinch = 4});
            stage.Run(0.15f);
        }
    }
    // In degrees, to the right and down.
    Vec2 Turned() const {
        Vec3 angles = eye->GetTransform()->Euler();
        return {std::remainder(angles.y, 360.0f), std::remainder(angles.x, 360.0f)};
    }
    float Depth() const { return eye->GetTransform()->Position().z; }
};

TEST_F(GameCameraTest, TurnsBySwipesUntilAnEdgeIsVisible) {
    struct {
        float x, y;
        Vec2 turned;
    } cases[] = {{100, 10, {-5.6f, 0}}, {10, 100, {0, 3.2f}}, {30, -30, {0, -2.4f}}};
    for (auto& c : cases) {
        eye->GetTransform()->SetEuler(Vec3(0));
        Swipe(c.x, c.y);
        EXPECT_NEAR(Turned().x, c.turned.x, 0.01f) << c.x;
        EXPECT_NEAR(Turned().y, c.turned.y, 0.01f) << c.x;
    }
    eye->GetTransform()->SetEuler(Vec3(0));
    for (int i = 0; i < 10; ++i) Swipe(50, 0);
    EXPECT_NEAR(Turned().x, -8.5f, 1);
    CameraManager::EnableGameCameraController(false);
    Swipe(-50, 0);
    EXPECT_NEAR(Turned().x, -8.5f, 1);
}

TEST_F(GameCameraTest, StopsAtTheSamePlaceAfterFastAndSlowSwipes) {
    auto end = [this](float swipe) {
        eye->GetTransform()->SetEuler(Vec3(0));
        for (float way = 0; way < 200; way += std::abs(swipe)) Swipe(swipe, 0);
        return Turned().x;
    };
    for (float side : {1.0f, -1.0f}) EXPECT_NEAR(end(side * 70), end(side * 2), 0.02f);
}

TEST_F(GameCameraTest, TurnsOnlyAlongTheLongerAxisOfASwipe) {
    for (int i = 0; i < 10; ++i) Swipe(-500, 60);
    float atTheEdge = Turned().x;
    Swipe(-69, 35);
    EXPECT_EQ(Turned().x, atTheEdge);
    EXPECT_EQ(Turned().y, 0);
}

TEST_F(GameCameraTest, LookAtTurnsUntilThePointIsInClearViewOrAnEdgeIsVisible) {
    auto camera = eye->Get<GameCamera>();
    struct {
        Vec3 point;
        bool isVisible;
    } cases[]{{{5, 3, 0}, true}, {{-5, -3, 0}, true}, {{30, 0, 0}, false}};
    for (auto& c : cases) {
        eye->GetTransform()->SetPosition({0, 0, -6});
        camera->LookAt(c.point);
        stage.Run(0.5f);
        EXPECT_EQ(GameCamera::IsInClearView(c.point), c.isVisible) << c.point.x;
        EXPECT_NEAR(Depth(), start.z, 0.001f);
        EXPECT_LT(std::abs(Turned().x), 9.5f);
    }
}

TEST_F(GameCameraTest, ZoomsWithinItsLimitsAndTurnsBackWhenZoomedOut) {
    Swipe(50, 0);
    Pinch(InputEvent::OnPinOut, 100);  // Each pinch alone is shorter than a zoom step.
    EXPECT_NEAR(Depth(), -5, 0.001f);
    Swipe(50, 0);
    EXPECT_NEAR(Turned().x, -4, 0.01f) << "swipes are ignored until the fingers are lifted";
    InputEvent::OnTouchup(Gesture());
    Pinch(InputEvent::OnPinIn, 100);
    EXPECT_TRUE(glm::distance(eye->GetTransform()->Position(), start) < 0.001f);
    EXPECT_NEAR(Turned().x, 0, 0.01f);
}

TEST_F(GameCameraTest, ShowsNothingBeyondThePictureAfterASwipeWhileZoomingOut) {
    Pinch(InputEvent::OnPinOut, 100);
    InputEvent::OnTouchup(Gesture());
    for (int i = 0; i < 10; ++i) Swipe(-70, 0);
    InputEvent::OnPinIn(Gesture{.deltaPinch = 200});
    InputEvent::OnTouchup(Gesture());
    stage.Frame();
    Swipe(-3, 0);
    Ray right = Camera::Main()->ScreenToRay(Camera::screenSize * Vec2(1, 0.5f));
    EXPECT_LT(right.At(-right.origin.z / right.direction.z).x, 10);
}

// The camera is disabled while the player looks through a door.
TEST_F(GameCameraTest, KeepsItsViewWhileDisabled) {
    Pinch(InputEvent::OnPinOut, 100);
    InputEvent::OnTouchup(Gesture());
    Swipe(50, 0);
    eye->SetActive(false);
    eye->SetActive(true);
    EXPECT_NEAR(Turned().x, -4, 0.01f);
    Pinch(InputEvent::OnPinIn, 100);
    EXPECT_TRUE(glm::distance(eye->GetTransform()->Position(), start) < 0.001f);
}

}  // namespace
