#include "platform/canvas/Graphic.h"

#include <algorithm>
#include <cmath>

#include "platform/SceneObject.h"
#include "platform/canvas/CanvasPicture.h"
#include "platform/canvas/Layout.h"

namespace Platform {

void MeshBuilder::Clear() {
    vertices.clear();
    indices.clear();
    m_sections.clear();
}

void MeshBuilder::AddQuad(const Rectangle& place, const Rectangle& uv, const Colour& colour) {
    auto first = static_cast<uint32_t>(vertices.size());
    auto bytes = colour.Bytes();
    vertices.push_back({{place.x, place.y, 0}, bytes, {uv.x, uv.y}});
    vertices.push_back({{place.x, place.Top(), 0}, bytes, {uv.x, uv.Top()}});
    vertices.push_back({{place.Right(), place.Top(), 0}, bytes, {uv.Right(), uv.Top()}});
    vertices.push_back({{place.Right(), place.y, 0}, bytes, {uv.Right(), uv.y}});
    AddTriangle(first, first + 1, first + 2);
    AddTriangle(first + 2, first + 3, first);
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
    for (auto& graphic : Owner()->GetAll<Graphic>()) graphic->MarkVertices();
}
void MeshEffect::OnDisable() { OnEnable(); }

Graphic::Graphic() : m_drawn(std::make_unique<Drawn>()) {}
Graphic::~Graphic() = default;

void Graphic::SetColour(const Colour& colour) {
    if (m_colour == colour) return;
    m_colour = colour;
    MarkVertices();
}
void Graphic::SetTint(const Colour& tint) {
    if (m_tint == tint) return;
    m_tint = tint;
    MarkVertices();
}
void Graphic::SetMaterial(Ref<Material> material) {
    if (m_material == material) return;
    m_material = std::move(material);
    MarkMaterial();
}

Rectangle Graphic::PixelAdjustedRect() const {
    auto rect = GetRect()->Rect();
    float scale = Canvas::ScaleFactor();
    auto whole = [scale](float edge) { return std::round(edge * scale) / scale; };
    float x = whole(rect.x), y = whole(rect.y);
    return {x, y, whole(rect.Right()) - x, whole(rect.Top()) - y};
}

void Graphic::MarkVertices() {
    if (m_drawn->picture) m_drawn->picture->MarkMesh(*this);
    m_drawn->marked = true;
}
void Graphic::MarkMaterial() {
    if (m_drawn->picture) m_drawn->picture->MarkDraws();
}
void Graphic::MarkLayout() {
    if (IsActive()) Layout::Mark(*Owner());
}
void Graphic::MarkAll() {
    MarkVertices();
    MarkMaterial();
    MarkLayout();
}

void Graphic::OnEnable() {
    Canvas::MarkTree(*Owner());
    MarkLayout();
}
void Graphic::OnDisable() {
    if (m_drawn->picture) m_drawn->picture->Leave(*this);
    Layout::Mark(*Owner());
}
void Graphic::OnRectChanged() { MarkVertices(); }

void Graphic::VisitFields(FieldVisitor& fields) {
    fields("colour", m_colour);
    fields("material", m_material);
    fields("rayTarget", m_rayTarget);
    MarkAll();
}

}  // namespace Platform
