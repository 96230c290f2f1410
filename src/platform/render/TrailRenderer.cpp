#include "platform/render/TrailRenderer.h"

#include <algorithm>
#include <cmath>

#include "platform/Clock.h"
#include "platform/SceneObject.h"
#include "platform/render/Device.h"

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
    auto add = [&](const Vec3& place, const Vec2& uv) {
        vertices.push_back({place, {255, 255, 255, 255}, uv});
        return static_cast<uint32_t>(vertices.size() - 1);
    };
    // One ribbon with round ends, from one point to another.
    auto addRibbon = [&](size_t from, size_t to) {
        auto shareOf = [&](size_t i) { return static_cast<float>(i) / static_cast<float>(way.size() - 1); };
        // Across it, at the i-th point and half as long as it is wide.
        auto across = [&](size_t i) {
            Vec3 along = way[std::min(i + 1, to)] - way[i > from ? i - 1 : from];
            Vec3 normal = glm::cross(along, forward);
            if (glm::dot(normal, normal) > 1e-12f) side = glm::normalize(normal);
            return side * (endWidth + (startWidth - endWidth) * shareOf(i)) * 0.5f;
        };
        for (size_t i = from; i <= to; ++i) {
            Vec3 half = across(i);
            uint32_t first = add(way[i] - half, {shareOf(i), 0});
            add(way[i] + half, {shareOf(i), 1});
            if (i > from)
                indices.insert(indices.end(), {first - 2, first, first + 1, first + 1, first - 1, first - 2});
        }
        for (size_t end : {from, to}) {
            float share = shareOf(end);
            Vec3 half = across(end), out = glm::cross(forward, half) * (end == to ? 1.0f : -1.0f);
            uint32_t centre = add(way[end], {share, 0.5f}), last = add(way[end] + half, {share, 1});
            for (int i = 1; i <= capVertices + 1; ++i) {
                float angle =
                    glm::radians(180.0f) * static_cast<float>(i) / static_cast<float>(capVertices + 1);
                uint32_t next = add(way[end] + half * std::cos(angle) + out * std::sin(angle),
                                    {share, 0.5f + 0.5f * std::cos(angle)});
                indices.insert(indices.end(), {centre, last, next});
                last = next;
            }
        }
    };
    // Through a sharp turn it would be pinched: there one ends, and the next begins.
    constexpr float sharpTurn = 0.5f;  // the cosine of 60 degrees
    size_t from = 0;
    for (size_t i = 1; i + 1 < way.size(); ++i) {
        Vec3 before = way[i] - way[i - 1], after = way[i + 1] - way[i];
        if (glm::dot(before, after) >= sharpTurn * glm::length(before) * glm::length(after)) continue;
        addRibbon(from, i);
        from = i;
    }
    addRibbon(from, way.size() - 1);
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
