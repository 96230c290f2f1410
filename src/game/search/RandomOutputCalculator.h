#pragma once
#include <cstdint>
#include <vector>

namespace QuarinGame {

// Distributes the drops of a search randomly over the items to be found, so that the player has got each drop
// once when all items are found.
class RandomOutputCalculator {
public:
    // The list can contain the same prop several times.
    RandomOutputCalculator(int32_t sceneItemNum, const std::vector<int64_t>& drops);

    // The drops of one find. `pickTime` is the number of items found before it.
    const std::vector<int64_t>& GetRandomOutputItemIDByPickTime(int32_t pickTime) const;

private:
    std::vector<std::vector<int64_t>> m_outputPerTime;  // the drops of each find
};

}  // namespace QuarinGame
