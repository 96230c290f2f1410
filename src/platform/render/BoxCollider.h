#pragma once
#include "platform/Component.h"

namespace Platform {

// A box that rays hit. It turns with its object.
class BoxCollider final : public Component {
public:
    Vec3 centre{0}, size{0};  // without a size it takes both from the renderer beside it

    Box WorldBounds() const;
    void VisitFields(FieldVisitor& fields) override;

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    friend struct RayHit CastRay(const Ray& ray, LayerMask mask);

    mutable Matrix m_toLocal{1};
    mutable bool m_isNothing = false;  // shrunk to nothing on one axis at least
    mutable uint64_t m_moves = 0;      // of its object, when that was worked out, and 1
};

struct RayHit {
    Weak<SceneObject> object;
    Vec3 point{0};
    float distance = 0;
};
// The nearest enabled box of an active object; an object that is none when the ray hits nothing.
RayHit CastRay(const Ray& ray, LayerMask mask = {});

}  // namespace Platform
