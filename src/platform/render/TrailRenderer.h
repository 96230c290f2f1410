#pragma once
#include "platform/render/Renderer.h"

namespace Platform {

// A ribbon along the way that its object has taken through the world.
class TrailRenderer final : public Renderer {
public:
    float startWidth = 1, endWidth = 1;  // at the object; where the ribbon ends
    float life = 5;                      // seconds that each point stays
    float leastDistance = 0.1f;          // between two points
    int capVertices = 0;                 // how round its ends are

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
        Vec3 place;
        double since;
    };
    std::vector<Point> m_points;  // the oldest first
    Ref<Mesh> m_mesh;
};

}  // namespace Platform
