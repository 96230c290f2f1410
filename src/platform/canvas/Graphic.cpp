#include "platform/canvas/Graphic.h"

#include <algorithm>
#include <cmath>

#include "platform/SceneObject.h"
#include "platform/canvas/CanvasBatcher.h"
#include "platform/canvas/Layout.h"

namespace Platform {

REGISTER_COMPONENT(Shadow)

// A graphic, such as an image, adds triangles to a mesh. Mesh effects, such as a shadow, then change them. A
// section is a run of triangles with the same texture; without sections, all use the graphic's main texture.
// Changes only mark data as dirty: once per frame, the batcher, which draws the canvas, updates all of it.

void MeshBuilder::Clear() {
    vertices.clear();
    indices.clear();
    m_sections.clear();
}

void MeshBuilder::AddQuad(const Rectangle& rect, const Rectangle& uv, const Colour& colour) {
    auto first = static_cast<uint32_t>(vertices.size());
    auto bytes = colour.Bytes();
    vertices.insert(vertices.end(), {{{rect.x, rect.y, 0}, bytes, {uv.x, uv.y}},
                                     {{rect.x, rect.Top(), 0}, bytes, {uv.x, uv.Top()}},
                                     {{rect.Right(), rect.Top(), 0}, bytes, {uv.Right(), uv.Top()}},
                                     {{rect.Right(), rect.y, 0}, bytes, {uv.Right(), uv.y}}});
    AddTriangle(first, first + 1, first + 2);
    AddTriangle(first + 2, first + 3, first);
}

void MeshBuilder::AddSoftQuad(const Rectangle& rect, const Rectangle& uv, const Colour& colour) {
    // The rim that fades out is 1.2 canvas units wide, but at most 40 % of the rectangle.
    Vec2 rimShare = Vec2(1.2f) / glm::max(glm::abs(Vec2(rect.width, rect.height)), Vec2(3));
    auto withoutRim = [&](const Rectangle& all) {
        return Rectangle{all.x + all.width * rimShare.x, all.y + all.height * rimShare.y,
                         all.width * (1 - 2 * rimShare.x), all.height * (1 - 2 * rimShare.y)};
    };
    auto first = static_cast<uint32_t>(vertices.size());
    AddQuad(withoutRim(rect), withoutRim(uv), colour);
    AddQuad(rect, uv, {colour.r, colour.g, colour.b, 0});
    indices.resize(indices.size() - 6);  // keep only the vertices of the outer quad: the rim uses them
    for (uint32_t i = 0; i < 4; ++i) {
        uint32_t next = (i + 1) % 4;
        AddTriangle(first + i, first + 4 + i, first + 4 + next);
        AddTriangle(first + 4 + next, first + next, first + i);
    }
}

std::vector<Vertex> MeshBuilder::Triangles() const {
    std::vector<Vertex> triangles;
    triangles.reserve(indices.size());
    for (uint32_t index : indices) triangles.push_back(vertices[index]);
    return triangles;
}

void MeshBuilder::SetTriangles(const std::vector<Vertex>& triangles) {
    vertices = triangles;
    indices.resize(triangles.size());
    for (uint32_t i = 0; i < indices.size(); ++i) indices[i] = i;
}

void MeshBuilder::UseTexture(const Ref<Texture>& texture) {
    if (m_sections.empty() || m_sections.back().texture != texture)
        m_sections.push_back({indices.size(), texture});
}

void MeshEffect::OnEnable() {
    for (auto& graphic : Owner()->GetAll<Graphic>()) graphic->MarkVerticesDirty();
}
void MeshEffect::OnDisable() { OnEnable(); }  // the meshes must be rebuilt without the effect

void Shadow::ModifyMesh(MeshBuilder& mesh) {
    // Copies of the mesh in the shadow's colour come first, so that the original is drawn over them.
    auto original = std::exchange(mesh, {});
    auto sections = original.Sections();
    bool usesMainTexture = sections.empty();
    if (usesMainTexture) sections.push_back({});  // treat all triangles as one section
    auto addCopy = [&](const Vec2& shift, bool isShadow) {
        auto first = static_cast<uint32_t>(mesh.vertices.size());
        for (auto vertex : original.vertices) {
            vertex.position += Vec3(shift, 0);
            if (isShadow) {
                auto alpha = static_cast<float>(vertex.colour[3]) / 255;
                vertex.colour = (colour * Colour{1, 1, 1, alpha}).Bytes();
            }
            mesh.AddVertex(vertex);
        }
        for (size_t i = 0; i < sections.size(); ++i) {
            if (!usesMainTexture) mesh.UseTexture(sections[i].texture);
            size_t end = i + 1 < sections.size() ? sections[i + 1].firstIndex : original.indices.size();
            for (size_t at = sections[i].firstIndex; at < end; ++at)
                mesh.indices.push_back(first + original.indices[at]);
        }
    };
    if (outline)
        for (Vec2 side : {Vec2(1, 1), Vec2(1, -1), Vec2(-1, 1), Vec2(-1, -1)})
            addCopy(offset * side, /*isShadow=*/true);
    else
        addCopy(offset, /*isShadow=*/true);
    addCopy({0, 0}, /*isShadow=*/false);
}
void Shadow::VisitFields(FieldVisitor& fields) {
    fields("colour", colour);
    fields("offset", offset);
    fields("outline", outline);
}

Graphic::Graphic() : m_renderData(std::make_unique<RenderData>()) {}
Graphic::~Graphic() = default;

void Graphic::SetColour(const Colour& colour) {
    if (m_colour == colour) return;
    m_colour = colour;
    MarkVerticesDirty();
}
void Graphic::SetTint(const Colour& tint) {  // multiplied with the colour; shows a button's state
    if (m_tint == tint) return;
    m_tint = tint;
    MarkVerticesDirty();
}
void Graphic::SetRayTarget(bool isTarget) {  // false: pointers hit what is behind the graphic
    if (std::exchange(m_rayTarget, isTarget) != isTarget) ++CanvasBatcher::hitTestRevision;
}
void Graphic::SetMaterial(Ref<Material> material) {
    if (m_material == material) return;
    m_material = std::move(material);
    MarkMaterialDirty();
}

Rectangle Graphic::PixelAdjustedRect() const {
    auto rect = GetRect()->Rect();
    float scale = Canvas::ScaleFactor();
    auto rounded = [scale](float edge) { return std::round(edge * scale) / scale; };
    float x = rounded(rect.x), y = rounded(rect.y);
    return {x, y, rounded(rect.Right()) - x, rounded(rect.Top()) - y};
}

void Graphic::MarkVerticesDirty() {
    if (std::exchange(m_renderData->isDirty, true)) return;
    if (m_renderData->batcher) m_renderData->batcher->QueueRebuild(*this);  // null while disabled
}
void Graphic::MarkMaterialDirty() {
    if (m_renderData->batcher) m_renderData->batcher->MarkBatchesDirty();  // groups the draw calls again
}
void Graphic::MarkLayoutDirty() {
    if (IsActive()) Layout::MarkDirty(*Owner());
}
void Graphic::MarkAllDirty() {
    MarkVerticesDirty();
    MarkMaterialDirty();
    MarkLayoutDirty();
}

void Graphic::OnEnable() {
    Canvas::MarkTreeDirty(*Owner());  // the canvas must list its graphics again
    MarkLayoutDirty();
}
void Graphic::OnDisable() {
    if (m_renderData->batcher) m_renderData->batcher->Detach(*this);
    Layout::MarkDirty(*Owner());  // MarkLayoutDirty() ignores disabled graphics
}
void Graphic::OnRectChanged() { MarkVerticesDirty(); }

void Graphic::VisitFields(FieldVisitor& fields) {
    fields("colour", m_colour);
    fields("material", m_material);
    fields("rayTarget", m_rayTarget);
    MarkAllDirty();  // the visitor may have changed the fields
}

}  // namespace Platform
