#include "game/common/PoliceDispatchManager.h"

#include "client/GameHooks.h"
#include "events/game/EnterEvents.h"
#include "events/game/SkillEvents.h"

namespace QuarinGame {

using Platform::Bind;

// The team for the next search. m_entries lists the officers with their slots, but not in the order of the
// slots: a new officer takes the place of the last one removed. "Vit" in names means energy.

PoliceDispatchManager::PoliceDispatchManager() {
    // The tutorial empties the team with this event, and the login with the hook below.
    GameEvents::UIEvents::UI_Enter_Event::OnClearDispatchPoclie += Bind<&PoliceDispatchManager::Clear>(this);
    // While this skill works, searches cost no energy.
    GameEvents::Skill_Event::OnUnlimitedVitSkillStart += Bind<&PoliceDispatchManager::ClearVitCost>(this);
}
static const AtStart setHooks([] {
    GameHooks::Officers::ClearDispatch = Bind([] { PoliceDispatchManager::Instance().Clear(); });
});

bool PoliceDispatchManager::AddDispatch(int32_t slot, int64_t officerId) {
    Entry* replaced = nullptr;  // the entry of the officer who is in this slot now
    for (auto& entry : m_entries) {
        if (entry.officer == officerId) return false;  // already in the team
        if (entry.officer && entry.slot == slot) replaced = &entry;
    }
    if (replaced) {
        replaced->officer = officerId;
    } else if (!m_freeIndices.empty()) {
        m_entries[m_freeIndices.back()] = {slot, officerId};
        m_freeIndices.pop_back();
    } else {
        m_entries.push_back({slot, officerId});
    }
    return true;
}
void PoliceDispatchManager::RemoveDispath(int32_t slot) {
    for (size_t i = 0; i < m_entries.size(); ++i) {
        if (m_entries[i].slot != slot || !m_entries[i].officer) continue;
        m_entries[i].officer = 0;  // keeps the place for the next new officer
        m_freeIndices.push_back(i);
    }
}
void PoliceDispatchManager::Clear() {
    m_entries.clear();
    m_freeIndices.clear();
}
std::vector<int64_t> PoliceDispatchManager::GetAllDispathOfficersID() const {
    std::vector<int64_t> officers;
    for (auto& entry : m_entries)
        if (entry.officer) officers.push_back(entry.officer);
    return officers;
}
std::map<int32_t, int64_t> PoliceDispatchManager::GetAll() const {
    std::map<int32_t, int64_t> officers;
    for (auto& entry : m_entries)
        if (entry.officer) officers[entry.slot] = entry.officer;
    return officers;
}

}  // namespace QuarinGame
