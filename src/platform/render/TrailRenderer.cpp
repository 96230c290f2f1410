#include "platform/render/TrailRenderer.h"

#include <algorithm>
#include <cmath>

#include "platform/Clock.h"
#include "platform/SceneObject.h"
#include "platform/render/Device.h"

namespace Platform {

namespace {

// Builds ribbons along a path, turned towards the camera. The path leads from the oldest point, where the
// trail has its endWidth, to the object, where it has its startWidth. `forward` is the view direction.
class RibbonBuilder {
public:
    RibbonBuilder(const TrailRenderer& trail, const std::vector<Vec3>& path, const Vec3& forward, Mesh& mesh)
        : m_trail(trail),
          m_path(path),
          m_forward(forward),
          m_vertices(mesh.vertices),
          m_indices(mesh.indices) {
        m_vertices.clear();
        m_indices.clear();
    }

    // Adds a ribbon with round ends, from one point of the path to another.
    void AddRibbon(size_t from, size_t to) {
        for (size_t i = from; i <= to; ++i) {
            Vec3 half = Across(i, from, to);
            uint32_t first = AddVertex(m_path[i] - half, {ProgressOf(i), 0});
            AddVertex(m_path[i] + half, {ProgressOf(i), 1});
            if (i > from)
                m_indices.insert(m_indices.end(),
                                 {first - 2, first, first + 1, first + 1, first - 1, first - 2});
        }
        for (size_t end : {from, to}) {
            Vec3 half = Across(end, from, to);
            AddCap(end, half, glm::cross(m_forward, half) * (end == to ? 1.0f : -1.0f));
        }
    }

private:
    // Returns the index of the new vertex. u runs along the trail, v across it.
    uint32_t AddVertex(const Vec3& position, const Vec2& uv) {
        m_vertices.push_back({position, {255, 255, 255, 255}, uv});
        return static_cast<uint32_t>(m_vertices.size() - 1);
    }
    // The position of point i along the path: 0 at its oldest point, 1 at the object.
    float ProgressOf(size_t i) const { return static_cast<float>(i) / static_cast<float>(m_path.size() - 1); }

    // The vector from the middle to the edge, at point i of the ribbon between the points `from` and `to`.
    Vec3 Across(size_t i, size_t from, size_t to) {
        Vec3 along = m_path[std::min(i + 1, to)] - m_path[i > from ? i - 1 : from];
        Vec3 normal = glm::cross(along, m_forward);
        if (glm::dot(normal, normal) > 1e-12f) m_side = glm::normalize(normal);
        return m_side * std::lerp(m_trail.endWidth, m_trail.startWidth, ProgressOf(i)) * 0.5f;
    }

    // Adds a half circle at an end of the ribbon. `half` points to the edge, `out` away from the ribbon.
    void AddCap(size_t end, const Vec3& half, const Vec3& out) {
        float progress = ProgressOf(end);
        uint32_t centre = AddVertex(m_path[end], {progress, 0.5f}),
                 last = AddVertex(m_path[end] + half, {progress, 1});
        int steps = m_trail.capVertices + 1;
        for (int i = 1; i <= steps; ++i) {
            float angle = glm::radians(180.0f) * static_cast<float>(i) / static_cast<float>(steps);
            uint32_t next = AddVertex(m_path[end] + half * std::cos(angle) + out * std::sin(angle),
                                      {progress, 0.5f + 0.5f * std::cos(angle)});
            m_indices.insert(m_indices.end(), {centre, last, next});
            last = next;
        }
    }

    const TrailRenderer& m_trail;
    const std::vector<Vec3>& m_path;
    const Vec3 m_forward;
    Vec3 m_side{0};  // the last direction across the ribbon, for points where the path has no direction
    std::vector<Vertex>& m_vertices;
    std::vector<uint32_t>& m_indices;
};

}  // namespace

void TrailRenderer::OnDisable() {
    Renderer::OnDisable();
    ClearPoints();
}

void TrailRenderer::LateUpdate() {
    double now = Clock::Time();
    auto firstAlive =
        std::find_if(m_points.begin(), m_points.end(), [&](auto& p) { return p.time + life > now; });
    m_points.erase(m_points.begin(), firstAlive);
    Vec3 here = GetTransform()->Position();
    if (m_points.empty() || glm::distance(m_points.back().position, here) >= leastDistance)
        m_points.push_back({here, now});
}

Box TrailRenderer::WorldBounds() const {
    Vec3 here = GetTransform()->Position();
    Box box{here, here};
    for (auto& point : m_points) box.Grow(point.position);
    float half = std::max(startWidth, endWidth) / 2;
    return {box.min - half, box.max + half};
}

void TrailRenderer::AddCalls(const Camera& camera, std::vector<DrawCall>& calls) {
    std::vector<Vec3> path;
    for (auto& point : m_points) path.push_back(point.position);
    Vec3 here = GetTransform()->Position();
    // The newest point can be up to leastDistance behind the object.
    if (path.empty() || !Near(path.back(), here)) path.push_back(here);
    if (path.size() < 2) return;

    if (!m_mesh) m_mesh = Make<Mesh>();
    RibbonBuilder builder(*this, path, camera.GetTransform()->Forward(), *m_mesh);
    // A ribbon would get too narrow in a sharp turn. So it ends there, and another one begins.
    constexpr float sharpTurn = 0.5f;  // the cosine of 60 degrees
    size_t from = 0;
    for (size_t i = 1; i + 1 < path.size(); ++i) {
        Vec3 before = path[i] - path[i - 1], after = path[i + 1] - path[i];
        if (glm::dot(before, after) >= sharpTurn * glm::length(before) * glm::length(after)) continue;
        builder.AddRibbon(from, i);
        from = i;
    }
    builder.AddRibbon(from, path.size() - 1);
    m_mesh->MarkAllDirty();

    auto material = SharedMaterial();
    DrawCall call{.mesh = m_mesh.Get(),
                  .indexCount = static_cast<uint32_t>(m_mesh->indices.size()),
                  .material = material.Get()};
    call.object = Owner().Get();  // for tests
    calls.push_back(call);
}

void TrailRenderer::VisitFields(FieldVisitor& fields) {
    fields("startWidth", startWidth);
    fields("endWidth", endWidth);
    fields("life", life);
    fields("leastDistance", leastDistance);
    fields("capVertices", capVertices);
    VisitMaterial(fields);
    VisitSorting(fields);
}
REGISTER_COMPONENT(TrailRenderer)

}  // namespace Platform
