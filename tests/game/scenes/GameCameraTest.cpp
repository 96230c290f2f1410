#include <gtest/gtest.h>

#include "events/InputEvent.h"
#include "game/scenes/CameraManager.h"
#include "game/scenes/GameCamera.h"
#include "support/Stage.h"

using namespace QuarinGame;
using namespace Platform;
namespace InputEvent = EngineCore::EngineCoreEvents::InputEvent;

namespace {

// A camera in front of an imagined wall of 20 x 15 units at z = 0, in place of a search scene. It must stop
// turning when an edge of the scene comes into view. The edges are invisible boxes, a little inside the wall.
struct GameCameraTest : testing::Test {
    Stage stage;
    Ref<SceneObject> cameraObject = SceneObject::Create("camera");
    const Vec3 start{0, 0, -10};
    static constexpr float nearestZ = -5;  // of the camera when it has zoomed in completely

    GameCameraTest() {
        cameraObject->SetActive(false);
        cameraObject->SetTag("MainCamera");
        cameraObject->GetTransform()->SetPosition(start);
        cameraObject->Add<Camera>()->viewAngle = 40;
        auto limits = cameraObject->Add<SceneCameraParams>();
        limits->ZNear = nearestZ;
        limits->SceneCenterTransform = SceneObject::Create("centre");
        limits->SceneLeftEdgeObject = Edge({-9, 0, 0}, {0.2f, 15, 0.2f});
        limits->SceneRightEdgeObject = Edge({9, 0, 0}, {0.2f, 15, 0.2f});
        limits->SceneUpEdgeObject = Edge({0, 5, 0}, {20, 0.2f, 0.2f});
        limits->SceneBottonEdgeObject = Edge({0, -5, 0}, {20, 0.2f, 0.2f});
        cameraObject->SetActive(true);
        CameraManager::EnableGameCameraController(true);
    }
    static Weak<SceneObject> Edge(const Vec3& position, const Vec3& size) {
        auto edge = SceneObject::Create("edge");
        edge->GetTransform()->SetPosition(position);
        edge->Add<BoxCollider>()->size = size;
        return edge;
    }
    // The length of the swipe is in pixels. Swiping to the right turns the camera to the left.
    void Swipe(float x, float y) {
        InputEvent::OnSwipe(Gesture{.swipeVector = {x, y}});
        stage.WaitSeconds(0.3f);
    }
    // Zooms in as far as possible with the event OnPinOut, or out with OnPinIn. The camera only moves after
    // several of these short pinches.
    void PinchToLimit(InputEvent::GestureAction& event) {
        for (int i = 0; i < 100; ++i) {
            event(Gesture{.deltaPinch = 4});
            stage.WaitSeconds(0.15f);
        }
    }
    void LiftFingers() { InputEvent::OnTouchup(Gesture()); }  // Swipes are ignored between a pinch and this.
    // How far the camera is turned to the right (x) and down (y).
    Vec2 TurnedDegrees() const {
        Vec3 angles = cameraObject->GetTransform()->Euler();
        return {std::remainder(angles.y, 360.0f), std::remainder(angles.x, 360.0f)};
    }
    float Depth() const { return cameraObject->GetTransform()->Position().z; }
};

TEST_F(GameCameraTest, TurnsBySwipesUntilAnEdgeIsVisible) {
    // The camera turns only along the longer axis of a swipe; if both are equal, only up or down.
    struct {
        float x, y;
        Vec2 expectedDegrees;  // 0.08 for each pixel, up to 70 pixels to the side and 40 up or down
    } cases[] = {{100, 10, {-5.6f, 0}}, {10, 100, {0, 3.2f}}, {30, -30, {0, -2.4f}}};
    for (auto& c : cases) {
        cameraObject->GetTransform()->SetEuler(Vec3(0));
        Swipe(c.x, c.y);
        EXPECT_NEAR(TurnedDegrees().x, c.expectedDegrees.x, 0.01f) << c.x;
        EXPECT_NEAR(TurnedDegrees().y, c.expectedDegrees.y, 0.01f) << c.x;
    }
    cameraObject->GetTransform()->SetEuler(Vec3(0));
    for (int i = 0; i < 10; ++i) Swipe(50, 0);
    constexpr float degreesAtEdge = -8.5f;
    EXPECT_NEAR(TurnedDegrees().x, degreesAtEdge, 1) << "the camera must stop at the edge";
    CameraManager::EnableGameCameraController(false);
    Swipe(-50, 0);
    EXPECT_NEAR(TurnedDegrees().x, degreesAtEdge, 1) << "swipes must be ignored while disabled";
}

TEST_F(GameCameraTest, StopsAtTheSameAngleAfterFastAndSlowSwipes) {
    auto turnWithSwipesOf = [this](float pixels) {
        cameraObject->GetTransform()->SetEuler(Vec3(0));
        for (float sum = 0; sum < 200; sum += std::abs(pixels)) Swipe(pixels, 0);
        return TurnedDegrees().x;
    };
    for (float side : {1.0f, -1.0f})
        EXPECT_NEAR(turnWithSwipesOf(side * 70), turnWithSwipesOf(side * 2), 0.02f);
}

TEST_F(GameCameraTest, TurnsOnlyAlongTheLongerAxisOfASwipe) {
    for (int i = 0; i < 10; ++i) Swipe(-500, 60);
    float degreesAtEdge = TurnedDegrees().x;
    Swipe(-69, 35);
    EXPECT_EQ(TurnedDegrees().x, degreesAtEdge);
    EXPECT_EQ(TurnedDegrees().y, 0) << "must not turn down instead, although the edge blocks the longer axis";
}

TEST_F(GameCameraTest, LookAtTurnsUntilThePointIsInClearViewOrAnEdgeIsVisible) {
    // A point is in clear view if it is near the middle of the screen, away from the controls of the HUD.
    auto camera = cameraObject->Get<GameCamera>();
    struct {
        Vec3 point;
        bool isWithinEdges;
    } cases[]{{{5, 3, 0}, true}, {{-5, -3, 0}, true}, {{30, 0, 0}, false}};
    for (auto& c : cases) {
        cameraObject->GetTransform()->SetPosition({0, 0, -6});  // zoomed in
        camera->LookAt(c.point);
        stage.WaitSeconds(0.5f);
        EXPECT_EQ(GameCamera::IsInClearView(c.point), c.isWithinEdges) << c.point.x;
        EXPECT_NEAR(Depth(), start.z, 0.001f) << "must also zoom out";
        EXPECT_LT(std::abs(TurnedDegrees().x), 9.5f) << "must stop at the edge";
    }
}

TEST_F(GameCameraTest, ZoomsWithinItsLimitsAndTurnsBackWhenZoomedOut) {
    Swipe(50, 0);
    PinchToLimit(InputEvent::OnPinOut);
    EXPECT_NEAR(Depth(), nearestZ, 0.001f);
    Swipe(50, 0);
    EXPECT_NEAR(TurnedDegrees().x, -4, 0.01f) << "swipes must be ignored until the fingers are lifted";
    LiftFingers();
    PinchToLimit(InputEvent::OnPinIn);
    EXPECT_TRUE(glm::distance(cameraObject->GetTransform()->Position(), start) < 0.001f);
    EXPECT_NEAR(TurnedDegrees().x, 0, 0.01f);
}

TEST_F(GameCameraTest, ShowsNothingBeyondTheWallAfterASwipeWhileZoomingOut) {
    PinchToLimit(InputEvent::OnPinOut);
    LiftFingers();
    for (int i = 0; i < 10; ++i) Swipe(-70, 0);
    InputEvent::OnPinIn(Gesture{.deltaPinch = 200});
    LiftFingers();
    stage.Frame();
    Swipe(-3, 0);
    Ray rightBorder = Camera::Main()->ScreenToRay(Camera::screenSize * Vec2(1, 0.5f));
    Vec3 pointOnWall = rightBorder.At(-rightBorder.origin.z / rightBorder.direction.z);
    EXPECT_LT(pointOnWall.x, 10) << "the wall ends at x = 10, and nothing beyond may be visible";
}

// The camera is disabled while the player looks through a door.
TEST_F(GameCameraTest, KeepsItsViewWhileDisabled) {
    PinchToLimit(InputEvent::OnPinOut);
    LiftFingers();
    Swipe(50, 0);
    cameraObject->SetActive(false);
    cameraObject->SetActive(true);
    EXPECT_NEAR(TurnedDegrees().x, -4, 0.01f);
    PinchToLimit(InputEvent::OnPinIn);
    EXPECT_TRUE(glm::distance(cameraObject->GetTransform()->Position(), start) < 0.001f);
}

}  // namespace
