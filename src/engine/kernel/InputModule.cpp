#include "engine/kernel/InputModule.h"

#include "events/BridgeEvent.h"
#include "events/InputEvent.h"

namespace EngineCore {

using namespace Platform;
using namespace EngineCoreEvents;

void InputModule::Start() {
    AbstractModule::Start();
    auto root = BridgeEvent::GetGameRootObject();
    auto dispatcher = root->Find("InputDispatcher");
    if (!dispatcher) dispatcher = SceneObject::Create("InputDispatcher", root.Get());
    m_recogniser = dispatcher->GetOrAdd<GestureRecogniser>();

    auto pass = [this](GestureRecogniser::Notice& from, InputEvent::GestureAction& to) {
        from += Bind(this, [&to](const Gesture& gesture) { to(gesture); });
    };
    pass(m_recogniser->onTouchDown, InputEvent::OnTouchDown);
    pass(m_recogniser->onSimpleTap, InputEvent::OnOneFingerTouchup);
    pass(m_recogniser->onPinchOut, InputEvent::OnPinOut);
    pass(m_recogniser->onPinchIn, InputEvent::OnPinIn);
    pass(m_recogniser->onSwipe, InputEvent::OnSwipe);
    pass(m_recogniser->onSwipeEnd, InputEvent::OnSwipeEnd);
    pass(m_recogniser->onSwipeStart, InputEvent::OnSwipeBegin);
    pass(m_recogniser->onTouchUp, InputEvent::OnTouchup);
    SetEnable(false);
}

void InputModule::setEnable(bool value) {
    AbstractModule::setEnable(value);
    if (!m_recogniser) return;
    if (value) {
        m_recogniser->cameras.clear();
        if (auto camera = Camera::Main()) m_recogniser->cameras.push_back(camera);
    }
    GestureRecogniser::enabledGlobally = value;
    m_recogniser->Owner()->SetActive(value);
    m_recogniser->SetEnabled(value);
}

}  // namespace EngineCore
