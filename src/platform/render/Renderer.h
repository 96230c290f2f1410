#pragma once
#include "platform/Component.h"
#include "platform/render/Camera.h"
#include "platform/render/Material.h"
#include "platform/render/Mesh.h"

namespace Platform {

struct DrawCall;

// Something on an object that cameras see.
class Renderer : public Component {
public:
    int sortingLayer = 0;  // "Default", "Front"
    int sortingOrder = 0;  // on a canvas, below 0: at its own place in the tree

    // Whoever changes it changes it for all that share it. A mesh of several parts has one for each.
    Ref<Material> SharedMaterial(size_t part = 0) const;
    void SetSharedMaterial(Ref<Material> material, size_t part = 0);
    // A copy for this renderer alone, made on first use; none when there is no material.
    Ref<Material> OwnMaterial(size_t part = 0);

    virtual Box LocalBounds() const = 0;
    virtual Box WorldBounds() const;

    // Its picture, as it is now; no call while there is none.
    virtual void AddCalls(const Camera& camera, std::vector<DrawCall>& calls) = 0;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override;
    void VisitMaterial(FieldVisitor& fields);  // of those with a single one
    void VisitSorting(FieldVisitor& fields);
    void MarkBounds() { m_boundsMoves = 0; }
    // The mesh as it stands here. Small ones become one draw with what looks like them.
    DrawCall CallOf(const Mesh& mesh, const Material& material, const Vec4& lightPlace = {1, 1, 0, 0}) const;

    std::vector<Ref<Material>> m_materials;

private:
    friend class RendererSource;
    std::vector<bool> m_own;
    bool m_onCanvas = false;
    mutable Box m_bounds;
    mutable uint64_t m_boundsMoves = 0;  // of the transform, when they were worked out, and 1
};

// A mesh in the scene.
class MeshRenderer final : public Renderer {
public:
    Vec2 lightmapScale{1}, lightmapOffset{0};

    void SetMesh(Ref<Mesh> mesh);

    Box LocalBounds() const override;
    void AddCalls(const Camera& camera, std::vector<DrawCall>& calls) override;
    void VisitFields(FieldVisitor& fields) override;

private:
    Ref<Mesh> m_mesh;
};

// A picture in the scene. A hundred of its pixels make one unit.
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
    Ref<Mesh> m_mesh;  // none: must be built
};

}  // namespace Platform
