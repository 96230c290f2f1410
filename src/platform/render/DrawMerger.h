#pragma once
#include <span>
#include <vector>

#include "platform/render/Device.h"

namespace Platform {

// Merges consecutive draw calls of small meshes into one. Their materials may differ only in the tiling and
// offset of the textures. A merged mesh is reused in later frames as long as its parts don't change.
class DrawMerger {
public:
    static bool CanMerge(const DrawCall& a, const DrawCall& b);

    void BeginFrame() { m_next = 0; }
    // CanMerge() must be true for the first call with each other one. The result is valid until BeginFrame().
    const DrawCall& Merge(std::span<const DrawCall* const> calls);

private:
    // Everything that the merged vertices of one mesh depend on.
    struct Part {
        const Mesh* mesh;
        uint32_t meshRevision, firstIndex, indexCount;
        Matrix toWorld;
        Vec4 textureTilingOffset, lightmapScaleOffset;  // x and y: scale; z and w: offset
        friend bool operator==(const Part&, const Part&) = default;
    };
    // A merged draw call, with everything that it points to.
    struct Merged {
        std::vector<Part> parts;
        std::vector<DrawCall> mergedFrom;
        Ref<Mesh> mesh = Make<Mesh>();
        Ref<Material> material;
        uint64_t batchKey = 0;  // Material::BatchKey() of the first call
        DrawCall call;
    };
    static Part PartOf(const DrawCall& call);
    static void Build(Merged& merged);

    std::vector<std::unique_ptr<Merged>> m_merged;  // reused by each frame, in the same order
    size_t m_next = 0;                              // index of the one that Merge() uses next
};

}  // namespace Platform
