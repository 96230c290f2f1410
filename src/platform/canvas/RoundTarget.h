#pragma once
#include "platform/Component.h"

namespace Platform {

// Beside a graphic that is touched: a tap in a corner of its rectangle goes past it.
class RoundTarget final : public Component {
public:
    bool Contains(const Vec2& screen, const class Camera& camera) const;
};

}  // namespace Platform
