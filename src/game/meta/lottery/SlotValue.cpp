#include "game/meta/lottery/SlotValue.h"

namespace QuarinGame {

REGISTER_COMPONENT(SlotValue)

void SlotValue::VisitFields(Platform::FieldVisitor& fields) {
    fields("m_speedCure", m_speedCure);
    fields("m_totalTime", m_totalTime);
}

}  // namespace QuarinGame
