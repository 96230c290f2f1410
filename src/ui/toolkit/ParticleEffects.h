#pragma once
#include "platform/render/ParticleSystem.h"

namespace KXGUI {

using Platform::Weak;

// Adapts the particle systems below it to a window: their size, sorting order and masks.
class UIEffectScale final : public Platform::Component {
public:
    void SetScale(float scale);
    void SetRealScale(const Platform::Vec3& scale);  // of their objects; z is ignored
    void SetSortingOrder(int order);                 // below 0: by their place in the canvas
    void SetMaskable(bool maskable);                 // whether enclosing masks clip them
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void Awake() override;
    void OnEnable() override { Mask(m_maskable); }
    void OnDisable() override { Mask(false); }
    void OnParentChanged() override { Mask(m_maskable); }

private:
    void Apply();
    void Mask(bool cut);

    struct ScaleInfo {
        Weak<Platform::ParticleSystem> system;
        float mOriginalScale;
        Platform::Vec3 mOriginalRealScale;
        Platform::Ref<Platform::Material> originalMaterial;
    };
    std::vector<ScaleInfo> mScaleInfoArray;
    float mSize = 1;
    int m_order = -1;
    bool m_maskable = false;
    Platform::Vec3 m_realScale{1};
};

// Stores the sorting order of the canvas on its object, and removes the canvas.
class UIEffectCanvas final : public Platform::Component {
public:
    int CustomSortOrder = 0;
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void OnEnable() override;
};

// Scales the children of its object, relative to their authored scale.
class ParticleScale final : public Platform::Component {
public:
    Platform::Vec3 scale{0};
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void Awake() override;
    void OnEnable() override;

private:
    std::vector<std::pair<Weak<Platform::Transform>, Platform::Vec3>> m_authored;
};

// Makes particles ignore the time scale, so that they move while the game is paused.
class ParticleUnscaledTime final : public Platform::Component {
protected:
    void Awake() override;
};

}  // namespace KXGUI
