#pragma once
#include "engine/kernel/AbstractModule.h"
#include "platform/pointer/Gestures.h"

namespace EngineCore {

// Raises InputEvent for gestures in the scene while it is enabled: during searches and on the city map.
// Objects are picked through the camera that was the main one when the module was enabled.
class InputModule final : public SingletonModule<InputModule> {
public:
    void Start() override;

protected:
    void setEnable(bool value) override;

private:
    Platform::Weak<Platform::GestureRecogniser> m_recognizerComponent;
};

}  // namespace EngineCore
