#include "game/scenes/GameCamera.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "events/InputEvent.h"
#include "platform/pointer/PointerEvent.h"

namespace QuarinGame {

using namespace Platform;
namespace InputEvent = EngineCore::EngineCoreEvents::InputEvent;

void GameCamera::OnEnable() {
    if (!sceneCameraParams) sceneCameraParams = Owner()->Get<SceneCameraParams>();
    if (!sceneCameraParams) return;  // nobody said how far it may go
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

// A finger that means one way alone still trembles a little.
static bool IsSlanting(const Vec2& swipe) {
    Vec2 way = glm::abs(swipe);
    return std::min(way.x, way.y) > std::max(way.x, way.y) * 0.25f;
}

// Each notice carries the whole swipe so far, and replaces the turn before it. The view turns along the
// longer way of a swipe, and where the picture ends there, along the other one.
void GameCamera::OnHandSwipeHandler(const Gesture& gesture) {
    if (m_inZooming) return;
    rotateTweener.Kill();
    m_zoomTweener.Kill();  // it came with that turn: from afar the picture ends sooner
    constexpr float X_AXIS_ROTATE_THRESHOLD = 70, Y_AXIS_ROTATE_THRESHOLD = 40;  // pixels
    constexpr float degreesPerPixel = 0.08f;
    float x = std::clamp(gesture.swipeVector.x, -X_AXIS_ROTATE_THRESHOLD, X_AXIS_ROTATE_THRESHOLD);
    float y = std::clamp(gesture.swipeVector.y, -Y_AXIS_ROTATE_THRESHOLD, Y_AXIS_ROTATE_THRESHOLD);
    Vec3 turns[]{{0, -x, 0}, {y, 0, 0}};
    if (std::abs(x) <= std::abs(y)) std::swap(turns[0], turns[1]);
    if (!IsSlanting(gesture.swipeVector)) turns[1] = {};
    for (auto& turn : turns) {
        if (turn == Vec3(0)) continue;
        targetDummy = EdgeTowards(turn.y, turn.x);
        if (SeesTheEdge()) continue;
        auto eye = GetTransform();
        rotateTweener = ValueTween::Turn(eye.Get(), eye->Euler() + turn * degreesPerPixel, 0.2f);
        return void(
            rotateTweener.OnStep(Bind(this, [this, start = eye->Rotation()] { StopAtTheEdge(start); })));
    }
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
// A swift finger has turned it further than that within one frame.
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

Vec2 GameCamera::Uncovered(const Vec2& screen) {
    Vec2 edge = Camera::screenSize * 0.2f;
    return glm::clamp(screen, edge, Camera::screenSize - edge);
}
std::vector<Vec2> GameCamera::MarkOn(const Vec3& place) {
    Vec2 middle(Camera::Main()->WorldToScreen(place));
    std::vector<Vec2> points{middle};
    float radius = Camera::screenSize.y * 0.07f;
    for (float angle = 0; angle < glm::two_pi<float>(); angle += glm::quarter_pi<float>())
        points.push_back(middle + radius * Vec2(std::cos(angle), std::sin(angle)));
    return points;
}
int64_t GameCamera::Covered(const Vec3& place) {
    auto mark = MarkOn(place);
    Rectangle screen{0, 0, Camera::screenSize.x, Camera::screenSize.y};
    auto isCovered = [&](const Vec2& at) { return !screen.Contains(at) || !EventSystem::HitsAt(at).empty(); };
    auto points = std::count_if(mark.begin(), mark.end(), isCovered);
    return isCovered(mark[0]) ? points + std::ssize(mark) : points;  // its middle is worth all the rest
}
// In small steps, since the picture may end on the way.
void GameCamera::TurnTowards(const Vec3& place) {
    auto camera = Owner()->Get<Camera>();
    auto eye = GetTransform();
    auto degreesAside = [&](const Vec3& way) {
        Vec3 seen = glm::inverse(eye->Rotation()) * way;
        return glm::degrees(glm::atan(Vec2(seen), Vec2(seen.z)));
    };
    Vec2 wanted = Uncovered(Vec2(camera->WorldToScreen(place)));
    Vec2 turn = degreesAside(place - eye->Position()) - degreesAside(camera->ScreenToRay(wanted).direction);
    Vec3 view = eye->Euler();
    for (Vec3 way : {Vec3(0, turn.x, 0), Vec3(-turn.y, 0, 0)}) {
        auto edge = EdgeTowards(way.y, way.x);
        constexpr int steps = 50;
        for (int i = 0; i < steps && !camera->Sees(edge); ++i) eye->SetEuler(view += way / float{steps});
    }
}
// What lies behind a tool at the side shows above or below it.
void GameCamera::NodUntilSeen(const Vec3& place) {
    auto camera = Owner()->Get<Camera>();
    auto eye = GetTransform();
    Vec3 straight = eye->Euler(), best = straight;
    auto least = Covered(place);
    for (float degrees = 0.5f; degrees < 8; degrees += 0.5f)
        for (float up : {degrees, -degrees}) {
            if (least == 0) break;
            eye->SetEuler(straight - Vec3(up, 0, 0));
            auto covered = Covered(place);
            if (covered >= least || camera->Sees(EdgeTowards(0, -up))) continue;
            least = covered;
            best = eye->Euler();
        }
    eye->SetEuler(best);
}
ValueTween GameCamera::LookAt(const Vec3& place) {
    constexpr float seconds = 0.4f;
    auto eye = GetTransform();
    struct View {
        Vec3 position;
        Quaternion rotation;
    };
    const View now{eye->Position(), eye->Rotation()},
        first{sceneCameraParams->CameraOriginPoint, sceneCameraParams->CameraOriginRotation};
    View best = now;
    auto least = std::numeric_limits<int64_t>::max();
    // In a corner the picture ends sooner than from the middle, and from close by sooner than from afar.
    for (auto& begin : {now, View{now.position, first.rotation}, first}) {
        if (least == 0) break;
        eye->SetPositionAndRotation(begin.position, begin.rotation);
        TurnTowards(place);
        NodUntilSeen(place);
        auto covered = Covered(place);
        if (covered >= least) continue;
        least = covered;
        best = {begin.position, eye->Rotation()};
    }
    eye->SetPositionAndRotation(now.position, now.rotation);
    m_zoomTweener.Kill();
    m_zoomTweener = ValueTween::Move(eye.Get(), best.position, seconds);
    rotateTweener.Kill();
    return rotateTweener = ValueTween::Turn(eye.Get(), ToEuler(best.rotation), seconds);
}

ValueTween GameCamera::StepBack() {
    constexpr float seconds = 0.3f;
    auto* eye = GetTransform().Get();
    m_zoomTweener.Kill();
    m_zoomTweener = ValueTween::Move(eye, sceneCameraParams->CameraOriginPoint, seconds);
    rotateTweener.Kill();
    return rotateTweener = ValueTween::Turn(eye, sceneCameraParams->CameraOriginRotation, seconds);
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
    // It looks ahead again by the time that it is back.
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
