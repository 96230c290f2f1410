#include "game/search/RandomOutputCalculator.h"

#include <numeric>

#include "engine/kernel/ListUtil.h"

namespace QuarinGame {

RandomOutputCalculator::RandomOutputCalculator(int32_t sceneItemNum, const std::vector<int64_t>& drops)
    : m_outputPerTime(static_cast<size_t>(sceneItemNum)) {
    if (sceneItemNum == 0) return;
    std::vector<size_t> finds(m_outputPerTime.size());
    std::iota(finds.begin(), finds.end(), 0);
    auto mixed = drops;
    EngineCore::ListUtil::Shuffle(finds);
    EngineCore::ListUtil::Shuffle(mixed);
    // Both lists are shuffled, so handing out in turn is fair, also if some items get one drop more than
    // others.
    for (size_t i = 0; i < mixed.size(); ++i) m_outputPerTime[finds[i % finds.size()]].push_back(mixed[i]);
}

const std::vector<int64_t>& RandomOutputCalculator::GetRandomOutputItemIDByPickTime(int32_t pickTime) const {
    static const std::vector<int64_t> nothing;
    bool isFind = pickTime >= 0 && static_cast<size_t>(pickTime) < m_outputPerTime.size();
    return isFind ? m_outputPerTime[static_cast<size_t>(pickTime)] : nothing;
}

}  // namespace QuarinGame
