#include "platform/render/TrailRenderer.h"

#include <algorithm>
#include <cmath>

#include "platform/Clock.h"
#include "platform/SceneObject.h"

namespace Platform {

void TrailRenderer::OnDisable() {
    Renderer::OnDisable();
    ClearPoints();
}

void TrailRenderer::LateUpdate() {
    double now = Clock::Time();
    auto old = std::find_if(m_points.begin(), m_points.end(), [&](auto& p) { return p.since + life > now; });
    m_points.erase(m_points.begin(), old);
    Vec3 here = GetTransform()->Position();
    if (m_points.empty() || glm::distance(m_points.back().place, here) >= leastDistance)
        m_points.push_back({here, now});
}

Box TrailRenderer::WorldBounds() const {
    Vec3 here = GetTransform()->Position();
    Box box{here, here};
    for (auto& point : m_points) box.Grow(point.place);
    float half = std::max(startWidth, endWidth) / 2;
    return {box.min - half, box.max + half};
}

void TrailRenderer::AddCalls(const Camera& camera, std::vector<DrawCall>& calls) {
    std::vector<Vec3> way;
    for (auto& point : m_points) way.push_back(point.place);
    Vec3 here = GetTransform()->Position();
    if (way.empty() || !Near(way.back(), here)) way.push_back(here);
    if (way.size() < 2) return;

    if (!m_mesh) m_mesh = Make<Mesh>();
    auto& vertices = m_mesh->vertices;
    auto& indices = m_mesh->indices;
    vertices.clear();
    indices.clear();
    Vec3 forward = camera.GetTransform()->Forward(), side(0);
    // Across the ribbon, at the i-th point and half as long as it is wide.
    auto across = [&](size_t i, float share) {
        Vec3 along = way[std::min(i + 1, way.size() - 1)] - way[i ? i - 1 : 0];
        Vec3 normal = glm::cross(along, forward);
        if (glm::dot(normal, normal) > 1e-12f) side = glm::normalize(normal);
        return side * (endWidth + (startWidth - endWidth) * share) * 0.5f;
    };
    auto add = [&](const Vec3& place, const Vec2& uv) {
        vertices.push_back({place, {255, 255, 255, 255}, uv});
        return static_cast<uint32_t>(vertices.size() - 1);
    };
    for (size_t i = 0; i < way.size(); ++i) {
        float share = static_cast<float>(i) / static_cast<float>(way.size() - 1);
        Vec3 half = across(i, share);
        uint32_t first = add(way[i] - half, {share, 0});
        add(way[i] + half, {share, 1});
        if (i) indices.insert(indices.end(), {first - 2, first, first + 1, first + 1, first - 1, first - 2});
    }
    for (size_t end : {size_t{0}, way.size() - 1}) {
        float share = end ? 1 : 0;
        Vec3 half = across(end, share), out = glm::cross(forward, half) * (end ? 1.0f : -1.0f);
        uint32_t centre = add(way[end], {share, 0.5f}), last = add(way[end] + half, {share, 1});
        for (int i = 1; i <= capVertices + 1; ++i) {
            float angle = glm::radians(180.0f) * static_cast<float>(i) / static_cast<float>(capVertices + 1);
            uint32_t next = add(way[end] + half * std::cos(angle) + out * std::sin(angle),
                                {share, 0.5f + 0.5f * std::cos(angle)});
            indices.insert(indices.end(), {centre, last, next});
            last = next;
        }
    }
    m_mesh->MarkAll();

    auto material = SharedMaterial();
    DrawCall call{m_mesh.Get(), 0, static_cast<uint32_t>(indices.size()), material.Get()};
    call.source = Owner().Get();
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
