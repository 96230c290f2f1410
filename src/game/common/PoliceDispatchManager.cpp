#include "game/common/PoliceDispatchManager.h"

#include "client/Above.h"
#include "events/game/EnterEvents.h"
#include "events/game/SkillEvents.h"

namespace QuarinGame {

using Platform::Bind;

PoliceDispatchManager::PoliceDispatchManager() {
    GameEvents::UIEvents::UI_Enter_Event::OnClearDispatchPoclie += Bind<&PoliceDispatchManager::Clear>(this);
    GameEvents::Skill_Event::OnUnlimitedVitSkillStart += Bind<&PoliceDispatchManager::ClearVitCost>(this);
}
static const AtStart serve([] {
    Above::Officers::ClearDispatch = Bind(nullptr, [] { PoliceDispatchManager::Instance().Clear(); });
});

bool PoliceDispatchManager::AddDispatch(int32_t slot, int64_t officerId) {
    Place* standing = nullptr;
    for (auto& place : m_places) {
        if (place.officer == officerId) return false;
        if (place.officer && place.slot == slot) standing = &place;
    }
    if (standing) {
        standing->officer = officerId;
    } else if (!m_emptied.empty()) {
        m_places[m_emptied.back()] = {slot, officerId};
        m_emptied.pop_back();
    } else {
        m_places.push_back({slot, officerId});
    }
    return true;
}
void PoliceDispatchManager::RemoveDispath(int32_t slot) {
    for (size_t i = 0; i < m_places.size(); ++i) {
        if (m_places[i].slot != slot || !m_places[i].officer) continue;
        m_places[i].officer = 0;
        m_emptied.push_back(i);
    }
}
void PoliceDispatchManager::Clear() {
    m_places.clear();
    m_emptied.clear();
}
std::vector<int64_t> PoliceDispatchManager::GetAllDispathOfficersID() const {
    std::vector<int64_t> officers;
    for (auto& place : m_places)
        if (place.officer) officers.push_back(place.officer);
    return officers;
}
std::map<int32_t, int64_t> PoliceDispatchManager::GetAll() const {
    std::map<int32_t, int64_t> officers;
    for (auto& place : m_places)
        if (place.officer) officers[place.slot] = place.officer;
    return officers;
}

}  // namespace QuarinGame
