#pragma once
#include "config/data/SceneCameraParams.h"
#include "platform/ValueTween.h"
#include "platform/pointer/Gestures.h"

namespace QuarinGame {

// Turns and zooms the main camera of a search scene by swipes and pinches, within the scene's edges.
class GameCamera final : public Platform::Component {
public:
    // Whether the main camera shows a point in the middle of the screen, away from the controls of the HUD.
    static bool IsInClearView(const Platform::Vec3& point);
    // Moves back to the initial position and turns until the point is in clear view or an edge of the scene
    // becomes visible. The returned tween ends when the camera has arrived.
    Platform::ValueTween LookAt(const Platform::Vec3& point);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    using Gesture = Platform::Gesture;
    using Vec3 = Platform::Vec3;

    void OnHandSwipeHandler(const Gesture& gesture);
    // Named after the events: "pin" means "pinch". Pinching in, with fingers that approach, zooms out.
    void OnPinIn(const Gesture& gesture) { Pinch(-gesture.deltaPinch); }
    void OnPinOut(const Gesture& gesture) { Pinch(gesture.deltaPinch); }
    void OnTouchUp(const Gesture&);
    void Pinch(float pixels);  // Positive pixels zoom in.
    // Zooming moves the camera. Distances are in world units.
    void CameraZoomIn(float distance);
    void CameraZoomOut(float distance);
    void DoZoomCamera(const Vec3& target);
    void StopAtEdge(const Platform::Quaternion& start);  // start: the rotation before the current turn
    bool IsEdgeVisible() const;
    // The edge to which a turn leads. Positive angles turn to the right and down. Only their signs matter.
    Platform::Box EdgeInDirection(float yaw, float pitch) const;

    Platform::Weak<SceneCameraParams> sceneCameraParams;
    Platform::ValueTween rotateTweener, m_zoomTweener;
    std::optional<Platform::Box> targetDummy;  // The current turn stops when this edge becomes visible.
    bool m_inZooming = false;                  // Swipes are ignored until the fingers are lifted.
    float m_pinchedPixels = 0;                 // since the last zoom step
};

}  // namespace QuarinGame
