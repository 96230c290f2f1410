#pragma once
#include "platform/render/Renderer.h"

namespace Platform {

// Draws a ribbon along the path that its object has taken.
class TrailRenderer final : public Renderer {
public:
    float startWidth = 1, endWidth = 1;  // at the object, and at the other end
    float life = 5;                      // seconds for which each point stays
    float leastDistance = 0.1f;          // between two points, in units
    int capVertices = 0;                 // more of them make the ends rounder

    void ClearPoints() { m_points.clear(); }

    Box LocalBounds() const override { return {}; }
    Box WorldBounds() const override;
    void AddCalls(const Camera& camera, std::vector<DrawCall>& calls) override;
    void VisitFields(FieldVisitor& fields) override;

protected:
    void OnDisable() override;
    void LateUpdate() override;

private:
    struct Point {
        Vec3 position;
        double time;  // at which the object was there
    };
    std::vector<Point> m_points;  // oldest first
    Ref<Mesh> m_mesh;
};

}  // namespace Platform
