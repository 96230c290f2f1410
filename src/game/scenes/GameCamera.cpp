#include "game/scenes/GameCamera.h"

#include <algorithm>
#include <cmath>

#include "events/InputEvent.h"

namespace QuarinGame {

using namespace Platform;
namespace InputEvent = EngineCore::EngineCoreEvents::InputEvent;

void GameCamera::OnEnable() {
    if (!sceneCameraParams) sceneCameraParams = Owner()->Get<SceneCameraParams>();
    if (!sceneCameraParams) return;  // not a search scene: gestures don't move this camera
    InputEvent::OnSwipe += Bind<&GameCamera::OnHandSwipeHandler>(this);
    InputEvent::OnPinIn += Bind<&GameCamera::OnPinIn>(this);    // calls Pinch() to zoom out
    InputEvent::OnPinOut += Bind<&GameCamera::OnPinOut>(this);  // calls Pinch() to zoom in
}
void GameCamera::OnDisable() {
    rotateTweener.Kill();
    m_zoomTweener.Kill();
    m_inZooming = false;
    InputEvent::OnSwipe -= Bind<&GameCamera::OnHandSwipeHandler>(this);
    InputEvent::OnPinIn -= Bind<&GameCamera::OnPinIn>(this);
    InputEvent::OnPinOut -= Bind<&GameCamera::OnPinOut>(this);
    InputEvent::OnTouchup -= Bind<&GameCamera::OnTouchUp>(this);
}

// Called repeatedly during a swipe, with the whole distance so far. Each call replaces the last one's turn.
void GameCamera::OnHandSwipeHandler(const Gesture& gesture) {
    if (m_inZooming) return;
    // The camera may still be zooming out. This also turns it back, so that nothing beyond the edges of the
    // scene comes into view. The swipe replaces that turn, so the zoom must stop, too.
    rotateTweener.Kill();
    m_zoomTweener.Kill();
    // Longer swipes count as this many pixels.
    constexpr float X_AXIS_ROTATE_THRESHOLD = 70, Y_AXIS_ROTATE_THRESHOLD = 40;
    constexpr float degreesPerPixel = 0.08f;
    float x = std::clamp(gesture.swipeVector.x, -X_AXIS_ROTATE_THRESHOLD, X_AXIS_ROTATE_THRESHOLD);
    float y = std::clamp(gesture.swipeVector.y, -Y_AXIS_ROTATE_THRESHOLD, Y_AXIS_ROTATE_THRESHOLD);
    // The scene follows the finger, so the camera turns the other way.
    Vec3 turn = (std::abs(x) > std::abs(y) ? Vec3(0, -x, 0) : Vec3(y, 0, 0)) * degreesPerPixel;
    // The edges are invisible boxes. The camera stops turning when the one in this direction comes into view.
    if (turn != Vec3(0)) targetDummy = EdgeInDirection(turn.y, turn.x);
    if (IsEdgeVisible()) return;
    auto transform = GetTransform();
    constexpr float seconds = 0.2f;
    rotateTweener = ValueTween::Turn(transform.Get(), transform->Euler() + turn, seconds);
    rotateTweener.OnStep(Bind(this, [this, start = transform->Rotation()] { StopAtEdge(start); }));
}
Box GameCamera::EdgeInDirection(float yaw, float pitch) const {
    auto& edges = *sceneCameraParams;
    if (yaw != 0) return yaw > 0 ? edges.SceneRightBounds() : edges.SceneLeftBounds();
    return pitch > 0 ? edges.SceneDownBounds() : edges.SceneUpBounds();
}
bool GameCamera::IsEdgeVisible() const {
    auto camera = Camera::Main();
    return targetDummy && camera && camera->Sees(*targetDummy);
}
// A fast swipe can turn the camera past the edge within one frame. Turns it back to where the edge just
// becomes visible, which a binary search finds.
void GameCamera::StopAtEdge(const Quaternion& start) {
    if (!IsEdgeVisible()) return;
    rotateTweener.Kill();
    auto transform = GetTransform();
    Quaternion before = start, beyond = transform->Rotation();
    for (int i = 0; i < 10; ++i) {
        Quaternion middle = glm::slerp(before, beyond, 0.5f);
        transform->SetRotation(middle);
        if (IsEdgeVisible())
            beyond = middle;
        else
            before = middle;
    }
    transform->SetRotation(beyond);
    targetDummy.reset();  // The next turn sets its own edge.
}

// The offset of a screen point from the centre, relative to the size of the screen: 0.5 is at its border.
static Vec2 OffsetFromCentre(const Vec3& screenPoint) {
    return Vec2(screenPoint) / Camera::screenSize - 0.5f;
}
constexpr float clearViewLimit = 0.3f;  // Controls of the HUD are farther from the centre.

bool GameCamera::IsInClearView(const Vec3& point) {
    Vec3 screenPoint = Camera::Main()->WorldToScreen(point);
    bool isInFront = screenPoint.z > 0;
    return isInFront &&
           glm::all(glm::lessThanEqual(glm::abs(OffsetFromCentre(screenPoint)), Vec2(clearViewLimit)));
}

// Moves back to the initial position, and turns only until the HUD's controls can't cover the point.
ValueTween GameCamera::LookAt(const Vec3& point) {
    auto transform = GetTransform();
    auto camera = Owner()->Get<Camera>();
    Vec3 position = transform->Position(), origin = sceneCameraParams->CameraOriginPoint;
    Quaternion rotation = transform->Rotation();
    // Find the rotation for this by turning the camera in small steps. Nothing is drawn meanwhile.
    transform->SetPositionAndRotation(origin, sceneCameraParams->CameraOriginRotation);
    for (int axis : {0, 1})  // first to the side, then up or down
        while (true) {
            constexpr float step = 0.25f;  // degrees
            float offset = OffsetFromCentre(camera->WorldToScreen(point))[axis];
            Vec3 turn = std::copysign(step, offset) * (axis == 0 ? Vec3(0, 1, 0) : Vec3(-1, 0, 0));
            if (std::abs(offset) <= clearViewLimit || camera->Sees(EdgeInDirection(turn.y, turn.x))) break;
            transform->SetEuler(transform->Euler() + turn);
        }
    Quaternion target = transform->Rotation();
    transform->SetPositionAndRotation(position, rotation);

    constexpr float seconds = 0.4f;
    m_zoomTweener.Kill();
    m_zoomTweener = ValueTween::Move(transform.Get(), origin, seconds);
    rotateTweener.Kill();
    return rotateTweener = ValueTween::Turn(transform.Get(), target, seconds);
}

void GameCamera::Pinch(float pixels) {  // positive: zooms in
    m_inZooming = true;
    InputEvent::OnTouchup += Bind<&GameCamera::OnTouchUp>(this);
    bool hasReversed = pixels * m_pinchedPixels < 0;
    if (hasReversed) m_pinchedPixels = 0;
    m_pinchedPixels += pixels;
    constexpr float unitsPerPixel = 0.03f, smallestStep = 0.32f;  // in world units
    float distance = m_pinchedPixels * unitsPerPixel;
    if (std::abs(distance) < smallestStep) return;
    m_pinchedPixels = 0;
    if (distance > 0)
        CameraZoomIn(distance);
    else
        CameraZoomOut(-distance);
}
void GameCamera::OnTouchUp(const Gesture&) {
    InputEvent::OnTouchup -= Bind<&GameCamera::OnTouchUp>(this);
    m_inZooming = false;
    m_pinchedPixels = 0;
}

// The camera looks roughly along the z axis. It can zoom in to z = ZNear, and out to its initial position.
void GameCamera::CameraZoomIn(float distance) {
    Vec3 from = GetTransform()->Position(), forward = GetTransform()->Forward();
    float remainingZ = sceneCameraParams->ZNear - from.z;
    if (remainingZ > 0 && forward.z > 0)
        DoZoomCamera(from + forward * std::min(distance, remainingZ / forward.z));
}

void GameCamera::CameraZoomOut(float distance) {
    Vec3 from = GetTransform()->Position(), origin = sceneCameraParams->CameraOriginPoint;
    float remainingZ = from.z - origin.z;
    if (remainingZ <= 0) return;
    Vec3 target = from + glm::normalize(origin - from) * distance;
    if (target.z < origin.z) target = origin;
    DoZoomCamera(target);
    // Turns back in proportion, so that position and rotation reach their initial values together.
    Quaternion rotation = glm::slerp(GetTransform()->Rotation(), sceneCameraParams->CameraOriginRotation,
                                     (from.z - target.z) / remainingZ);
    constexpr float seconds = 0.2f;
    rotateTweener.Kill();
    rotateTweener = ValueTween::Turn(GetTransform().Get(), rotation, seconds);
}

void GameCamera::DoZoomCamera(const Vec3& target) {
    constexpr float seconds = 0.1f;
    m_zoomTweener.Kill();
    m_zoomTweener = ValueTween::Move(GetTransform().Get(), target, seconds);
}

}  // namespace QuarinGame
