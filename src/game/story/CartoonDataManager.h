#pragma once
#include <map>
#include <memory>

#include "config/data/SideGameData.h"
#include "engine/kernel/Singleton.h"

namespace QuarinGame {

// The levels of the comic puzzles.
class CartoonDataManager final : public EngineCore::Singleton<CartoonDataManager> {
public:
    using Record = std::shared_ptr<const CartoonItemJson>;

    void AddData(const Record& record) { m_dict[record->Item_id] = record; }
    Record GetData(int64_t level) const;  // null if the level doesn't exist
    void RemoveData(int32_t level) { m_dict.erase(level); }

private:
    std::map<int64_t, Record> m_dict;
};

}  // namespace QuarinGame
