#pragma once
#include "platform/Component.h"
#include "platform/render/Material.h"
#include "platform/render/Mesh.h"

namespace Platform {

// The triangles of one graphic, in its own space.
class MeshBuilder {
public:
    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;

    void Clear();
    void AddVertex(const Vertex& vertex) { vertices.push_back(vertex); }
    void AddTriangle(uint32_t a, uint32_t b, uint32_t c) { indices.insert(indices.end(), {a, b, c}); }
    void AddQuad(const Rectangle& place, const Rectangle& uv, const Colour& colour);
    std::vector<Vertex> Triangles() const;  // three vertices each
    void SetTriangles(const std::vector<Vertex>& triangles);
};

// Beside a graphic: changes its mesh after it was filled.
class MeshEffect : public Component {
public:
    virtual void Change(MeshBuilder& mesh) = 0;
};

// What layout asks of a component. Below 0: it has no opinion.
struct LayoutSizes {
    float min = -1, preferred = -1, flexible = -1;
};

// Something visible on the canvas. Setters only mark; the mesh is built once, at the end of the frame.
class Graphic : public Component {
public:
    const Colour& GetColour() const { return m_colour; }
    virtual void SetColour(const Colour& colour);
    const Ref<Material>& GetMaterial() const { return m_material; }  // none: "UI/Default"
    void SetMaterial(Ref<Material> material);
    bool IsRayTarget() const { return m_rayTarget; }
    void SetRayTarget(bool hit) { m_rayTarget = hit; }
    // Multiplied with the colour, without touching it: the tint of a control.
    void SetTint(const Colour& tint);

    virtual Ref<Texture> MainTexture() const { return {}; }  // none: white
    virtual Material* MaterialForDrawing();
    Rectangle PixelAdjustedRect() const;

    virtual void MarkVertices();
    virtual void MarkMaterial();
    virtual void MarkLayout();  // its own wishes changed
    void MarkAll();

    virtual LayoutSizes Wishes(int axis) { return {}; }  // 0 width, 1 height
    virtual int LayoutPriority() const { return 0; }

    void VisitFields(FieldVisitor& fields) override;

protected:
    // Puts its picture into an empty mesh, in its rectangle's own space.
    virtual void Fill(MeshBuilder& mesh) = 0;

    void OnEnable() override;
    void OnDisable() override;
    void OnRectChanged() override;
    void OnParentChanged() override;

    Colour m_colour, m_tint;
    Ref<Material> m_material;
    bool m_rayTarget = true;

private:
    friend class CanvasPicture;
    bool m_verticesMarked = true, m_materialMarked = true;
};

}  // namespace Platform
