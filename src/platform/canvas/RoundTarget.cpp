#include "platform/canvas/RoundTarget.h"

#include "platform/canvas/ScreenPoints.h"
#include "platform/render/Camera.h"

namespace Platform {

REGISTER_COMPONENT(RoundTarget)

bool RoundTarget::Contains(const Vec2& screen, const Camera& camera) const {
    auto at = ScreenToLocalOnPlane(*GetRect(), screen, &camera);
    auto rect = GetRect()->Rect();
    return at && glm::length((*at - rect.Centre()) / Vec2(rect.width, rect.height)) <= 0.5f;
}

}  // namespace Platform
