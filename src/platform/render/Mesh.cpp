/*
 * Tracks which parts of a mesh changed since its last upload and builds simple shapes. Marking
 * vertices widens one dirty range, invalidates the cached bounds and takes a new revision; marking
 * indices sets a flag and takes a new revision too. Bounds() recomputes its box only when asked
 * after such a change, so unmarked edits to vertices leave it outdated.
 */
#include "platform/render/Mesh.h"

#include <algorithm>

#include "platform/render/Device.h"

namespace Platform {

Mesh::Mesh(Triangles triangles) : Triangles(std::move(triangles)) { MarkAllDirty(); }

Mesh::~Mesh() {
    // The handle is 0 if the mesh was never uploaded. Static meshes such as Cube() can outlive the
    // device, hence the second check.
    if (m_handle && Device::Exists()) Device::Get().DeleteMesh(m_handle);
}

void Mesh::MarkVerticesDirty(size_t first, size_t count) {
    if (count == 0) return;
    // There is a single range, so gaps are included: marking 0 to 4 and then 10 to 12 gives 0 to
    // 12.
    bool hasDirty = m_endDirty > m_firstDirty;
    m_firstDirty = hasDirty ? std::min(m_firstDirty, first) : first;
    m_endDirty = std::max(hasDirty ? m_endDirty : 0, first + count);
    m_areBoundsValid = false;
    m_revision = ++s_lastRevision;  // unique among all meshes
}
void Mesh::MarkIndicesDirty() {
    m_indicesDirty = true;
    m_revision = ++s_lastRevision;
}
void Mesh::MarkAllDirty() {
    MarkVerticesDirty(0, vertices.size());
    MarkIndicesDirty();
}

const Box& Mesh::Bounds() const {
    if (m_areBoundsValid) return m_bounds;
    m_areBoundsValid = true;
    m_bounds = {};
    // Starting from a real vertex keeps the origin out of the box when the mesh lies away from it.
    if (!vertices.empty()) m_bounds = {vertices[0].position, vertices[0].position};
    for (auto& vertex : vertices) m_bounds.Grow(vertex.position);
    return m_bounds;
}

// A part is a range of `indices` that is drawn with its own material.
uint32_t Mesh::PartEndIndex(size_t part) const {
    return part < partEnds.size() ? partEnds[part] : static_cast<uint32_t>(indices.size());
}

const Ref<Mesh>& Mesh::Cube() {
    static const auto cube = [] {
        Triangles t;
        for (int side = 0; side < 6; ++side) {
            // From the centre of the cube to the middle of the side, and from there to two of its edges.
            Vec3 out(0), right(0), up(0);
            int axis = side / 2;
            out[axis] = side % 2 ? 0.5f : -0.5f;
            // Up is y, except on the two sides that face along y, where it would be parallel to
            // `out` and the cross product zero.
            up[axis == 1 ? 2 : 1] = 0.5f;
            right = glm::cross(out, up) * 2.0f;  // 0.5 long, like the other two
            // Sides share no vertices, since each needs its own texture coordinates. The third
            // side starts at vertex 8 and uses 8, 9, 10, 10, 11, 8.
            auto first = static_cast<uint32_t>(t.vertices.size());
            for (auto corner : {Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)})
                t.vertices.push_back({.position = out + right * (corner.x * 2 - 1) + up * (corner.y * 2 - 1),
                                      .uv0 = corner,
                                      .uv1 = corner});
            for (uint32_t i : {0, 1, 2, 2, 3, 0}) t.indices.push_back(first + i);
        }
        return Make<Mesh>(std::move(t));
    }();
    return cube;
}

Ref<Mesh> Mesh::Quad(const Rectangle& rect, const Rectangle& uv, const Colour& colour) {
    Triangles t;
    // With uv.x = 0.25 and uv.width = 0.5, uv0.x runs from 0.25 to 0.75, while uv1 still spans 0
    // to 1.
    for (auto corner : {Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)})
        t.vertices.push_back(
            {.position = Vec3(rect.x + corner.x * rect.width, rect.y + corner.y * rect.height, 0),
             .colour = colour.Bytes(),
             .uv0 = Vec2(uv.x + corner.x * uv.width, uv.y + corner.y * uv.height),
             .uv1 = corner});
    t.indices = {0, 1, 2, 2, 3, 0};
    return Make<Mesh>(std::move(t));
}

}  // namespace Platform
