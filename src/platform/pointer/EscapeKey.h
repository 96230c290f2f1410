#pragma once
#include "platform/Component.h"

namespace Platform {

// Beside a graphic that is touched, such as the cross of a dialog: the Escape key taps it, if a finger could.
// Of several the front-most counts. In a list it belongs to a row, and is left alone.
class EscapeKey final : public Component {
public:
    static void Press();
};

}  // namespace Platform
