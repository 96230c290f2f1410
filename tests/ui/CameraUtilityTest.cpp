#include "ui/toolkit/CameraUtility.h"

#include <gtest/gtest.h>

#include "ui/toolkit/LazyLoad.h"

using namespace Platform;
using namespace EngineCore;

namespace {

// The main camera looks at the origin from a distance of 10. The canvas, of 1136 x 640 pixels, is elsewhere
// in the world and has its own camera.
struct CameraUtilityTest : testing::Test {
    static Weak<Camera> CreateCamera(const char* name, const Vec3& at) {
        auto camera = SceneObject::Create(name)->Add<Camera>();
        camera->GetTransform()->SetPosition(at);
        return camera;
    }
    CameraUtilityTest() {
        mainCamera->Owner()->SetTag("MainCamera");
        mainCamera->viewAngle = 90;
        canvasCamera->orthographic = true;
        canvasCamera->halfHeight = 320;
        KXGUI::KXGUITools::UICamera = canvasCamera;
        canvas->GetRect()->SetSize({1136, 640});
        canvas->GetTransform()->SetPosition({5000, 0, 0});
        icon->GetRect()->SetSize({40, 40});
    }
    Weak<Camera> mainCamera = CreateCamera("mainCamera", {0, 0, -10});
    Weak<Camera> canvasCamera = CreateCamera("canvasCamera", {5000, 0, -100});
    Ref<SceneObject> root = SceneObject::CreateRect("UIRoot");
    Weak<Canvas> canvas = root->Add<Canvas>();
    Ref<SceneObject> icon = SceneObject::CreateRect("icon", root.Get());
};

TEST_F(CameraUtilityTest, PlacesIconsOverPointsOfTheScene) {
    // The house appears at (568, 480), halfway between the centre and the upper edge of the screen.
    Vec3 house{0, 5, 0}, sameOnCanvas{5000, 160, 0};
    EXPECT_TRUE(Near(CameraUtility::WorldPointInCanvasRectTransform(house, *icon), sameOnCanvas));
    EXPECT_TRUE(Near(CameraUtility::ScreenPointInCanvasRectTransform({568, 480}, *icon), sameOnCanvas));
    EXPECT_TRUE(
        Near(Vec3(CameraUtility::WorldPointToCanvasLocalPosition(house, *canvas), 0), Vec3(0, 160, 0)));

    auto cameraOfHouse = CreateCamera("other", {0, 5, -10});
    EXPECT_TRUE(Near(Vec3(CameraUtility::WorldPointToCanvasLocalPosition(house, *canvas, canvasCamera.Get(),
                                                                         cameraOfHouse.Get()),
                          0),
                     Vec3(0)));

    DestroyNow(mainCamera->Owner().Get());  // as while scenes change
    EXPECT_EQ(CameraUtility::WorldPointInCanvasRectTransform(house, *icon), Vec3(0));
    EXPECT_FALSE(CameraUtility::IsBoundsInCameraView({{-1, -1, -1}, {1, 1, 1}}));
}

TEST_F(CameraUtilityTest, SeesBoundsThatAreOnlyPartlyInView) {
    struct {
        Vec3 middle;
        bool isSeen;
    } const cases[]{{{0, 0, 0}, true},
                    {{0, 10.5f, 0}, true},
                    {{0, 13, 0}, false},
                    {{0, 0, -12}, false},
                    {{0, 0, 2000}, false}};
    for (auto& [middle, isSeen] : cases)
        EXPECT_EQ(CameraUtility::IsBoundsInCameraView({middle - Vec3(1), middle + Vec3(1)}), isSeen)
            << middle.x << ' ' << middle.y << ' ' << middle.z;
}

}  // namespace
