#pragma once
#include "platform/Component.h"

namespace EngineCore {

// Shows developers the frame time in the upper left corner, above all windows. Add it to an object of its own
// on the canvas.
class FPSDisplay final : public Platform::Component {
protected:
    void Start() override;
    void Update() override;

private:
    float m_deltaTime = 0;  // smoothed frame time in seconds
};

}  // namespace EngineCore
