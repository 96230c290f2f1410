#include "client/services/GridValue.h"

namespace QuarinGame {

REGISTER_COMPONENT(GridValue)

void GridValue::VisitFields(Platform::FieldVisitor& fields) {
    fields("m_spacing", m_spacing);
    fields("m_paddingLeft", m_paddingLeft);
    fields("m_paddingRight", m_paddingRight);
    fields("m_delayTime", m_delayTime);
    fields("m_chooseQuitTime", m_chooseQuitTime);
    fields("m_normalQuitTime", m_normalQuitTime);
}

}  // namespace QuarinGame
