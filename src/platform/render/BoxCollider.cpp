#include "platform/render/BoxCollider.h"

#include <limits>

#include "platform/Scene.h"
#include "platform/render/Renderer.h"

namespace Platform {

static std::vector<BoxCollider*> enabledBoxes;

void BoxCollider::Awake() {
    if (size != Vec3(0)) return;  // set in the prefab
    size = Vec3(1);
    if (auto renderer = Get<Renderer>()) {
        Box box = renderer->LocalBounds();
        centre = box.Centre();
        size = box.Size();
    }
}
void BoxCollider::OnEnable() {
    m_object = Owner().Get();
    m_transform = GetTransform().Get();
    UpdateCache();
    enabledBoxes.push_back(this);
}
void BoxCollider::OnDisable() { std::erase(enabledBoxes, this); }

Box BoxCollider::WorldBounds() const {
    return TransformedBox({centre - size * 0.5f, centre + size * 0.5f}, GetTransform()->LocalToWorld());
}

void BoxCollider::VisitFields(FieldVisitor& fields) {
    fields("centre", centre);
    fields("size", size);
}
REGISTER_COMPONENT(BoxCollider)

// The distance at which a ray enters a box whose centre is at (0, 0, 0); negative if it misses the box. The
// ray is inside while it is between all three pairs of opposite faces.
static float EnterDistance(const Vec3& origin, const Vec3& direction, const Vec3& halfSize) {
    float enter = 0, leave = std::numeric_limits<float>::max();
    for (int axis = 0; axis < 3; ++axis) {
        if (std::abs(direction[axis]) < 1e-12f) {  // parallel to both faces
            if (std::abs(origin[axis]) > halfSize[axis]) return -1;
            continue;
        }
        float a = (-halfSize[axis] - origin[axis]) / direction[axis],
              b = (halfSize[axis] - origin[axis]) / direction[axis];
        enter = std::max(enter, std::min(a, b));
        leave = std::min(leave, std::max(a, b));
    }
    return enter <= leave ? enter : -1;
}

void BoxCollider::UpdateCache() {
    auto& toWorld = m_transform->LocalToWorld();
    m_moveCount = m_transform->MoveCount();
    m_cachedCentre = centre;
    m_cachedSize = size;
    m_worldCentre = Vec3(toWorld * Vec4(centre, 1));
    // -1 if the object is scaled to 0 on an axis: toWorld has no inverse then, and no ray hits the box.
    m_radius = glm::determinant(toWorld) == 0 ? -1 : glm::length(WorldBounds().Size()) / 2;
    m_toLocal = glm::inverse(toWorld);
}

RayHit CastRay(const Ray& ray, LayerMask mask) {
    BoxCollider* nearest = nullptr;
    float distance = std::numeric_limits<float>::max();
    for (auto* box : enabledBoxes) {
        if (!mask.Has(box->m_object->Layer())) continue;
        if (box->m_moveCount != box->m_transform->MoveCount() || box->m_cachedSize != box->size ||
            box->m_cachedCentre != box->centre)
            box->UpdateCache();
        if (box->m_radius < 0) continue;
        // Skip boxes whose bounding sphere the ray misses, with a tolerance for rounding errors.
        Vec3 toCentre = box->m_worldCentre - ray.origin;
        float alongRay = glm::dot(toCentre, ray.direction), radiusSquared = box->m_radius * box->m_radius;
        if (glm::dot(toCentre, toCentre) - alongRay * alongRay > radiusSquared * 1.001f + 1e-6f) continue;

        // Test in the local space of the box. The local direction isn't normalised, so that distances along
        // the ray are the same as in world space.
        Vec3 origin = Vec3(box->m_toLocal * Vec4(ray.origin, 1)) - box->centre;
        Vec3 direction(box->m_toLocal * Vec4(ray.direction, 0));
        float enter = EnterDistance(origin, direction, glm::abs(box->size) * 0.5f);
        if (enter < 0 || enter >= distance) continue;
        distance = enter;
        nearest = box;
    }
    if (!nearest) return {};
    return {nearest->Owner(), ray.At(distance), distance};
}

}  // namespace Platform
