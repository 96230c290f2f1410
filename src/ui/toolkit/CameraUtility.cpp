#include "ui/toolkit/CameraUtility.h"

#include "platform/canvas/ScreenPoints.h"
#include "ui/toolkit/LazyLoad.h"

namespace EngineCore::CameraUtility {

using namespace Platform;
using KXGUI::KXGUITools::UICamera;  // shows the canvas; Camera::Main() shows the scene

// Returns the world position of the point that the camera shows at a screen position and that lies on the
// plane of the rectangle. Returns zero if there is none.
static Vec3 ProjectOntoRect(const Vec2& screen, const RectTransform& rect, const Camera* camera) {
    return ScreenToWorldOnPlane(rect, screen, camera).value_or(Vec3(0));
}

bool IsBoundsInCameraView(const Box& bounds, const Camera* camera) {
    auto main = Camera::Main();
    if (!camera) camera = main.Get();
    return camera && camera->Sees(bounds);
}

// Returns the world position on the rectangle's plane that appears at the same place of the screen as
// worldPoint.
Vec3 WorldPointInCanvasRectTransform(const Vec3& worldPoint, const Camera* worldCamera,
                                     const RectTransform& rect, const Camera* canvasCamera) {
    if (!worldCamera) return Vec3(0);
    return ProjectOntoRect(WorldToScreen(worldPoint, worldCamera), rect,
                           canvasCamera ? canvasCamera : worldCamera);
}
Vec3 WorldPointInCanvasRectTransform(const Vec3& worldPoint, const SceneObject& uiObject) {
    return WorldPointInCanvasRectTransform(worldPoint, Camera::Main().Get(), *uiObject.GetRect(),
                                           UICamera.Get());
}
Vec3 ScreenPointInCanvasRectTransform(const Vec2& screenPoint, const SceneObject& uiObject) {
    return ProjectOntoRect(screenPoint, *uiObject.GetRect(), UICamera.Get());
}

Vec2 WorldPointToCanvasLocalPosition(const Vec3& worldPoint, const Canvas& destCanvas,
                                     const Camera* canvasCamera, const Camera* worldCamera) {
    auto main = Camera::Main();
    if (!worldCamera) worldCamera = main.Get();
    if (!canvasCamera) canvasCamera = UICamera.Get();
    if (!worldCamera) return Vec2(0);
    return ScreenToLocalOnPlane(*destCanvas.GetRect(), WorldToScreen(worldPoint, worldCamera), canvasCamera)
        .value_or(Vec2(0));
}

}  // namespace EngineCore::CameraUtility
