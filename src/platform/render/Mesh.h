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
    Vec2 uv0{0}, uv1{0};  // of the texture, of the baked light
};

// Triangles; seen from the front they run against the clock.
struct Triangles {
    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;
    std::vector<uint32_t> partEnds;  // where in the indices each part ends; none: it is one

    // A file of the packing tool's; none for what is broken. Any thread.
    std::string ToFile() const;
    static std::optional<Triangles> FromFile(std::string_view file);
};

// After a change, mark what changed; only that is sent to the graphics device.
class Mesh : public Asset, public Triangles {
public:
    Mesh() = default;
    explicit Mesh(Triangles triangles);
    ~Mesh() override;

    void MarkVertices(size_t first, size_t count);
    void MarkIndices();
    void MarkAll();

    // Another number after each change; no two meshes have the same one.
    uint32_t Changes() const { return m_changes; }

    const Box& Bounds() const;
    size_t PartCount() const { return partEnds.empty() ? 1 : partEnds.size(); }
    uint32_t EndOfPart(size_t part) const;

    static const Ref<Mesh>& Cube();  // one unit wide, around the origin
    static Ref<Mesh> Quad(const Rectangle& place, const Rectangle& uv, const Colour& colour);

private:
    friend class Device;
    size_t m_firstMarked = 0, m_endMarked = 0;
    bool m_indicesMarked = false;
    static inline uint32_t s_changes = 0;
    uint32_t m_changes = ++s_changes;
    mutable bool m_boundsKnown = false;
    mutable Box m_bounds;
    uint32_t m_handle = 0;  // of the device; 0: not sent yet
    size_t m_room = 0;      // there, in vertices
};

}  // namespace Platform
