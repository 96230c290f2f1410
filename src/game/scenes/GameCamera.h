#pragma once
#include <vector>

#include "config/data/SceneCameraParams.h"
#include "platform/ValueTween.h"
#include "platform/pointer/Gestures.h"

namespace QuarinGame {

// Looking around in a search scene: a swipe turns the camera, but never beyond the picture's edge; a pinch
// brings it nearer, and going back it turns back, too. Sits on the scene's main camera.
class GameCamera final : public Platform::Component {
public:
    // The nearest point of the screen that no control of the search covers.
    static Platform::Vec2 Uncovered(const Platform::Vec2& screen);
    // The middle and the rim of a mark on a place of the room, on the screen.
    static std::vector<Platform::Vec2> MarkOn(const Platform::Vec3& place);
    // Turns by itself until a place shows there, or as far as the picture goes. Whoever is too close for that
    // steps back.
    Platform::ValueTween LookAt(const Platform::Vec3& place);
    Platform::ValueTween StepBack();  // to where the search began

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    using Gesture = Platform::Gesture;
    using Vec3 = Platform::Vec3;

    void OnHandSwipeHandler(const Gesture& gesture);
    void OnPinIn(const Gesture& gesture) { Pinch(-gesture.deltaPinch); }
    void OnPinOut(const Gesture& gesture) { Pinch(gesture.deltaPinch); }
    void OnTouchUp(const Gesture&);
    void Pinch(float pixels);  // above 0: nearer
    void CameraZoomIn(float way);
    void CameraZoomOut(float way);
    void DoZoomCamera(const Vec3& target);
    void StopAtTheEdge(const Platform::Quaternion& start);
    bool SeesTheEdge() const;
    // At once, for LookAt to try what it would see: nobody does before it is back where it was.
    void TurnTowards(const Vec3& place);
    void NodUntilSeen(const Vec3& place);
    // Points of its mark that one doesn't see: a window's controls lie there, or the screen ends.
    static int64_t Covered(const Vec3& place);
    Platform::Box EdgeTowards(float yaw, float pitch) const;

    Platform::Weak<SceneCameraParams> sceneCameraParams;
    Platform::ValueTween rotateTweener, m_zoomTweener;
    std::optional<Platform::Box> targetDummy;  // the edge at which the present turn ends
    bool m_inZooming = false;                  // swipes wait until the fingers are lifted
    float m_pinched = 0;                       // pixels that were too few for a step
};

}  // namespace QuarinGame
