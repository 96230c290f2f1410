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
            m_around.push_back(area);
        else
            m_around.back() = BoundingRectangle(m_around.back(), area);
        m_whole = m_all.empty() ? area : BoundingRectangle(m_whole, area);
        m_all.push_back(area);
    }
    bool Overlap(const Rectangle& area) const {
        if (!Platform::Overlap(m_whole, area)) return false;
        for (size_t group = 0; group < m_around.size(); ++group) {
            if (!Platform::Overlap(m_around[group], area)) continue;
            size_t end = std::min(m_all.size(), (group + 1) * groupSize);
            for (size_t i = group * groupSize; i < end; ++i)
                if (Platform::Overlap(m_all[i], area)) return true;
        }
        return false;
    }

private:
    static constexpr size_t groupSize = 16;
    std::vector<Rectangle> m_all, m_around;
    Rectangle m_whole;
};

}  // namespace

std::vector<std::vector<uint32_t>> Merge(std::span<const Mergeable> things) {
    constexpr size_t maxSearch = 64;  // draw calls to search backwards; going further rarely pays off
    std::vector<std::vector<uint32_t>> draws;
    std::vector<int> kinds;
    std::vector<Areas> areas;
    for (uint32_t i = 0; i < things.size(); ++i) {
        auto& thing = things[i];
        size_t joined = draws.size();
        if (thing.kind >= 0)
            for (size_t back = 1; back <= std::min(maxSearch, draws.size()); ++back) {
                size_t draw = draws.size() - back;
                // Prefer the earliest match: the draw calls after it stay small and block fewer items.
                if (kinds[draw] == thing.kind) joined = draw;
                if (areas[draw].Overlap(thing.area)) break;
            }
        if (joined == draws.size()) {
            draws.emplace_back();
            kinds.push_back(thing.kind);
            areas.emplace_back();
        }
        draws[joined].push_back(i);
        areas[joined].Add(thing.area);
    }
    return draws;
}

}  // namespace Platform
