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
    Vec2 uv0{0}, uv1{0};  // of the texture, of the lightmap
};

// A triangle mesh. The vertices of front faces are in counter-clockwise order. It can have several parts,
// which are drawn with different materials.
struct Triangles {
    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;
    std::vector<uint32_t>
        partEnds;  // position in `indices` at which each part ends; empty if there is only one

    // The packing tool's file format. FromFile returns nothing if the file is damaged. Any thread.
    std::string ToFile() const;
    static std::optional<Triangles> FromFile(std::string_view file);
};

// After changing vertices or indices, mark them as dirty: only dirty ones are uploaded.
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
    uint32_t PartEndIndex(size_t part) const;  // position in `indices`

    static const Ref<Mesh>& Cube();  // one unit wide, around the origin
    static Ref<Mesh> Quad(const Rectangle& rect, const Rectangle& uv, const Colour& colour);

private:
    friend class Device;
    size_t m_firstDirty = 0, m_endDirty = 0;
    bool m_indicesDirty = false;
    static inline uint32_t s_lastRevision = 0;
    uint32_t m_revision = ++s_lastRevision;
    mutable bool m_areBoundsKnown = false;
    mutable Box m_bounds;
    uint32_t m_handle = 0;  // of the device; 0 until it is uploaded
    size_t m_capacity = 0;  // capacity of the vertex buffer, in vertices
};

}  // namespace Platform
