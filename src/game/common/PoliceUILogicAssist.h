#pragma once
#include <map>
#include <string>
#include <vector>

#include "client/player/PlayerInfo.h"
#include "config/tables/OfficerTables.h"

namespace QuarinGame {

// Entry in a list of officers.
struct UIOfficerInfo {
    int32_t m_lvl = 0;  // 0: not employed
    const ConfOfficer* m_data = nullptr;
};

// Pages of the officers' window: all officers, then one page for each profession.
enum class ENUM_PAGE_TYPE {
    E_INVALID = -1,
    E_ALL,
    E_SPECIAL_POLICE,
    E_PATROL_MEN,
    E_INSPECTOR,
    E_BAU,  // behavioural analysis unit
    E_CSI,  // crime scene investigation
    E_FORENSIC
};

// Data of officers, from the tables and the player's record.
namespace PoliceUILogicAssist {
std::string GetQualityString(int32_t quality);  // from 1 ("N") to 4 ("SSR"); otherwise empty
std::string GetPoliceRankIcon(int32_t lvl);     // the badge for an officer's level
// A word that characterises an officer.
struct KeyWord {
    int32_t id = 0;
    std::string word;
};
std::vector<KeyWord> GetKeyWords(const std::vector<int32_t>& ids);  // unknown ids are skipped
// PlayerInfo::Officer is a shared pointer. It is null if the officer isn't employed.
PlayerInfo::Officer GetOfficerServerInfo(const ConfOfficer& officer);
// The order of all lists of officers: employed ones first, then those of higher quality, of a higher level,
// and with a lower id. Negative if a comes before b.
int OfficerCompare(const UIOfficerInfo& a, const UIOfficerInfo& b);
// Makes sorted list entries, with the levels that the player's officers have.
std::vector<UIOfficerInfo> TransformConf2UI(const std::vector<const ConfOfficer*>& rows);
std::vector<UIOfficerInfo> GetAllOfficers();
std::vector<UIOfficerInfo> GetOfficerByPoliceType(ENUM_POLICE_TYPE profession);
std::vector<UIOfficerInfo> GetOfficerByPageType(ENUM_PAGE_TYPE page);
// The props that the player "combines" to raise an officer to this level, or for level 1, to employ the
// officer. Null past the highest level.
const ConfCombineFormula* GetCombineInfo(const ConfOfficer& officer, int32_t lvl);
// Whether the props in the bag (counts by id) are enough for the officer's next level, or for level 1 if the
// officer isn't employed.
bool CanCombine(const ConfOfficer& officer, const std::map<int64_t, int32_t>& bag);
std::map<int64_t, int32_t> GetPlayerBag();  // counts by prop id
}  // namespace PoliceUILogicAssist

}  // namespace QuarinGame
