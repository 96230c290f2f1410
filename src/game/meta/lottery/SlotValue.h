#pragma once
#include "platform/Component.h"
#include "platform/Curve.h"

namespace QuarinGame {

// Settings of the lottery's light, stored in the window's prefab.
class SlotValue final : public Platform::Component {
public:
    Platform::Curve m_speedCure;  // seconds for one full turn, over the elapsed part of m_totalTime (0 to 1)
    float m_totalTime = 3;        // in seconds; then the light stops at the prize

    void VisitFields(Platform::FieldVisitor& fields) override;
};

}  // namespace QuarinGame
