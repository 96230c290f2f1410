#pragma once
#include "platform/render/ParticleSystem.h"

namespace KXGUI {

using Platform::Weak;

// Adapts all particle systems of an effect to the window that shows it: their size, sorting order and masks.
// Belongs on the root object of the effect.
class UIEffectScale final : public Platform::Component {
public:
    void SetScale(float scale);  // scales each particle, but not the distances between them
    // Scales the objects of the particle systems, and so particles and distances. Ignores z.
    void SetRealScale(const Platform::Vec3& scale);
    void SetSortingOrder(int order);  // below 0: drawn in hierarchy order with the canvas's graphics
    // Whether the masks of the window clip the particles. They can't clip particles with a sorting order of 0
    // or more, which are drawn apart from the window.
    void SetMaskable(bool maskable);
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void Awake() override;
    void OnEnable() override { UpdateMaterials(m_maskable); }
    void OnDisable() override { UpdateMaterials(false); }
    void OnParentChanged() override { UpdateMaterials(m_maskable); }

private:
    void ApplySettings();
    void UpdateMaterials(bool maskable);

    // A particle system, with its settings before this component changed them.
    struct ScaleInfo {
        Weak<Platform::ParticleSystem> system;
        float mOriginalScale;               // startSize
        Platform::Vec3 mOriginalRealScale;  // local scale of its object
        Platform::Ref<Platform::Material> originalMaterial;
    };
    std::vector<ScaleInfo> mScaleInfoArray;
    float mSize = 1;  // see SetScale()
    // Sorting order of all particle systems. -1 in the prefab: each keeps its own until SetSortingOrder().
    int m_order = -1;
    bool m_maskable = false;
    Platform::Vec3 m_realScale{1};
};

// Stores the sorting order of an effect. In some prefabs, a canvas on the same object defines it instead. The
// canvas has no other purpose, so this component copies its order and destroys it.
class UIEffectCanvas final : public Platform::Component {
public:
    int CustomSortOrder = 0;  // GameUIEffect applies it to the particles.
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void OnEnable() override;
};

// Sets the scale of each child object to its scale in the prefab times `scale`.
class ParticleScale final : public Platform::Component {
public:
    Platform::Vec3 scale{0};  // must be set, since 0 hides the children
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void Awake() override;
    void OnEnable() override;

private:
    // Each child with its scale in the prefab.
    std::vector<std::pair<Weak<Platform::Transform>, Platform::Vec3>> m_originalScales;
};

// Makes particles ignore the time scale, so that they move while the game is paused.
class ParticleUnscaledTime final : public Platform::Component {
protected:
    void Awake() override;
};

}  // namespace KXGUI
