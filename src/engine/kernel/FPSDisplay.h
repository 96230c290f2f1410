#pragma once
#include "platform/Component.h"

namespace EngineCore {

// Tells a developer how long frames take, over all windows and in their upper left corner. Stands on an
// object of its own on the canvas.
class FPSDisplay final : public Platform::Component {
protected:
    void Start() override;
    void Update() override;

private:
    float m_deltaTime = 0;  // seconds of a frame, smoothed
};

}  // namespace EngineCore
