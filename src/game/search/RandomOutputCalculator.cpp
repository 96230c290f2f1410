#include "game/search/RandomOutputCalculator.h"

#include <numeric>

#include "engine/kernel/ListUtil.h"

namespace QuarinGame {

RandomOutputCalculator::RandomOutputCalculator(int32_t sceneItemNum, const std::vector<int64_t>& drops)
    : m_outputPerTime(static_cast<size_t>(sceneItemNum)) {
    if (sceneItemNum == 0) return;
    std::vector<size_t> finds(m_outputPerTime.size());  // indices of m_outputPerTime
    std::iota(finds.begin(), finds.end(), 0);
    auto shuffledDrops = drops;
    EngineCore::ListUtil::Shuffle(finds);
    EngineCore::ListUtil::Shuffle(shuffledDrops);
    for (size_t i = 0; i < shuffledDrops.size(); ++i)
        m_outputPerTime[finds[i % finds.size()]].push_back(shuffledDrops[i]);
}

const std::vector<int64_t>& RandomOutputCalculator::GetRandomOutputItemIDByPickTime(int32_t pickTime) const {
    static const std::vector<int64_t> nothing;
    bool isValid = pickTime >= 0 && static_cast<size_t>(pickTime) < m_outputPerTime.size();
    return isValid ? m_outputPerTime[static_cast<size_t>(pickTime)] : nothing;
}

}  // namespace QuarinGame
