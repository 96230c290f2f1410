#pragma once
#include <optional>

#include "platform/Component.h"
#include "platform/render/Camera.h"
#include "platform/render/Material.h"
#include "platform/render/Mesh.h"

namespace Platform {

struct DrawCall;

// Base class of the components that cameras draw.
class Renderer : public Component {
public:
    // Order among transparent objects and canvases: by layer, then by order. The highest is drawn last.
    int sortingLayer = 0;  // 0 "Default", 1 "Front"
    // Below 0 on a canvas: drawn among the canvas's graphics, in the order of the object tree. Elsewhere, a
    // value below 0 counts as 0.
    int sortingOrder = 0;

    // The material in use, for each part of the mesh. Other renderers may share it: changes affect them, too.
    Ref<Material> SharedMaterial(size_t meshPart = 0) const;
    void SetSharedMaterial(Ref<Material> material, size_t meshPart = 0);
    // Call this to change the material of this renderer alone. The first call replaces the material in use by
    // a copy. Returns null if there is no material.
    Ref<Material> OwnMaterial(size_t meshPart = 0);

    virtual Box LocalBounds() const = 0;
    virtual Box WorldBounds() const;

    // Adds the draw calls for the current state; none if there is nothing to draw.
    virtual void AddCalls(const Camera& camera, std::vector<DrawCall>& calls) = 0;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override;
    void VisitMaterial(FieldVisitor& fields);  // for classes with a single material
    void VisitSorting(FieldVisitor& fields);
    void MarkBoundsDirty() { m_boundsMoveCount.reset(); }  // call when LocalBounds() changes
    // Creates the draw call for a mesh at the position of this object. `lightmapScaleOffset` maps the mesh's
    // lightmap coordinates to its part of the lightmap: scale x and y, offset x and y.
    DrawCall DrawCallFor(const Mesh& mesh, const Material& material,
                         const Vec4& lightmapScaleOffset = {1, 1, 0, 0}) const;

    std::vector<Ref<Material>> m_materials;

private:
    friend class RendererDrawSource;    // adds the draw calls of all renderers; in Renderer.cpp
    std::vector<bool> m_isOwnMaterial;  // for each material: whether OwnMaterial() has copied it
    bool m_onCanvas = false;            // the object or an ancestor has a RectTransform
    mutable Box m_bounds;
    // The transform's MoveCount() when m_bounds was computed; it changes with the position, rotation and
    // scale. Empty while m_bounds is dirty.
    mutable std::optional<uint32_t> m_boundsMoveCount;
};

// Draws a mesh.
class MeshRenderer final : public Renderer {
public:
    Vec2 lightmapScale{1}, lightmapOffset{0};  // the part of the lightmap that belongs to this mesh

    void SetMesh(Ref<Mesh> mesh);

    Box LocalBounds() const override;
    void AddCalls(const Camera& camera, std::vector<DrawCall>& calls) override;
    void VisitFields(FieldVisitor& fields) override;

private:
    Ref<Mesh> m_mesh;
};

// Draws a sprite in the scene, at 100 pixels per unit.
class SpriteRenderer final : public Renderer {
public:
    const Ref<Sprite>& GetSprite() const { return m_sprite; }
    void SetSprite(Ref<Sprite> sprite);
    const Colour& GetColour() const { return m_colour; }
    void SetColour(const Colour& colour);

    Box LocalBounds() const override;
    void AddCalls(const Camera& camera, std::vector<DrawCall>& calls) override;
    void VisitFields(FieldVisitor& fields) override;

private:
    Ref<Sprite> m_sprite;
    Colour m_colour;
    Ref<Mesh> m_mesh;  // null: must be rebuilt
};

}  // namespace Platform
