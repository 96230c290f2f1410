#include "platform/render/DrawMerger.h"

namespace Platform {

// Materials with equal batch keys differ at most in the tiling and offset of their textures.
bool DrawMerger::CanMerge(const DrawCall& a, const DrawCall& b) {
    return a.canMerge && b.canMerge && a.texture == b.texture && a.stencil == b.stencil &&
           a.alpha == b.alpha && a.pass == b.pass && a.toSpriteMask == b.toSpriteMask &&
           (a.material == b.material || a.material->BatchKey() == b.material->BatchKey());
}

DrawMerger::Part DrawMerger::PartOf(const DrawCall& call) {
    Vec4 textureTilingOffset(call.material->TextureTiling("_MainTex"),
                             call.material->TextureOffset("_MainTex"));
    return {call.mesh,    call.mesh->Revision(), call.firstIndex,         call.indexCount,
            call.toWorld, textureTilingOffset,   call.lightmapScaleOffset};
}

const DrawCall& DrawMerger::Merge(std::span<const DrawCall* const> calls) {
    // Reuse the merged meshes of the last frame, in the same order: most of them haven't changed.
    if (m_next == m_merged.size()) m_merged.push_back(std::make_unique<Merged>());
    auto& merged = *m_merged[m_next++];

    bool canReuseMesh = merged.parts.size() == calls.size();
    merged.parts.resize(calls.size());
    merged.mergedFrom.clear();
    for (size_t i = 0; i < calls.size(); ++i) {
        merged.mergedFrom.push_back(*calls[i]);  // for tests, which check the separate calls
        Part part = PartOf(*calls[i]);
        if (merged.parts[i] == part) continue;
        merged.parts[i] = part;
        canReuseMesh = false;
    }
    if (!canReuseMesh) Build(merged);

    auto& first = *calls[0];
    if (merged.batchKey != first.material->BatchKey() || !merged.material) {
        merged.batchKey = first.material->BatchKey();
        merged.material = Material::Copy(*first.material);
        // The texture coordinates of the merged mesh already include the tiling and offset.
        merged.material->SetTextureTiling("_MainTex", Vec2(1));
        merged.material->SetTextureOffset("_MainTex", Vec2(0));
    }
    merged.call = first;
    merged.call.mesh = merged.mesh.Get();
    merged.call.firstIndex = 0;
    merged.call.indexCount = static_cast<uint32_t>(merged.mesh->indices.size());
    merged.call.material = merged.material.Get();
    merged.call.toWorld = Matrix(1);
    merged.call.lightmapScaleOffset = {1, 1, 0, 0};
    merged.call.mergedFrom = &merged.mergedFrom;
    return merged.call;
}

void DrawMerger::Build(Merged& merged) {
    auto& vertices = merged.mesh->vertices;
    auto& indices = merged.mesh->indices;
    vertices.clear();
    indices.clear();
    for (auto& part : merged.parts) {
        auto firstVertex = static_cast<uint32_t>(vertices.size());
        for (auto vertex : part.mesh->vertices) {
            vertex.position = Vec3(part.toWorld * Vec4(vertex.position, 1));
            vertex.uv0 = vertex.uv0 * Vec2(part.textureTilingOffset) +
                         Vec2(part.textureTilingOffset.z, part.textureTilingOffset.w);
            vertex.uv1 = vertex.uv1 * Vec2(part.lightmapScaleOffset) +
                         Vec2(part.lightmapScaleOffset.z, part.lightmapScaleOffset.w);
            vertices.push_back(vertex);
        }
        for (uint32_t i = 0; i < part.indexCount; ++i)
            indices.push_back(firstVertex + part.mesh->indices[part.firstIndex + i]);
    }
    merged.mesh->MarkAllDirty();
}

}  // namespace Platform
