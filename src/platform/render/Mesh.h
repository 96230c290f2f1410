#pragma once
#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/Asset.h"
#include "platform/Math.h"

namespace Platform {

struct Vertex {
    Vec3 position{0};
    std::array<uint8_t, 4> colour{255, 255, 255, 255};
    Vec2 uv0{0}, uv1{0};  // texture and lightmap coordinates
};

// A triangle mesh. It can have several parts, which are drawn with different materials. Seen from the front,
// the vertices of a triangle are in counter-clockwise order.
struct Triangles {
    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;
    // For each part, where its range in `indices` ends (exclusive). Empty if there is only one part.
    std::vector<uint32_t> partEnds;

    // Convert to and from the content of a mesh file, on any thread. The packing tool writes these files.
    // FromFile returns nothing if the content is damaged.
    std::string ToFile() const;
    static std::optional<Triangles> FromFile(std::string_view file);
};

// A mesh that can be drawn. After changing vertices or indices, mark them as dirty: only dirty ones are
// uploaded to the graphics device.
class Mesh : public Asset, public Triangles {
public:
    Mesh() = default;
    explicit Mesh(Triangles triangles);
    ~Mesh() override;

    void MarkVerticesDirty(size_t first, size_t count);
    void MarkIndicesDirty();
    void MarkAllDirty();

    // A number that changes with each change of the mesh. No two meshes have the same one.
    uint32_t Revision() const { return m_revision; }

    const Box& Bounds() const;
    size_t PartCount() const { return partEnds.empty() ? 1 : partEnds.size(); }
    uint32_t PartEndIndex(size_t part) const;  // see partEnds; also valid if there is only one part

    static const Ref<Mesh>& Cube();  // one unit wide, around the origin
    // A rectangle at z = 0. `uv` is the part of the texture that it shows, from 0 to 1.
    static Ref<Mesh> Quad(const Rectangle& rect, const Rectangle& uv, const Colour& colour);

private:
    friend class Device;
    size_t m_firstDirty = 0, m_endDirty = 0;  // range of dirty vertices; the end is exclusive
    bool m_indicesDirty = false;
    static inline uint32_t s_lastRevision = 0;
    uint32_t m_revision = ++s_lastRevision;
    mutable bool m_areBoundsValid = false;
    mutable Box m_bounds;
    uint32_t m_handle = 0;  // the device's number for this mesh; 0 until it is uploaded
    size_t m_capacity = 0;  // capacity of the vertex buffer, in vertices
};

}  // namespace Platform
