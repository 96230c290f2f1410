#pragma once
#include "platform/canvas/Canvas.h"
#include "platform/render/Camera.h"

namespace EngineCore {

// Converts points of the scene to points on the canvas. By default the scene is seen by the main camera, and
// the canvas by KXGUITools::UICamera.
namespace CameraUtility {

using Platform::Camera, Platform::Vec2, Platform::Vec3;

bool IsBoundsInCameraView(const Platform::Box& bounds, const Camera* camera = nullptr);

// Returns the point on the plane of a rectangle that appears at the same place of the screen as the given
// point, in world coordinates. Returns zero if there is no such point or no main camera. If canvasCamera is
// null, worldCamera is used for both.
Vec3 WorldPointInCanvasRectTransform(const Vec3& worldPoint, const Camera* worldCamera,
                                     const Platform::RectTransform& rect, const Camera* canvasCamera);
Vec3 WorldPointInCanvasRectTransform(const Vec3& worldPoint, const Platform::SceneObject& uiObject);
Vec3 ScreenPointInCanvasRectTransform(const Vec2& screenPoint, const Platform::SceneObject& uiObject);

// Returns canvas coordinates, relative to the canvas's pivot.
Vec2 WorldPointToCanvasLocalPosition(const Vec3& worldPoint, const Platform::Canvas& destCanvas,
                                     const Camera* canvasCamera = nullptr,
                                     const Camera* worldCamera = nullptr);

}  // namespace CameraUtility
}  // namespace EngineCore
