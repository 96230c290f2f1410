#pragma once
#include "platform/Component.h"

namespace Platform {

// A box that rays hit. It turns with its object.
class BoxCollider final : public Component {
public:
    Vec3 centre{0}, size{1};

    Box WorldBounds() const;
    void VisitFields(FieldVisitor& fields) override;
};

struct RayHit {
    Weak<SceneObject> object;
    Vec3 point{0};
    float distance = 0;
};
// The nearest enabled box of an active object; an object that is none when the ray hits nothing.
RayHit CastRay(const Ray& ray, LayerMask mask = {});

}  // namespace Platform
