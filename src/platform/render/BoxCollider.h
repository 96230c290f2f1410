#pragma once
#include "platform/Component.h"

namespace Platform {

// A box that rays can hit. It moves and turns with its object.
class BoxCollider final : public Component {
public:
    // In the object's local space. If the size is 0 when the object awakes, both are taken from the renderer
    // on the same object.
    Vec3 centre{0}, size{0};

    Box WorldBounds() const;
    void VisitFields(FieldVisitor& fields) override;

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    friend struct RayHit CastRay(const Ray& ray, LayerMask mask);
    void UpdateCache();

    // Cached, since each ray tests all boxes. CastRay() updates the cache if the object has moved or the box
    // has changed.
    SceneObject* m_object = nullptr;
    Transform* m_transform = nullptr;
    uint32_t m_moveCount = 0;  // m_transform->MoveCount() when the cache was updated
    Vec3 m_cachedCentre{0}, m_cachedSize{0}, m_worldCentre{0};
    float m_radius = -1;  // of the bounding sphere; negative if the box is scaled to 0
    Matrix m_toLocal{1};
};

struct RayHit {
    Weak<SceneObject> object;
    Vec3 point{0};       // in world space
    float distance = 0;  // from the origin of the ray
};
// Finds the nearest enabled box of an active object, by default in all layers. The result's object is null if
// the ray hits nothing.
RayHit CastRay(const Ray& ray, LayerMask mask = {});

}  // namespace Platform
