#include "game/city/BigWorldCameraManager.h"

#include <algorithm>
#include <cmath>

#include "engine/kernel/GameObjectUtil.h"
#include "engine/kernel/TimeModule.h"
#include "events/InputEvent.h"
#include "events/game/BigWorldEvents.h"
#include "platform/Clock.h"
#include "platform/canvas/Canvas.h"
#include "platform/pointer/Gestures.h"
#include "platform/render/BoxCollider.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore::EngineCoreEvents;
using EngineCore::GameObjectUtil::GetOrAddComponent;

// Components of the city map's main camera. The camera is moved by the player's gestures and by flights:
// animations of a few seconds that take it to a building.
REGISTER_COMPONENT(BigWorldCameraParam)  // limits the movement by gestures
REGISTER_COMPONENT(BigWorldCameraTrans)  // carries out flights
REGISTER_COMPONENT(BigWorldCamera)       // handles gestures

bool BigWorldCameraParam::IsOutBounds(const Vec3& position) const {
    // In spite of its name, boxCollider is a list of planes, whose forward directions point into the city.
    return std::any_of(boxCollider.begin(), boxCollider.end(), [&](auto& plane) {
        auto transform = plane->GetTransform();
        return glm::dot(position - transform->Position(), transform->Forward()) <= 0;
    });
}

void BigWorldCameraTrans::SetTarget(const Weak<Transform>& target, const SafeAction<>& onComplete) {
    m_move.Kill();
    m_turn.Kill();
    constexpr float turnSeconds = 5, moveSeconds = 3;  // The flight ends with the move.
    m_turn = ValueTween::Turn(GetTransform().Get(), target->Rotation(), turnSeconds);
    // A flight without a callback keeps the callback of the flight that it interrupts: otherwise the main
    // screen, which opens in the first flight's callback, would never open.
    if (onComplete) m_onArrival = onComplete;
    m_move =
        ValueTween::Move(GetTransform().Get(), target->Position(), moveSeconds).OnComplete(Bind(this, [this] {
            std::exchange(m_onArrival, {})();
        }));
}

// Prepares the main camera for flights. False if there is no main camera.
bool BigWorldCameraManager::AddCamera() {
    if (!m_bigWorldCameraTrans)
        if (auto camera = Camera::Main())
            m_bigWorldCameraTrans = GetOrAddComponent<BigWorldCameraTrans>(camera->Owner());
    return bool(m_bigWorldCameraTrans);
}
void BigWorldCameraManager::SetBigWorldCameraEnable(bool enableGestures) {
    if (!AddCamera()) return;
    GetOrAddComponent<BigWorldCamera>(m_bigWorldCameraTrans->Owner())->SetEnabled(enableGestures);
}
// Flies to the target if the camera hasn't flown since the client started, and otherwise jumps there.
void BigWorldCameraManager::SetTarget(const Weak<Transform>& target, const SafeAction<>& onComplete) {
    bool isFirstFlight = std::exchange(m_needTweener, false);
    if (isFirstFlight) return Fly(target, onComplete);
    m_bigWorldCameraTrans->GetTransform()->SetPositionAndRotation(target->Position(), target->Rotation());
    onComplete();
}
// Always flies.
void BigWorldCameraManager::SetTargetCamera(const Weak<Transform>& target) {
    m_needTweener = false;
    Fly(target, {});
}
void BigWorldCameraManager::Fly(const Weak<Transform>& target, const SafeAction<>& onComplete) {
    constexpr float secondsBeforeStart = 1;
    auto flight = m_bigWorldCameraTrans;
    EngineCore::TimeModule::Instance().SetTimeout(
        Bind(flight.Get(), [=] { flight->SetTarget(target, onComplete); }), secondsBeforeStart);
}

void BigWorldCamera::OnEnable() {
    InputEvent::OnSwipe += Bind<&BigWorldCamera::OnSwipte>(this);
    InputEvent::OnPinIn += Bind<&BigWorldCamera::OnPinIn>(this);
    InputEvent::OnPinOut += Bind<&BigWorldCamera::OnPinOut>(this);
    InputEvent::OnOneFingerTouchup += Bind<&BigWorldCamera::ClickBuild>(this);
    InputEvent::OnTouchup += Bind<&BigWorldCamera::OnTouchup>(this);
    currentPos = GetTransform()->Position();
}
void BigWorldCamera::OnDisable() {
    InputEvent::OnSwipe -= Bind<&BigWorldCamera::OnSwipte>(this);
    InputEvent::OnPinIn -= Bind<&BigWorldCamera::OnPinIn>(this);
    InputEvent::OnPinOut -= Bind<&BigWorldCamera::OnPinOut>(this);
    InputEvent::OnOneFingerTouchup -= Bind<&BigWorldCamera::ClickBuild>(this);
    InputEvent::OnTouchup -= Bind<&BigWorldCamera::OnTouchup>(this);
    m_inZooming = false;
}

bool BigWorldCamera::IsFlying() const {
    auto flight = Get<BigWorldCameraTrans>();
    return flight && flight->IsFlying();
}

// Lets the camera glide to currentPos, which gestures change.
void BigWorldCamera::LateUpdate() {
    constexpr float glideSpeed = 10;  // share of the remaining distance per second
    auto transform = GetTransform();
    bool isFlying = IsFlying();
    // During a flight and in the frame after it, currentPos follows the camera, so that the next gesture
    // starts from where the flight has ended.
    if (std::exchange(m_wasFlyingLastFrame, isFlying) || isFlying)
        currentPos = transform->Position();
    else if (!Near(transform->Position(), currentPos))
        transform->SetPosition(
            glm::mix(transform->Position(), currentPos, std::min(glideSpeed * Clock::Delta(), 1.0f)));
    if (Near(transform->Position(), m_lastPosition) && Near(transform->Rotation(), m_lastRotation)) return;
    m_lastPosition = transform->Position();
    m_lastRotation = transform->Rotation();
    GameEvents::BigWorld_Event::OnReflashScreen();  // keeps the icons above their buildings
}

// Changes the position to which the camera glides, unless it would then be out of bounds.
void BigWorldCamera::MoveBy(const Vec3& step) {
    auto bounds = Get<BigWorldCameraParam>();
    if (!bounds || !bounds->IsOutBounds(currentPos + step)) currentPos += step;
}

// Moves along one axis per event. The factors convert canvas units to world units, so that the ground roughly
// follows the finger at any window size.
void BigWorldCamera::OnSwipte(const Gesture& gesture) {
    if (m_inZooming || IsFlying()) return;
    Vec2 delta = gesture.deltaPosition / Canvas::ScaleFactor();
    MoveBy(std::abs(delta.x) > std::abs(delta.y) ? Vec3(-0.005f * delta.x, 0, 0)
                                                 : Vec3(0, 0, -0.008f * delta.y));
}
void BigWorldCamera::Zoom(const Gesture& gesture, float direction) {  // 1: moves closer, -1: away
    if (IsFlying()) return;
    m_inZooming = true;                     // until all fingers are lifted
    constexpr float unitsPerPixel = 0.02f;  // world units per pixel by which the fingers' distance changes
    MoveBy(GetTransform()->Forward() * (unitsPerPixel * direction * gesture.deltaPinch));
}

void BigWorldCamera::ClickBuild(const Gesture& gesture) {
    auto hit = CastRay(Get<Camera>()->ScreenToRay(gesture.position));
    // A building's collider is on a child of the building's node.
    auto building = hit.object ? hit.object->Parent() : Weak<SceneObject>();
    if (building) GameEvents::BigWorld_Event::OnClick(building->Name());
}

}  // namespace QuarinGame
