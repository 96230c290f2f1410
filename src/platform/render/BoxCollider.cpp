#include "platform/render/BoxCollider.h"

#include <limits>

#include "platform/Scene.h"

namespace Platform {

Box BoxCollider::WorldBounds() const {
    auto t = GetTransform();
    Vec3 first = t->ToWorld(centre - size * 0.5f);
    Box box{first, first};
    for (int corner = 1; corner < 8; ++corner)
        box.Grow(t->ToWorld(centre + size * Vec3(corner & 1 ? 0.5f : -0.5f, corner & 2 ? 0.5f : -0.5f,
                                                 corner & 4 ? 0.5f : -0.5f)));
    return box;
}

void BoxCollider::VisitFields(FieldVisitor& fields) {
    fields("centre", centre);
    fields("size", size);
}
REGISTER_COMPONENT(BoxCollider)

// The distance at which a ray enters a box around the origin; below 0 when it misses.
static float Enter(const Vec3& origin, const Vec3& direction, const Vec3& half) {
    float enter = 0, leave = std::numeric_limits<float>::max();
    for (int axis = 0; axis < 3; ++axis) {
        if (std::abs(direction[axis]) < 1e-12f) {
            if (std::abs(origin[axis]) > half[axis]) return -1;
            continue;
        }
        float a = (-half[axis] - origin[axis]) / direction[axis],
              b = (half[axis] - origin[axis]) / direction[axis];
        enter = std::max(enter, std::min(a, b));
        leave = std::min(leave, std::max(a, b));
    }
    return enter <= leave ? enter : -1;
}

RayHit CastRay(const Ray& ray, LayerMask mask) {
    RayHit nearest{{}, {}, std::numeric_limits<float>::max()};
    for (auto& box : Scenes::FindAll<BoxCollider>()) {
        if (!box->IsActive() || !mask.Has(box->Owner()->Layer())) continue;
        // In the box's own space; its scale leaves distances along the ray as they are.
        Matrix toLocal = glm::inverse(box->GetTransform()->LocalToWorld());
        Vec3 origin = Vec3(toLocal * Vec4(ray.origin, 1)) - box->centre;
        Vec3 direction(toLocal * Vec4(ray.direction, 0));
        float distance = Enter(origin, direction, glm::abs(box->size) * 0.5f);
        if (distance >= 0 && distance < nearest.distance)
            nearest = {box->Owner(), ray.At(distance), distance};
    }
    return nearest;
}

}  // namespace Platform
