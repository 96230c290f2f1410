#pragma once
#include <cstdint>
#include <map>
#include <vector>

#include "engine/kernel/Singleton.h"

namespace QuarinGame {

// The team of officers for the next search, which the player dispatches: up to four, each in a slot. It is
// kept until the game is closed.
class PoliceDispatchManager final : public EngineCore::Singleton<PoliceDispatchManager> {
public:
    PoliceDispatchManager();

    bool AddDispatch(int32_t slot, int64_t officerId);  // false if the officer is in the team already
    void RemoveDispath(int32_t slot);
    // In the order in which they were added, but a new officer takes the position of the last one removed.
    std::vector<int64_t> GetAllDispathOfficersID() const;
    std::map<int32_t, int64_t> GetAll() const;  // keys are slots
    void Clear();
    void ClearVitCost() { Total_vit_cost = 0; }

    double Total_time_s = 0;     // time limit of the search with this team, from the server's last reply
    int32_t Total_vit_cost = 0;  // energy that the search costs with this team

private:
    struct Entry {
        int32_t slot;
        int64_t officer;  // 0: removed
    };
    std::vector<Entry> m_entries;       // in the order that GetAllDispathOfficersID() returns
    std::vector<size_t> m_freeIndices;  // of removed officers in m_entries
};

}  // namespace QuarinGame
