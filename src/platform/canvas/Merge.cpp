#include "platform/canvas/Merge.h"

#include <algorithm>

#include "platform/Rectangles.h"

namespace Platform {

namespace {

// A set of rectangles. Keeps bounding boxes of each group and of all, which decide most overlap tests.
class Areas {
public:
    void Add(const Rectangle& area) {
        if (m_all.size() % groupSize == 0)
            m_groupBounds.push_back(area);
        else
            m_groupBounds.back() = BoundingRectangle(m_groupBounds.back(), area);
        m_bounds = m_all.empty() ? area : BoundingRectangle(m_bounds, area);
        m_all.push_back(area);
    }
    bool Overlap(const Rectangle& area) const {
        if (!Platform::Overlap(m_bounds, area)) return false;
        for (size_t group = 0; group < m_groupBounds.size(); ++group) {
            if (!Platform::Overlap(m_groupBounds[group], area)) continue;
            size_t end = std::min(m_all.size(), (group + 1) * groupSize);
            for (size_t i = group * groupSize; i < end; ++i)
                if (Platform::Overlap(m_all[i], area)) return true;
        }
        return false;
    }

private:
    static constexpr size_t groupSize = 16;
    std::vector<Rectangle> m_all, m_groupBounds;
    Rectangle m_bounds;
};

}  // namespace

std::vector<std::vector<uint32_t>> Merge(std::span<const Mergeable> items) {
    constexpr size_t maxSearch = 64;  // draw calls to search backwards; going further rarely pays off
    std::vector<std::vector<uint32_t>> draws;
    std::vector<int> kinds;
    std::vector<Areas> areas;
    for (uint32_t i = 0; i < items.size(); ++i) {
        auto& item = items[i];
        size_t target = draws.size();
        if (item.kind >= 0)
            for (size_t back = 1; back <= std::min(maxSearch, draws.size()); ++back) {
                size_t draw = draws.size() - back;
                // Prefer the earliest match: the draw calls after it stay small and block fewer items.
                if (kinds[draw] == item.kind) target = draw;
                if (areas[draw].Overlap(item.area)) break;
            }
        if (target == draws.size()) {
            draws.emplace_back();
            kinds.push_back(item.kind);
            areas.emplace_back();
        }
        draws[target].push_back(i);
        areas[target].Add(item.area);
    }
    return draws;
}

}  // namespace Platform
