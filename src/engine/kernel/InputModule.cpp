#include "engine/kernel/InputModule.h"

#include "engine/kernel/GameObjectUtil.h"
#include "events/BridgeEvent.h"
#include "events/InputEvent.h"

namespace EngineCore {

using namespace Platform;
using namespace EngineCoreEvents;

void InputModule::Start() {
    AbstractModule::Start();
    auto root = BridgeEvent::GetGameRootObject();
    auto dispatcher = GameObjectUtil::FindOrAddGameobject(root, "InputDispatcher");
    m_recognizerComponent = GameObjectUtil::GetOrAddComponent<GestureRecogniser>(dispatcher);

    auto forward = [this](GestureRecogniser::GestureCallback& from, InputEvent::GestureAction& to) {
        from += Bind(this, [&to](const Gesture& gesture) { to(gesture); });
    };
    forward(m_recognizerComponent->onTouchDown, InputEvent::OnTouchDown);
    forward(m_recognizerComponent->onSimpleTap, InputEvent::OnOneFingerTouchup);
    forward(m_recognizerComponent->onPinchOut, InputEvent::OnPinOut);
    forward(m_recognizerComponent->onPinchIn, InputEvent::OnPinIn);
    forward(m_recognizerComponent->onSwipe, InputEvent::OnSwipe);
    forward(m_recognizerComponent->onSwipeEnd, InputEvent::OnSwipeEnd);
    forward(m_recognizerComponent->onSwipeStart, InputEvent::OnSwipeBegin);
    forward(m_recognizerComponent->onTouchUp, InputEvent::OnTouchup);
    SetEnable(false);  // until the city map or a search for hidden objects enables the module
}

void InputModule::setEnable(bool value) {
    AbstractModule::setEnable(value);
    if (!m_recognizerComponent) return;
    if (value) {
        // Objects are picked through the main camera, and each scene has its own.
        m_recognizerComponent->cameras.clear();
        if (auto camera = Camera::Main()) m_recognizerComponent->cameras.push_back(camera);
    }
    GestureRecogniser::enabledGlobally = value;
    m_recognizerComponent->Owner()->SetActive(value);
    m_recognizerComponent->SetEnabled(value);
}

}  // namespace EngineCore
