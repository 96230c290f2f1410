#include <gtest/gtest.h>

#include "config/data/BigWorldData.h"
#include "config/data/SceneCameraParams.h"
#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/SceneObject.h"

using namespace Platform;
using namespace QuarinGame;

namespace {

// Destroys the unlock animation of a building as soon as it ends, as the city map does.
struct AnimationOwner : Object {
    Weak<BigWorldGroupData> animation;
    int timesEnded = 0;
    void OnEnd() {
        ++timesEnded;
        DestroyNow(animation);
    }
};

TEST(UnlockAnimation, ColoursTheBuildingFromTheRoofDownAndMayBeDestroyedByItsCallback) {
    Clock::UseManualTime(0);
    // The first frame has no duration, so the animations must start after it.
    FrameLoop::RunFrame();
    for (float seconds : {4.f, 0.f}) {  // An animation without a duration ends in its first frame.
        auto shader = Make<Shader>();
        shader->defaults["_Clamp"] = 5.f;  // The animation must replace this value.
        auto material = Make<Material>(shader);
        auto building = SceneObject::Create("Group001");
        auto owner = Make<AnimationOwner>();
        owner->animation = building->Add<BigWorldGroupData>();
        owner->animation->m_endPos = 1;  // "_Clamp" falls from this value, the roof, to 0, the ground.
        owner->animation->totalTime = seconds;
        owner->animation->PlayEffect({material}, Bind<&AnimationOwner::OnEnd>(owner.Get()));

        Clock::Advance(1);
        FrameLoop::RunFrame();
        EXPECT_EQ(material->Float("_Clamp"), seconds > 0 ? 0.75f : 0) << seconds;
        Clock::Advance(3);
        FrameLoop::RunFrame();  // the end of the longer animation
        FrameLoop::RunFrame();  // must not call OnEnd a second time
        EXPECT_EQ(material->Float("_Clamp"), 0) << seconds;
        EXPECT_EQ(owner->timesEnded, 1) << seconds;
        EXPECT_FALSE(owner->animation);
    }
}

TEST(SceneCamera, LooksAtTheCentreAndHasLimits) {
    auto centre = SceneObject::Create("centre");
    centre->GetTransform()->SetPosition({2, 0, 0});
    auto edge = SceneObject::Create("left");
    edge->GetTransform()->SetPosition({-9, 0, 0});
    edge->Add<BoxCollider>()->size = {0.2f, 10, 1};
    auto camera = SceneObject::Create("camera");
    camera->GetTransform()->SetPosition({0, 0, -10});
    auto params = Make<SceneCameraParams>();
    params->ZNear = -5;  // The player can zoom in from ZFar(), where the camera starts, to this z.
    params->SceneCenterTransform = centre;
    params->SceneLeftEdgeObject = edge;
    camera->Add(params);

    EXPECT_TRUE(Near(params->CameraNearsetPosition, Vec3(1, 0, -5)));  // half-way to the centre
    EXPECT_EQ(params->ZFar(), -10);
    EXPECT_TRUE(Near(params->CameraOriginDirection, glm::normalize(Vec3(2, 0, 10))));
    EXPECT_NEAR(params->SceneLeftBounds().max.x, -8.9f, 1e-4);  // centre at -9, plus half the size
    // The player can turn the camera until it sees the bounds of an edge object. There is none on the right.
    auto view = camera->Add<Camera>();
    EXPECT_FALSE(view->Sees(params->SceneRightBounds())) << "without an edge object there must be no limit";

    // A camera that looks sideways can't zoom in: moving ahead doesn't change its z.
    auto sideways = SceneObject::Create("sideways");
    sideways->GetTransform()->SetEuler({0, 90, 0});
    EXPECT_TRUE(Near(sideways->Add<SceneCameraParams>()->CameraNearsetPosition, Vec3(0)));
}

}  // namespace
