#pragma once
#include <memory>

#include "platform/Component.h"
#include "platform/canvas/LayoutSizes.h"
#include "platform/render/Material.h"
#include "platform/render/Mesh.h"

namespace Platform {

// Collects the triangles of one graphic, in its local space.
class MeshBuilder {
public:
    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;

    void Clear();
    void AddVertex(const Vertex& vertex) { vertices.push_back(vertex); }
    void AddTriangle(uint32_t a, uint32_t b, uint32_t c) { indices.insert(indices.end(), {a, b, c}); }
    void AddQuad(const Rectangle& rect, const Rectangle& uv, const Colour& colour);
    // Adds a quad that fades out at its edges, to anti-alias rotated images.
    void AddSoftQuad(const Rectangle& rect, const Rectangle& uv, const Colour& colour);
    std::vector<Vertex> Triangles() const;  // three vertices each
    void SetTriangles(const std::vector<Vertex>& triangles);

    // Triangles that are added after this call use this texture, not Graphic::MainTexture().
    void UseTexture(const Ref<Texture>& texture);
    // Triangles that share a texture: those from indices[firstIndex] to the start of the next section.
    struct Section {
        size_t firstIndex = 0;
        Ref<Texture> texture;
    };
    // Empty if all triangles use the main texture.
    const std::vector<Section>& Sections() const { return m_sections; }

private:
    std::vector<Section> m_sections;
};

// Changes the meshes of the graphics on the same object, each after Graphic::Fill() has built it.
class MeshEffect : public Component {
public:
    virtual void ModifyMesh(MeshBuilder& mesh) = 0;

protected:
    void OnEnable() override;
    void OnDisable() override;
};

// Draws a shadow or an outline behind an image or a label.
class Shadow final : public MeshEffect {
public:
    Colour colour{0, 0, 0, 0.5f};
    Vec2 offset{1, -2};    // in canvas units
    bool outline = false;  // draws the shadow in all four diagonal directions

    void ModifyMesh(MeshBuilder& mesh) override;
    void VisitFields(FieldVisitor& fields) override;
};

// Base of components that a canvas draws as triangles, such as images and labels. Setters only mark what has
// changed as dirty; the canvas updates that at the end of the frame.
class Graphic : public Component, public HasLayoutSizes {
public:
    Graphic();
    ~Graphic() override;

    const Colour& GetColour() const { return m_colour; }
    void SetColour(const Colour& colour);
    const Ref<Material>& GetMaterial() const { return m_material; }  // null: "UI/Default"
    void SetMaterial(Ref<Material> material);
    // Whether hit tests find the graphic, so that it receives or blocks pointer events.
    bool IsRayTarget() const { return m_rayTarget; }
    void SetRayTarget(bool isTarget);
    // Sets a second colour that is multiplied with the first. Buttons show their state with it.
    void SetTint(const Colour& tint);

    virtual Ref<Texture> MainTexture() const { return {}; }  // null: white
    // The object's rectangle, with edges rounded to whole screen pixels.
    Rectangle PixelAdjustedRect() const;

    void MarkVerticesDirty();
    void MarkMaterialDirty();
    void MarkLayoutDirty();  // call when the result of GetLayoutSizes() has changed
    void MarkAllDirty();

    // What the graphic requests from layout groups along an axis (0 width, 1 height). By default, nothing.
    LayoutSizes GetLayoutSizes(int /*axis*/) override { return {}; }

    void VisitFields(FieldVisitor& fields) override;

protected:
    // Adds the triangles of the graphic to an empty mesh, in the object's local space.
    virtual void Fill(MeshBuilder& mesh) = 0;
    // Text is aligned to whole pixels, and gets spare room in the vertex buffer.
    virtual bool IsText() const { return false; }
    Colour DrawnColour() const { return m_colour * m_tint; }

    void OnEnable() override;
    void OnDisable() override;
    void OnRectChanged() override;

    Colour m_colour, m_tint;
    Ref<Material> m_material;
    bool m_rayTarget = true;

private:
    friend class CanvasBatcher;
    const std::unique_ptr<struct RenderData> m_renderData;  // managed by the canvas
};

}  // namespace Platform
