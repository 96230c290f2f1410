#pragma once
#include <array>
#include <cstdint>
#include <vector>

#include "platform/Asset.h"
#include "platform/Math.h"

namespace Platform {

struct Vertex {
    Vec3 position{0};
    std::array<uint8_t, 4> colour{255, 255, 255, 255};
    Vec2 uv0{0}, uv1{0};
};

// Triangles. After a change, mark what changed; only that is sent to the graphics device.
class Mesh : public Asset {
public:
    ~Mesh() override;

    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;

    void MarkVertices(size_t first, size_t count);
    void MarkIndices();
    void MarkAll();
    Box Bounds() const;

private:
    friend class Device;
    size_t m_firstMarked = 0, m_endMarked = 0;
    bool m_indicesMarked = false;
    uint32_t m_handle = 0;  // of the device; 0: not sent yet
    size_t m_room = 0;      // there, in vertices
};

}  // namespace Platform
