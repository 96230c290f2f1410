#include "ui/toolkit/CameraUtility.h"

#include <gtest/gtest.h>

#include "ui/toolkit/LazyLoad.h"

using namespace Platform;
using namespace EngineCore;

namespace {

// The screen has 1136 x 640 pixels. The main camera looks at the origin of the world from a distance of 10,
// with a vertical view angle of 90 degrees. So the upper edge of its image shows the height y = 10, and the
// lower edge y = -10. The canvas is as large as the screen. It is elsewhere in the world, with its centre at
// x = 5000, and has its own camera.
struct CameraUtilityTest : testing::Test {
    static Weak<Camera> CreateCamera(const char* name, const Vec3& position) {
        auto camera = SceneObject::Create(name)->Add<Camera>();
        camera->GetTransform()->SetPosition(position);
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
    // The house appears at (568, 480) on the screen, halfway between the centre and the upper edge. The same
    // place on the canvas is 160 above the canvas's centre. Both variables are in world coordinates.
    Vec3 house{0, 5, 0}, pointOnCanvas{5000, 160, 0};
    EXPECT_TRUE(Near(CameraUtility::WorldPointInCanvasRectTransform(house, *icon), pointOnCanvas));
    EXPECT_TRUE(Near(CameraUtility::ScreenPointInCanvasRectTransform({568, 480}, *icon), pointOnCanvas));
    EXPECT_TRUE(Near(CameraUtility::WorldPointToCanvasLocalPosition(house, *canvas), Vec2(0, 160)));

    auto secondCamera =
        CreateCamera("secondCamera", {0, 5, -10});  // has the house in the centre of its image
    EXPECT_TRUE(Near(CameraUtility::WorldPointToCanvasLocalPosition(house, *canvas, canvasCamera.Get(),
                                                                    secondCamera.Get()),
                     Vec2(0)));
}

TEST_F(CameraUtilityTest, ReturnsZeroOrFalseWithoutMainCamera) {
    DestroyNow(mainCamera->Owner().Get());  // as while the scene changes
    Vec3 house{0, 5, 0};
    EXPECT_EQ(CameraUtility::WorldPointInCanvasRectTransform(house, *icon), Vec3(0));
    EXPECT_FALSE(CameraUtility::IsBoundsInCameraView({{-1, -1, -1}, {1, 1, 1}}));
}

TEST_F(CameraUtilityTest, SeesBoundsThatAreOnlyPartlyInView) {
    struct {
        const char* name;
        Vec3 middle;  // of a cube with a side length of 2
        bool isVisible;
    } const cases[]{{"in the centre", {0, 0, 0}, true},
                    {"across the upper edge", {0, 10.5f, 0}, true},
                    {"above the image", {0, 13, 0}, false},
                    {"behind the camera", {0, 0, -12}, false},
                    {"beyond the far plane", {0, 0, 2000}, false}};
    for (auto& [name, middle, isVisible] : cases)
        EXPECT_EQ(CameraUtility::IsBoundsInCameraView({middle - Vec3(1), middle + Vec3(1)}), isVisible)
            << name;
}

}  // namespace
