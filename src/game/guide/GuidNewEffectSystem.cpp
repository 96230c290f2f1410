#include "game/guide/GuidNewEffectSystem.h"

#include "events/game/GuidEvents.h"
#include "platform/Log.h"

namespace QuarinGame {

using namespace Platform;
namespace Guid = GameEvents::UI_Guid_Event;  // The tutorial is called "guide" or "guid" in names.

// The tutorial darkens the screen with a mask, which has holes over what the player should tap. This class
// shows the effects of the tutorial, such as frames around the holes, and a hand that points at them.

// Effect ids. The hand and all other effects from firstMaskEffect on are hidden together with the mask.
static constexpr int64_t firstMaskEffect = 10000, handEffect = 20000;

void GuidNewEffectSystem::OnInit() {
    PreLoadEffect(handEffect, "UI_xinshouyindao_shou.prefab");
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
    // Draw the new effect behind all others, so that the hand stays in front. Child 0 is not an effect but
    // the template from which AddChild() makes them.
    effect->gameObject()->SetSiblingIndex(1);
    return effect;
}

// The asset name only counts when an effect is created. Later calls with the same id reuse the effect.
void GuidNewEffectSystem::OnLoadEffect(int64_t effectID, const std::string& resName, const Vec2& pos,
                                       const Vec2& scale, float rotation) {
    auto found = m_allEffect.find(effectID);
    auto effect = found == m_allEffect.end() ? PreLoadEffect(effectID, resName) : found->second;
    effect->Widget()->SetAnchoredPosition(pos);
    effect->Widget()->SetLocalScale({scale, 1});
    effect->Widget()->SetLocalEuler({0, 0, rotation});
    effect->SetVisible(true);
}

std::optional<GuidCoverage::Hand> GuidNewEffectSystem::PointingHand() const {
    auto found = m_allEffect.find(handEffect);
    if (found == m_allEffect.end() || !found->second->CachedVisible()) return {};
    auto rect = found->second->Widget();
    return GuidCoverage::Hand{rect->AnchoredPosition(), rect->LocalEuler().z};
}

void GuidNewEffectSystem::OnRemoveEffect(int64_t effectID, bool destroy) {
    auto found = m_allEffect.find(effectID);
    if (found == m_allEffect.end()) return;
    if (!destroy) return found->second->SetVisible(false);
    DebugUtil::Log("remove single   === ", effectID);
    for (int i = ChildCount(); i--;)
        if (GetChild<GameUIEffect>(i) == found->second) RemoveChildByIndex(i);
    m_allEffect.erase(found);
}

void GuidNewEffectSystem::OnRemoveMaskEffect(bool destroy) {
    for (auto& [effectID, effect] : std::map(m_allEffect))  // a copy, as effects are removed
        if (effectID >= firstMaskEffect) OnRemoveEffect(effectID, destroy);
}
void GuidNewEffectSystem::OnClearGuid() {
    for (auto& [effectID, effect] : m_allEffect) effect->SetVisible(false);
}

}  // namespace QuarinGame
