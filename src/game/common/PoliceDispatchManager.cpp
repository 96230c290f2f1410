#include "game/common/PoliceDispatchManager.h"

#include "client/GameHooks.h"
#include "events/game/EnterEvents.h"
#include "events/game/SkillEvents.h"

namespace QuarinGame {

using Platform::Bind;

// The team for the next search: an officer in each slot. "Vit" in names is the energy that the search costs.

PoliceDispatchManager::PoliceDispatchManager() {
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
    } else if (!m_freeEntries.empty()) {
        m_entries[m_freeEntries.back()] = {slot, officerId};
        m_freeEntries.pop_back();
    } else {
        m_entries.push_back({slot, officerId});
    }
    return true;
}
void PoliceDispatchManager::RemoveDispath(int32_t slot) {
    for (size_t i = 0; i < m_entries.size(); ++i) {
        if (m_entries[i].slot != slot || !m_entries[i].officer) continue;
        m_entries[i].officer = 0;  // The next new officer gets this entry, and so the same place in the list.
        m_freeEntries.push_back(i);
    }
}
void PoliceDispatchManager::Clear() {
    m_entries.clear();
    m_freeEntries.clear();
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
