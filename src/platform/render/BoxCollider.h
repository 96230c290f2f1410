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
    void WorkOutPlace();

    // Where it stood when a ray last asked. Cheap to check, since rays ask all boxes.
    SceneObject* m_object = nullptr;
    Transform* m_transform = nullptr;
    uint32_t m_moves = 0;  // of the transform
    Vec3 m_knownCentre{0}, m_knownSize{0}, m_worldCentre{0};
    float m_radius = -1;  // of the ball around it; below 0: it is shrunk to nothing
    Matrix m_toLocal{1};
};

struct RayHit {
    Weak<SceneObject> object;
    Vec3 point{0};
    float distance = 0;
};
// The nearest enabled box of an active object; an object that is none when the ray hits nothing.
RayHit CastRay(const Ray& ray, LayerMask mask = {});

}  // namespace Platform
