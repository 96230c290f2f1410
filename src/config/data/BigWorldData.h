#pragma once
#include <vector>

#include "platform/Component.h"
#include "platform/render/Material.h"

namespace QuarinGame {

// A component of buildings on the city map. When the player unlocks the building, it animates the change from
// grey to coloured, from the roof down.
class BigWorldGroupData final : public Platform::Component {
public:
    // The height down to which the building is coloured: 0 is the ground, 1 the roof. Despite their names,
    // the animation runs from m_endPos to m_startPos.
    float m_startPos = 0, m_endPos = 0;
    float totalTime = 5;  // in seconds
    // The city shows an effect after the animation. These are its scale, and its position relative to the
    // building.
    Platform::Vec3 m_EffectScale{1}, m_FuncPos{0};

    // Animates the building's materials, then calls playOver, which may destroy this component.
    void PlayEffect(std::vector<Platform::Ref<Platform::Material>> materials,
                    Platform::Callback<void()> playOver);
    bool IsPlaying() const { return m_isPlaying; }

    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void Update() override;

private:
    std::vector<Platform::Ref<Platform::Material>> childMat;  // the animated materials
    Platform::Callback<void()> m_playOver;
    bool m_isPlaying = false;
    float m_seconds = 0;  // since the animation started
};

// A component of each model in such a building.
class BigWorldModelData final : public Platform::Component {
public:
    float maxHei = 0;  // height of the model, which the animated material needs

    void VisitFields(Platform::FieldVisitor& fields) override { fields("maxHei", maxHei); }
};

}  // namespace QuarinGame
