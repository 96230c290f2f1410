#pragma once
#include "platform/Component.h"

namespace QuarinGame {

// Layout and animation settings for a row of cards from which the player selects one.
class GridValue final : public Platform::Component {
public:
    float m_spacing = 10, m_paddingLeft = 10, m_paddingRight = 10;
    // In seconds: delay between the appearance of two cards, and how long the selected card and the others
    // take to disappear.
    float m_delayTime = 0.1f, m_chooseQuitTime = 0.5f, m_normalQuitTime = 0.3f;

    void VisitFields(Platform::FieldVisitor& fields) override;
};

}  // namespace QuarinGame
