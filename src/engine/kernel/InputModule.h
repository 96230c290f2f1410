#pragma once
#include "engine/kernel/AbstractModule.h"
#include "platform/pointer/Gestures.h"

namespace EngineCore {

// Hands the gestures over the scene to the input hub while it is switched on: during a search and on the city
// map. Each time it is switched on, things are picked through the main camera of that moment.
class InputModule final : public SingletonModule<InputModule> {
public:
    void Start() override;

protected:
    void setEnable(bool value) override;

private:
    Platform::Weak<Platform::GestureRecogniser> m_recognizerComponent;
};

}  // namespace EngineCore
