#include "config/data/BigWorldData.h"

#include <algorithm>
#include <utility>

#include "platform/Clock.h"

using namespace Platform;

namespace QuarinGame {

REGISTER_COMPONENT(BigWorldGroupData)
REGISTER_COMPONENT(BigWorldModelData)

void BigWorldGroupData::VisitFields(FieldVisitor& fields) {
    fields("m_startPos", m_startPos);
    fields("m_endPos", m_endPos);
    fields("totalTime", totalTime);
    fields("m_EffectScale", m_EffectScale);
    fields("m_FuncPos", m_FuncPos);
}

void BigWorldGroupData::PlayEffect(std::vector<Ref<Material>> materials, Callback<void()> playOver) {
    childMat = std::move(materials);
    m_playOver = std::move(playOver);
    m_seconds = 0;
    m_isPlaying = true;
}

void BigWorldGroupData::Update() {
    if (!m_isPlaying) return;
    m_seconds += Clock::Delta();
    float progress = totalTime > 0 ? std::min(m_seconds / totalTime, 1.f) : 1;
    // "_Clamp" is the height down to which the building is coloured. It falls from m_endPos to m_startPos.
    for (auto& material : childMat)
        if (material) material->SetFloat("_Clamp", m_endPos + (m_startPos - m_endPos) * progress);
    if (progress < 1) return;
    m_isPlaying = false;
    std::exchange(m_playOver, {})();
}

}  // namespace QuarinGame
