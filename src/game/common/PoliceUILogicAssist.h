#pragma once
#include <map>
#include <string>
#include <vector>

#include "client/player/PlayerInfo.h"
#include "config/tables/OfficerTables.h"

namespace QuarinGame {

// An officer in a list: one whom the player has, or could employ.
struct UIOfficerInfo {
    int32_t m_lvl = 0;  // 0: not employed
    const ConfOfficer* m_data = nullptr;
};

// Pages 1 to 6 show one profession each.
enum class ENUM_PAGE_TYPE {
    E_INVALID = -1,
    E_ALL,
    E_SPECIAL_POLICE,
    E_PATROL_MEN,
    E_INSPECTOR,
    E_BAU,
    E_CSI,
    E_FORENSIC
};

// What the table and the player's record say of officers.
namespace PoliceUILogicAssist {
std::string GetQualityString(int32_t quality);
std::string GetPoliceRankIcon(int32_t lvl);
struct KeyWord {
    int32_t id = 0;
    std::string word;
};
std::vector<KeyWord> GetKeyWords(const std::vector<int32_t>& ids);     // also of what a phase calls for
PlayerInfo::Officer GetOfficerServerInfo(const ConfOfficer& officer);  // none: not employed
// Lists of them, in this order: employed before not employed, then by quality, level and id.
int OfficerCompare(const UIOfficerInfo& a, const UIOfficerInfo& b);  // below 0: a comes first
std::vector<UIOfficerInfo> TransformConf2UI(const std::vector<const ConfOfficer*>& rows);
std::vector<UIOfficerInfo> GetAllOfficers();
std::vector<UIOfficerInfo> GetOfficerByPoliceType(ENUM_POLICE_TYPE profession);
std::vector<UIOfficerInfo> GetOfficerByPageType(ENUM_PAGE_TYPE page);
// What it takes to reach a level; 1 is to be employed. None past the last one.
const ConfCombineFormula* GetCombineInfo(const ConfOfficer& officer, int32_t lvl);
// Whether the officer can be employed, or promoted, with these props.
bool CanCombine(const ConfOfficer& officer, const std::map<int64_t, int32_t>& bag);
std::map<int64_t, int32_t> OwnBag();
}  // namespace PoliceUILogicAssist

}  // namespace QuarinGame
