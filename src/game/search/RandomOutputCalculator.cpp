#include "game/search/RandomOutputCalculator.h"

#include "engine/kernel/StringUtils.h"

namespace QuarinGame {

RandomOutputCalculator::RandomOutputCalculator(int32_t sceneItemNum, const std::vector<int64_t>& drops)
    : m_outputPerTime(static_cast<size_t>(sceneItemNum)) {
    if (sceneItemNum == 0) return;
    // One after the other, in rounds: so what is left over comes to finds chosen by chance.
    auto finds = EngineCore::GetRandomList(sceneItemNum);
    size_t given = 0;
    for (int drop : EngineCore::GetRandomList(static_cast<int>(drops.size())))
        m_outputPerTime[static_cast<size_t>(finds[given++ % finds.size()])].push_back(
            drops[static_cast<size_t>(drop)]);
}

const std::vector<int64_t>& RandomOutputCalculator::GetRandomOutputItemIDByPickTime(int32_t pickTime) const {
    static const std::vector<int64_t> nothing;
    bool isFind = pickTime >= 0 && static_cast<size_t>(pickTime) < m_outputPerTime.size();
    return isFind ? m_outputPerTime[static_cast<size_t>(pickTime)] : nothing;
}

}  // namespace QuarinGame
