#include "game/common/PoliceUILogicAssist.h"

#include <algorithm>

#include "client/services/LocalizeModule.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/ServiceTables.h"

namespace QuarinGame::PoliceUILogicAssist {

std::string GetQualityString(int32_t quality) {
    constexpr const char* names[] = {"N", "R", "SR", "SSR"};
    return quality >= 1 && quality <= 4 ? names[quality - 1] : "";
}
std::string GetPoliceRankIcon(int32_t lvl) {
    // Officers who aren't employed have level 0. They get the badge of level 1.
    auto* row = ConfPoliceRankIcon::Get(std::max(lvl, 1));
    return row ? row->icon : "";
}
// Key words are traits of officers.
std::vector<KeyWord> GetKeyWords(const std::vector<int32_t>& ids) {
    std::vector<KeyWord> words;
    for (auto id : ids)
        if (auto* row = ConfKeyWords::Get(id)) words.push_back({id, LocalizeModule::GetString(row->word)});
    return words;
}
PlayerInfo::Officer GetOfficerServerInfo(const ConfOfficer& officer) {
    auto player = GlobalInfo::MY_PLAYER_INFO();
    return player ? player->GetOfficerInfo(officer.id) : nullptr;
}

int OfficerCompare(const UIOfficerInfo& a, const UIOfficerInfo& b) {
    auto sortKey = [](auto& officer) { return ConfOfficer::SortKey(officer.m_data->id, officer.m_lvl); };
    if (sortKey(a) < sortKey(b)) return -1;
    return sortKey(b) < sortKey(a) ? 1 : 0;
}
std::vector<UIOfficerInfo> TransformConf2UI(const std::vector<const ConfOfficer*>& rows) {
    std::vector<UIOfficerInfo> officers;
    for (auto* row : rows) {
        auto employed = GetOfficerServerInfo(*row);
        officers.push_back({employed ? employed->level() : 0, row});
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
    // Page 0 is E_ALL. The other pages have the order of the professions, which begin at 0.
    return GetOfficerByPoliceType(static_cast<ENUM_POLICE_TYPE>(static_cast<int>(page) - 1));
}

// The player "combines" props to employ an officer (level 1), and to raise the officer's level. The formula
// lists the props for the given level.
const ConfCombineFormula* GetCombineInfo(const ConfOfficer& officer, int32_t lvl) {
    int64_t formula = officer.FormulaTo(lvl);
    return formula > 0 ? ConfCombineFormula::Get(formula) : nullptr;
}

// Whether the props in the bag are enough for the officer's next level.
bool CanCombine(const ConfOfficer& officer, const std::map<int64_t, int32_t>& bag) {
    auto employed = GetOfficerServerInfo(officer);
    auto* formula = GetCombineInfo(officer, (employed ? employed->level() : 0) + 1);
    if (!formula) return false;
    auto ingredients = formula->Ingredients();
    return std::all_of(ingredients.begin(), ingredients.end(), [&](auto& required) {
        auto owned = bag.find(required.prop);
        return (owned == bag.end() ? 0 : owned->second) >= required.count;
    });
}
std::map<int64_t, int32_t> GetPlayerBag() {
    std::map<int64_t, int32_t> bag;
    if (auto player = GlobalInfo::MY_PLAYER_INFO())
        for (auto& [id, prop] : player->Bag_infos()) bag[id] = prop.count;
    return bag;
}

}  // namespace QuarinGame::PoliceUILogicAssist
