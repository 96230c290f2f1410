#pragma once
#include "platform/Component.h"
#include "platform/Curve.h"

namespace QuarinGame {

// On the lottery's window: how its light runs.
class SlotValue final : public Platform::Component {
public:
    Platform::Curve m_speedCure;  // over the share of the spin that has passed: seconds for a whole turn
    float m_totalTime = 3;        // seconds, before it looks for its prize

    void VisitFields(Platform::FieldVisitor& fields) override;
};

}  // namespace QuarinGame
