#include "game/common/PoliceUILogicAssist.h"

#include <algorithm>
#include <sstream>

#include "client/Above.h"
#include "client/services/LocalizeModule.h"
#include "client/session/GlobalInfo.h"
#include "config/local/PlayerPrefTool.h"
#include "config/tables/ServiceTables.h"
#include "events/game/EnterEvents.h"
#include "events/game/SkillEvents.h"
#include "platform/system/Preferences.h"

namespace QuarinGame {

using Platform::Bind;

namespace PoliceUILogicAssist {

std::string GetQualityString(int32_t quality) {
    constexpr const char* names[] = {"N", "R", "SR", "SSR"};
    return quality >= 1 && quality <= 4 ? names[quality - 1] : "";
}
std::string GetPoliceRankIcon(int32_t lvl) {
    auto* row = ConfPoliceRankIcon::Get(std::max(lvl, 1));
    return row ? row->icon : "";
}
std::vector<std::string> GetKeyWords(const ConfOfficer& officer) {
    std::vector<std::string> words;
    for (auto id : officer.features)
        if (auto* row = ConfKeyWords::Get(id)) words.push_back(LocalizeModule::GetString(row->word));
    return words;
}
PlayerInfo::Officer GetOfficerServerInfo(const ConfOfficer& officer) {
    auto player = GlobalInfo::MY_PLAYER_INFO();
    return player ? player->GetOfficerInfo(officer.id) : nullptr;
}

int OfficerCompare(const UIOfficerInfo& a, const UIOfficerInfo& b) {
    auto place = [](auto& o) { return ConfOfficer::Place(o.m_data->id, o.m_lvl); };
    return place(a) < place(b) ? -1 : place(b) < place(a);
}
std::vector<UIOfficerInfo> TransformConf2UI(const std::vector<const ConfOfficer*>& rows) {
    std::vector<UIOfficerInfo> officers;
    for (auto* row : rows) {
        auto own = GetOfficerServerInfo(*row);
        officers.push_back({own ? own->level() : 0, row});
    }
    std::sort(officers.begin(), officers.end(), [](auto& a, auto& b) { return OfficerCompare(a, b) < 0; });
    return officers;
}
std::vector<UIOfficerInfo> GetAllOfficers() { return TransformConf2UI(ConfOfficer::Array()); }
std::vector<UIOfficerInfo> GetOfficerByPoliceType(ENUM_POLICE_TYPE profession) {
    std::vector<const ConfOfficer*> rows;
    for (auto* row : ConfOfficer::Array())
        if (row->profession == static_cast<int>(profession)) rows.push_back(row);
    return TransformConf2UI(rows);
}
std::vector<UIOfficerInfo> GetOfficerByPageType(ENUM_PAGE_TYPE page) {
    if (page == ENUM_PAGE_TYPE::E_ALL) return GetAllOfficers();
    return GetOfficerByPoliceType(static_cast<ENUM_POLICE_TYPE>(static_cast<int>(page) - 1));
}

const ConfCombineFormula* GetCombineInfo(const ConfOfficer& officer, int32_t lvl) {
    int64_t formula = officer.FormulaTo(lvl);
    return formula > 0 ? ConfCombineFormula::Get(formula) : nullptr;
}

bool CanCombine(const ConfOfficer& officer, const std::map<int64_t, int32_t>& bag) {
    auto own = GetOfficerServerInfo(officer);
    auto* f = GetCombineInfo(officer, (own ? own->level() : 0) + 1);
    if (!f) return false;
    auto ingredients = f->Ingredients();
    return std::all_of(ingredients.begin(), ingredients.end(), [&](auto& wanted) {
        auto held = bag.find(wanted.prop);
        return (held == bag.end() ? 0 : held->second) >= wanted.count;
    });
}
std::map<int64_t, int32_t> OwnBag() {
    std::map<int64_t, int32_t> bag;
    if (auto player = GlobalInfo::MY_PLAYER_INFO())
        for (auto& [id, prop] : player->Bag_infos()) bag[id] = prop.count;
    return bag;
}

}  // namespace PoliceUILogicAssist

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
static std::string LastTeam() { return PlayerPrefTool::OfThisPlayer("LastTeam_"); }
void PoliceDispatchManager::Remember() const {
    std::string officers;
    for (int64_t id : GetAllDispathOfficersID()) officers += std::to_string(id) + " ";
    Platform::Preferences::Set(LastTeam(), officers);
}
void PoliceDispatchManager::Recall() {
    auto player = GlobalInfo::MY_PLAYER_INFO();
    std::istringstream officers(Platform::Preferences::Text(LastTeam()).value_or(""));
    int32_t slot = 0;
    for (int64_t id; player && officers >> id;)
        if (player->GetOfficerInfo(id)) AddDispatch(slot++, id);
    if (slot == 0 && player && !player->Officer_infos().empty())
        AddDispatch(0, player->Officer_infos().front()->officerid());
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

int64_t SkillTools::GetSkillIdByLevel(const ConfOfficer& officer, int32_t level) {
    return officer.SkillAt(level >= 1 && level <= ConfOfficer::highestLevel ? level
                                                                            : ConfOfficer::highestLevel);
}

bool SkillUtil::GetCurLevelSkillIconAndDesc(int64_t officerId, int32_t lvl, std::string& icon,
                                            std::string& desc) {
    icon = desc = "";
    auto* officer = ConfOfficer::Get(officerId);
    if (!officer || lvl < 0 || lvl > 10) return false;
    auto* skill = ConfSkill::Get(SkillTools::GetSkillIdByLevel(*officer, std::max(lvl, 1)));
    if (!skill) return false;
    icon = skill->icon;
    desc = LocalizeModule::GetString(skill->descs);
    return true;
}
std::string SkillUtil::GetTimeAndCost(const ConfOfficer& officer, int32_t level) {
    return LocalizeModule::GetString("officer.team", {officer.SecondsAt(level), officer.EnergyAt(level)});
}
std::string SkillUtil::GetNextGain(const ConfOfficer& officer, int32_t level) {
    auto skillAt = [&](int32_t at) {
        std::string icon, skill;
        GetCurLevelSkillIconAndDesc(officer.id, at, icon, skill);
        return skill;
    };
    auto skill = skillAt(level + 1);
    if (level < 1) return skill + "\n" + GetTimeAndCost(officer, 1);
    auto gain =
        LocalizeModule::GetString("officer.next", {officer.SecondsAt(level + 1), officer.SecondsAt(level)});
    return skill == skillAt(level) ? gain : gain + "\n" + skill;
}

}  // namespace QuarinGame
