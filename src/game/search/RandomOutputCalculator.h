#pragma once
#include <cstdint>
#include <vector>

namespace QuarinGame {

// Spreads what a scene drops over its finds, by chance: with the last find each thing was handed out once.
class RandomOutputCalculator {
public:
    // What drops twice stands twice in the list.
    RandomOutputCalculator(int32_t sceneItemNum, const std::vector<int64_t>& drops);

    const std::vector<int64_t>& GetRandomOutputItemIDByPickTime(int32_t pickTime) const;  // 0: the first find

private:
    std::vector<std::vector<int64_t>> m_outputPerTime;
};

}  // namespace QuarinGame
