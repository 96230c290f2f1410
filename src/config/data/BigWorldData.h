#pragma once
#include <vector>

#include "platform/Component.h"
#include "platform/render/Material.h"

namespace QuarinGame {

// On a building of the city map: animates the change to its new look when it is unlocked.
class BigWorldGroupData final : public Platform::Component {
public:
    float m_startPos = 0, m_endPos = 0;  // "_Clamp" of the materials moves from m_endPos to m_startPos
    float totalTime = 5;                 // in seconds
    Platform::Vec3 m_EffectScale{1}, m_FuncPos{0};  // of the effect that follows the animation

    // playOver may destroy this component.
    void PlayEffect(std::vector<Platform::Ref<Platform::Material>> materials,
                    Platform::Callback<void()> playOver);
    bool IsPlaying() const { return m_isPlaying; }

    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void Update() override;

private:
    std::vector<Platform::Ref<Platform::Material>> childMat;
    Platform::Callback<void()> m_playOver;
    bool m_isPlaying = false;
    float m_seconds = 0;  // since the animation started
};

// On each model of such a building.
class BigWorldModelData final : public Platform::Component {
public:
    float maxHei = 0;  // height of the model, for the material of the animation

    void VisitFields(Platform::FieldVisitor& fields) override { fields("maxHei", maxHei); }
};

}  // namespace QuarinGame
