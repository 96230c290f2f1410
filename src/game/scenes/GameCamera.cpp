#include "game/scenes/GameCamera.h"

#include <algorithm>
#include <cmath>

#include "events/InputEvent.h"

namespace QuarinGame {

using namespace Platform;
namespace InputEvent = EngineCore::EngineCoreEvents::InputEvent;

void GameCamera::OnEnable() {
    if (!sceneCameraParams) sceneCameraParams = Owner()->Get<SceneCameraParams>();
    if (!sceneCameraParams) return;  // the camera of a scene that isn't searched
    InputEvent::OnSwipe += Bind<&GameCamera::OnHandSwipeHandler>(this);
    InputEvent::OnPinIn += Bind<&GameCamera::OnPinIn>(this);
    InputEvent::OnPinOut += Bind<&GameCamera::OnPinOut>(this);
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

// Each event carries the whole swipe so far and replaces the turn that the previous event started.
void GameCamera::OnHandSwipeHandler(const Gesture& gesture) {
    if (m_inZooming) return;
    rotateTweener.Kill();
    m_zoomTweener.Kill();  // the edge is checked for the current position
    constexpr float X_AXIS_ROTATE_THRESHOLD = 70, Y_AXIS_ROTATE_THRESHOLD = 40;  // pixels
    constexpr float degreesPerPixel = 0.08f;
    float x = std::clamp(gesture.swipeVector.x, -X_AXIS_ROTATE_THRESHOLD, X_AXIS_ROTATE_THRESHOLD);
    float y = std::clamp(gesture.swipeVector.y, -Y_AXIS_ROTATE_THRESHOLD, Y_AXIS_ROTATE_THRESHOLD);
    Vec3 turn = std::abs(x) > std::abs(y) ? Vec3(0, -x, 0) : Vec3(y, 0, 0);
    if (turn != Vec3(0)) targetDummy = EdgeTowards(turn.y, turn.x);
    if (SeesTheEdge()) return;
    auto eye = GetTransform();
    rotateTweener = ValueTween::Turn(eye.Get(), eye->Euler() + turn * degreesPerPixel, 0.2f);
    rotateTweener.OnStep(Bind(this, [this, start = eye->Rotation()] { StopAtTheEdge(start); }));
}
Box GameCamera::EdgeTowards(float yaw, float pitch) const {
    auto& edges = *sceneCameraParams;
    if (yaw != 0) return yaw > 0 ? edges.SceneRightBounds() : edges.SceneLeftBounds();
    return pitch > 0 ? edges.SceneDownBounds() : edges.SceneUpBounds();
}
bool GameCamera::SeesTheEdge() const {
    auto camera = Camera::Main();
    return targetDummy && camera && camera->Sees(*targetDummy);
}
// Within one frame a fast swipe can turn the camera past the edge: goes back to where the edge comes into
// view.
void GameCamera::StopAtTheEdge(const Quaternion& start) {
    if (!SeesTheEdge()) return;
    rotateTweener.Kill();
    auto eye = GetTransform();
    Quaternion before = start, beyond = eye->Rotation();
    for (int i = 0; i < 10; ++i) {
        Quaternion middle = glm::slerp(before, beyond, 0.5f);
        eye->SetRotation(middle);
        (SeesTheEdge() ? beyond : before) = middle;
    }
    eye->SetRotation(beyond);
    targetDummy.reset();
}

// From the centre of the screen, in shares of its size: 0.5 is at its border.
static Vec2 OffCentre(const Vec3& screenPoint) { return Vec2(screenPoint) / Camera::screenSize - 0.5f; }
constexpr float clearOfControls = 0.3f;

bool GameCamera::IsInClearView(const Vec3& point) {
    Vec3 at = Camera::Main()->WorldToScreen(point);
    return at.z > 0 && glm::all(glm::lessThanEqual(glm::abs(OffCentre(at)), Vec2(clearOfControls)));
}

ValueTween GameCamera::LookAt(const Vec3& point) {
    auto eye = GetTransform();
    auto camera = Owner()->Get<Camera>();
    Vec3 position = eye->Position(), origin = sceneCameraParams->CameraOriginPoint;
    Quaternion rotation = eye->Rotation();
    eye->SetPositionAndRotation(origin, sceneCameraParams->CameraOriginRotation);
    for (int axis : {0, 1})
        while (true) {
            constexpr float step = 0.25f;  // degrees
            float off = OffCentre(camera->WorldToScreen(point))[axis];
            Vec3 turn = std::copysign(step, off) * (axis == 0 ? Vec3(0, 1, 0) : Vec3(-1, 0, 0));
            if (std::abs(off) <= clearOfControls || camera->Sees(EdgeTowards(turn.y, turn.x))) break;
            eye->SetEuler(eye->Euler() + turn);
        }
    Quaternion view = eye->Rotation();
    eye->SetPositionAndRotation(position, rotation);

    constexpr float seconds = 0.4f;
    m_zoomTweener.Kill();
    m_zoomTweener = ValueTween::Move(eye.Get(), origin, seconds);
    rotateTweener.Kill();
    return rotateTweener = ValueTween::Turn(eye.Get(), view, seconds);
}

void GameCamera::Pinch(float pixels) {
    m_inZooming = true;
    InputEvent::OnTouchup += Bind<&GameCamera::OnTouchUp>(this);
    if (pixels * m_pinched < 0) m_pinched = 0;
    m_pinched += pixels;
    constexpr float wayPerPixel = 0.03f, shortestWay = 0.32f;
    float way = m_pinched * wayPerPixel;
    if (std::abs(way) < shortestWay) return;
    m_pinched = 0;
    way > 0 ? CameraZoomIn(way) : CameraZoomOut(-way);
}
void GameCamera::OnTouchUp(const Gesture&) {
    InputEvent::OnTouchup -= Bind<&GameCamera::OnTouchUp>(this);
    m_inZooming = false;
    m_pinched = 0;
}

void GameCamera::CameraZoomIn(float way) {
    Vec3 from = GetTransform()->Position(), ahead = GetTransform()->Forward();
    float left = sceneCameraParams->ZNear - from.z;
    if (left > 0 && ahead.z > 0) DoZoomCamera(from + ahead * std::min(way, left / ahead.z));
}

void GameCamera::CameraZoomOut(float way) {
    Vec3 from = GetTransform()->Position(), origin = sceneCameraParams->CameraOriginPoint;
    float left = from.z - origin.z;
    if (left <= 0) return;
    Vec3 target = from + glm::normalize(origin - from) * way;
    if (target.z < origin.z) target = origin;
    DoZoomCamera(target);
    // Turns back in proportion, so that position and rotation reach their initial values together.
    rotateTweener.Kill();
    rotateTweener =
        ValueTween::Turn(GetTransform().Get(),
                         glm::slerp(GetTransform()->Rotation(), sceneCameraParams->CameraOriginRotation,
                                    (from.z - target.z) / left),
                         0.2f);
}

void GameCamera::DoZoomCamera(const Vec3& target) {
    m_zoomTweener.Kill();
    m_zoomTweener = ValueTween::Move(GetTransform().Get(), target, 0.1f);
}

}  // namespace QuarinGame
