#pragma once
#include <memory>

#include "platform/Component.h"
#include "platform/canvas/LayoutSizes.h"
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
    // Fades out at its rim, which would look like a staircase when it is tilted.
    void AddSoftQuad(const Rectangle& place, const Rectangle& uv, const Colour& colour);
    std::vector<Vertex> Triangles() const;  // three vertices each
    void SetTriangles(const std::vector<Vertex>& triangles);

    // What is added from now on shows this texture, not the graphic's main one.
    void UseTexture(const Ref<Texture>& texture);
    struct Section {
        size_t firstIndex = 0;
        Ref<Texture> texture;
    };
    const std::vector<Section>& Sections() const { return m_sections; }

private:
    std::vector<Section> m_sections;
};

// Beside a graphic: changes its mesh after it was filled.
class MeshEffect : public Component {
public:
    virtual void ModifyMesh(MeshBuilder& mesh) = 0;

protected:
    void OnEnable() override;
    void OnDisable() override;
};

// A darker copy behind a picture or a label, to lift it off the ground.
class Shadow final : public MeshEffect {
public:
    Colour colour{0, 0, 0, 0.5f};
    Vec2 offset{1, -2};    // canvas units
    bool outline = false;  // the copy looks out on all sides

    void ModifyMesh(MeshBuilder& mesh) override;
    void VisitFields(FieldVisitor& fields) override;
};

// Something visible on the canvas. Setters only mark; the mesh is built once, at the end of the frame.
class Graphic : public Component, public HasLayoutSizes {
public:
    Graphic();
    ~Graphic() override;

    const Colour& GetColour() const { return m_colour; }
    virtual void SetColour(const Colour& colour);
    const Ref<Material>& GetMaterial() const { return m_material; }  // none: "UI/Default"
    void SetMaterial(Ref<Material> material);
    bool IsRayTarget() const { return m_rayTarget; }
    void SetRayTarget(bool hit);
    // Multiplied with the colour, without touching it: the tint of a control.
    void SetTint(const Colour& tint);

    virtual Ref<Texture> MainTexture() const { return {}; }  // none: white
    virtual Ref<Material> MaterialForDrawing() const { return m_material; }
    // Its rectangle, with edges that keep to whole pixels of the screen.
    Rectangle PixelAdjustedRect() const;

    virtual void MarkVertices();
    virtual void MarkMaterial();
    virtual void MarkLayout();  // its own wishes changed
    void MarkAll();

    LayoutSizes Wishes(int) override { return {}; }

    void VisitFields(FieldVisitor& fields) override;

protected:
    // Puts its picture into an empty mesh, in its rectangle's own space.
    virtual void Fill(MeshBuilder& mesh) = 0;
    // Whether it consists of letters: those keep to whole pixels, and their number changes often.
    virtual bool IsWriting() const { return false; }
    Colour DrawnColour() const { return m_colour * m_tint; }

    void OnEnable() override;
    void OnDisable() override;
    void OnRectChanged() override;

    Colour m_colour, m_tint;
    Ref<Material> m_material;
    bool m_rayTarget = true;

private:
    friend class CanvasPicture;
    const std::unique_ptr<struct Drawn> m_drawn;  // what the canvas keeps of it
};

}  // namespace Platform
