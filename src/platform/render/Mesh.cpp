#include "platform/render/Mesh.h"

#include <algorithm>

#include "platform/render/Device.h"

namespace Platform {

Mesh::~Mesh() {
    if (m_handle && Device::Exists()) Device::Get().ForgetMesh(m_handle);
}

void Mesh::MarkVertices(size_t first, size_t count) {
    if (count == 0) return;
    bool marked = m_endMarked > m_firstMarked;
    m_firstMarked = marked ? std::min(m_firstMarked, first) : first;
    m_endMarked = std::max(marked ? m_endMarked : 0, first + count);
}
void Mesh::MarkIndices() { m_indicesMarked = true; }
void Mesh::MarkAll() {
    MarkVertices(0, vertices.size());
    MarkIndices();
}

Box Mesh::Bounds() const {
    if (vertices.empty()) return {};
    Box box{vertices[0].position, vertices[0].position};
    for (auto& vertex : vertices) box.Grow(vertex.position);
    return box;
}

}  // namespace Platform
