#pragma once
#include "platform/Component.h"
#include "platform/Curve.h"

namespace QuarinGame {

// Settings of the lottery wheel, stored in the window's prefab. During a spin a light runs around the prizes.
class SlotValue final : public Platform::Component {
public:
    // Seconds that the light needs for a full turn (not its speed), over the time from 0 to 1 = m_totalTime.
    Platform::Curve m_speedCure;
    float m_totalTime = 3;  // in seconds; after this time the light stops as soon as it reaches the prize

    void VisitFields(Platform::FieldVisitor& fields) override;
};

}  // namespace QuarinGame
