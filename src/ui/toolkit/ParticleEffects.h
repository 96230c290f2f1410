#pragma once
#include "platform/render/ParticleSystem.h"

namespace KXGUI {

using Platform::Weak;

// Fits the particles below it into a window: their size, their order among the windows, and the masks around
// them.
class UIEffectScale final : public Platform::Component {
public:
    void SetScale(float scale);
    void SetRealScale(const Platform::Vec3& scale);  // of their objects, in x and y
    void SetSortingOrder(int order);                 // below 0: at their place in the canvas
    void SetMaskable(bool maskable);                 // cut by the masks around it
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

// Gives an effect its order among the windows: that of the canvas beside it, which goes at once.
class UIEffectCanvas final : public Platform::Component {
public:
    int CustomSortOrder = 0;
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void OnEnable() override;
};

// Scales the children of its object, from how they were authored, each time it is switched on.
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

// Its particles fly on while the game's time stands still.
class ParticleUnscaledTime final : public Platform::Component {
protected:
    void Awake() override;
};

}  // namespace KXGUI
