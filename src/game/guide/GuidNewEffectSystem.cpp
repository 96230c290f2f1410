#include "game/guide/GuidNewEffectSystem.h"

#include "events/game/GuidEvents.h"
#include "platform/Log.h"

namespace QuarinGame {

using namespace Platform;
namespace Guid = GameEvents::UI_Guid_Event;

static constexpr int64_t firstOfMask = 10000, hand = 20000;

void GuidNewEffectSystem::OnInit() {
    PreLoadEffect(hand, "UI_xinshouyindao_shou.prefab");
    Guid::OnLoadEffect += Bind<&GuidNewEffectSystem::OnLoadEffect>(this);
    Guid::OnRemoveEffect += Bind<&GuidNewEffectSystem::OnRemoveEffect>(this);
    Guid::OnClearMaskEffect += Bind<&GuidNewEffectSystem::OnRemoveMaskEffect>(this);
    Guid::OnClearGuid += Bind<&GuidNewEffectSystem::OnClearGuid>(this);
}

Weak<GameUIEffect> GuidNewEffectSystem::PreLoadEffect(int64_t effectID, const std::string& resName) {
    auto effect = AddChild<GameUIEffect>();
    effect->gameObject()->SetName(std::to_string(effectID));
    effect->SetEffectPrefabName(resName);
    m_allEffect[effectID] = effect;
    effect->gameObject()->SetSiblingIndex(1);  // behind the hand, which is created first
    return effect;
}

// The asset name only counts when an effect is created. Later calls with the same id reuse the effect.
void GuidNewEffectSystem::OnLoadEffect(int64_t effectID, const std::string& resName, const Vec2& pos,
                                       const Vec2& scale, float rotation) {
    auto known = m_allEffect.find(effectID);
    auto effect = known == m_allEffect.end() ? PreLoadEffect(effectID, resName) : known->second;
    effect->Widget()->SetAnchoredPosition(pos);
    effect->Widget()->SetLocalScale({scale, 1});
    effect->Widget()->SetLocalEuler({0, 0, rotation});
    effect->SetVisible(true);
}

std::optional<GuidCoverage::Hand> GuidNewEffectSystem::PointingHand() const {
    auto known = m_allEffect.find(hand);
    if (known == m_allEffect.end() || !known->second->CachedVisible()) return {};
    auto place = known->second->Widget();
    return GuidCoverage::Hand{place->AnchoredPosition(), place->LocalEuler().z};
}

void GuidNewEffectSystem::OnRemoveEffect(int64_t effectID, bool isDestory) {
    auto known = m_allEffect.find(effectID);
    if (known == m_allEffect.end()) return;
    if (!isDestory) return known->second->SetVisible(false);
    DebugUtil::Log("remove single   === ", effectID);
    for (int i = ChildCount(); i--;)
        if (GetChild<GameUIEffect>(i) == known->second) RemoveChildByIndex(i);
    m_allEffect.erase(known);
}

void GuidNewEffectSystem::OnRemoveMaskEffect(bool isDestory) {
    for (auto& [effectID, effect] : std::map(m_allEffect))
        if (effectID >= firstOfMask) OnRemoveEffect(effectID, isDestory);
}
void GuidNewEffectSystem::OnClearGuid() {
    for (auto& [effectID, effect] : m_allEffect) effect->SetVisible(false);
}

}  // namespace QuarinGame
