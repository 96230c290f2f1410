#pragma once
#include "platform/canvas/Canvas.h"
#include "platform/render/Camera.h"

namespace EngineCore {

// Which place of the canvas lies over which place of the scene. Both stand in one world: the scene is seen by
// the main camera, the canvas by the windows' own. Those two are meant where no camera is given.
namespace CameraUtility {

using Platform::Camera, Platform::Vec2, Platform::Vec3;

bool IsBoundsInCameraView(const Platform::Box& bounds, const Camera* camera = nullptr);

// In the world, on the plane of a rectangle; zero when the camera doesn't look at that plane, and between two
// scenes. Without a camera of its own the canvas is seen by that of the scene.
Vec3 WorldPointInCanvasRectTransform(const Vec3& worldPoint, const Camera* worldCamera,
                                     const Platform::RectTransform& rect, const Camera* canvasCamera);
Vec3 WorldPointInCanvasRectTransform(const Vec3& worldPoint, const Platform::SceneObject& uiObject);
Vec3 ScreenPointInCanvasRectTransform(const Vec2& screenPoint, const Platform::SceneObject& uiObject);

// From the canvas's own pivot.
Vec2 WorldPointToCanvasLocalPosition(const Vec3& worldPoint, const Platform::Canvas& destCanvas,
                                     const Camera* canvasCamera = nullptr,
                                     const Camera* worldCamera = nullptr);

}  // namespace CameraUtility
}  // namespace EngineCore
