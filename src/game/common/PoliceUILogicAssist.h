#pragma once
#include <map>
#include <string>
#include <vector>

#include "client/player/PlayerInfo.h"
#include "config/tables/OfficerTables.h"
#include "engine/kernel/Singleton.h"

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
std::vector<std::string> GetKeyWords(const ConfOfficer& officer);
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

// Who goes to the next search, slot by slot.
class PoliceDispatchManager final : public EngineCore::Singleton<PoliceDispatchManager> {
public:
    PoliceDispatchManager();

    bool AddDispatch(int32_t slot, int64_t officerId);  // false when the officer stands in a slot already
    void RemoveDispath(int32_t slot);
    // In the order of filling. Who comes after others left takes the place that was emptied last.
    std::vector<int64_t> GetAllDispathOfficersID() const;
    std::map<int32_t, int64_t> GetAll() const;  // officers by slot
    void Clear();
    // The team that sets out is the first choice for the next search, also after a restart.
    void Remember() const;
    void Recall();  // without one, the first officer
    void ClearVitCost() { Total_vit_cost = 0; }

    double Total_time_s = 0;  // what the server quoted for them
    int32_t Total_vit_cost = 0;

private:
    struct Place {
        int32_t slot;
        int64_t officer;  // 0: emptied
    };
    std::vector<Place> m_places;
    std::vector<size_t> m_emptied;  // the last one is filled first
};

// An officer's skill by level.
namespace SkillTools {
int64_t GetSkillIdByLevel(const ConfOfficer& officer, int32_t level);  // past the last level: the last skill
}
namespace SkillUtil {
bool GetCurLevelSkillIconAndDesc(int64_t officerId, int32_t lvl, std::string& icon, std::string& desc);
// What a search gains by this officer, and what it costs.
std::string GetTimeAndCost(const ConfOfficer& officer, int32_t level);
// What gets better with the level that follows this one; the first one is that of whoever joins.
std::string GetNextGain(const ConfOfficer& officer, int32_t level);
}  // namespace SkillUtil

}  // namespace QuarinGame
