#pragma once
#include <cstdint>
#include <map>
#include <vector>

#include "engine/kernel/Singleton.h"

namespace QuarinGame {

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

}  // namespace QuarinGame
