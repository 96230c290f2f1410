#pragma once
#include "platform/Component.h"

namespace Platform {

// Lets the Escape key tap the graphic on the same object, such as the close button of a dialog, if a finger
// could reach it. The front-most one is tapped. Those inside scrolling lists are ignored.
class EscapeKey final : public Component {
public:
    static void Press();
};

}  // namespace Platform
