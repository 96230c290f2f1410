#pragma once
#include "platform/Component.h"

namespace Platform {

// Limits the touch area of the graphic on the same object to the ellipse inside its rectangle.
class RoundTarget final : public Component {
public:
    bool Contains(const Vec2& screen, const class Camera& camera) const;
};

}  // namespace Platform
