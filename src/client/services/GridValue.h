#pragma once
#include "platform/Component.h"

namespace QuarinGame {

// On a row of cards from which the player takes one: how they stand, and how they come and go.
class GridValue final : public Platform::Component {
public:
    float m_spacing = 10, m_paddingLeft = 10, m_paddingRight = 10;
    // Seconds: from one card's coming to the next one's, and for which the chosen card and the others leave.
    float m_delayTime = 0.1f, m_chooseQuitTime = 0.5f, m_normalQuitTime = 0.3f;

    void VisitFields(Platform::FieldVisitor& fields) override;
};

}  // namespace QuarinGame
