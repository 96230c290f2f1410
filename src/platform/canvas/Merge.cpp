#include "platform/canvas/Merge.h"

#include <algorithm>

#include "platform/Rectangles.h"

namespace Platform {

namespace {

// The rectangles that a draw call covers. For quick overlap tests, it also has the bounding boxes of all
// rectangles together and of each group of 16.
class Areas {
public:
    void Add(const Rectangle& area) {
        if (m_areas.size() % groupSize == 0)
            m_groupBounds.push_back(area);
        else
            m_groupBounds.back() = BoundingRectangle(m_groupBounds.back(), area);
        m_bounds = m_areas.empty() ? area : BoundingRectangle(m_bounds, area);
        m_areas.push_back(area);
    }
    bool Overlap(const Rectangle& area) const {
        if (!Platform::Overlap(m_bounds, area)) return false;
        for (size_t group = 0; group < m_groupBounds.size(); ++group) {
            if (!Platform::Overlap(m_groupBounds[group], area)) continue;
            size_t end = std::min(m_areas.size(), (group + 1) * groupSize);
            for (size_t i = group * groupSize; i < end; ++i)
                if (Platform::Overlap(m_areas[i], area)) return true;
        }
        return false;
    }

private:
    static constexpr size_t groupSize = 16;
    std::vector<Rectangle> m_areas, m_groupBounds;
    Rectangle m_bounds;
};

}  // namespace

// Adds each item to an earlier draw call of its kind if possible, or else to a new draw call.
std::vector<std::vector<uint32_t>> MergeIntoDrawCalls(std::span<const Mergeable> items) {
    constexpr size_t maxSearch = 64;  // draw calls to search backwards; going further rarely pays off
    std::vector<std::vector<uint32_t>> drawCalls;  // indices of the items in each
    std::vector<int> kinds;                        // of each draw call
    std::vector<Areas> areas;                      // of each draw call
    for (uint32_t i = 0; i < items.size(); ++i) {
        auto& item = items[i];
        size_t target = drawCalls.size();  // a new draw call, unless the search finds an existing one
        if (item.kind >= 0)                // items of negative kinds never share a draw call
            for (size_t back = 1; back <= std::min(maxSearch, drawCalls.size()); ++back) {
                size_t candidate = drawCalls.size() - back;
                // Don't stop at a match: an earlier draw call is better, since the later ones then stay small
                // and block fewer items.
                if (kinds[candidate] == item.kind) target = candidate;
                // The item must be drawn after everything that it overlaps, so it can't go further back.
                if (areas[candidate].Overlap(item.area)) break;
            }
        if (target == drawCalls.size()) {
            drawCalls.emplace_back();
            kinds.push_back(item.kind);
            areas.emplace_back();
        }
        drawCalls[target].push_back(i);
        areas[target].Add(item.area);
    }
    return drawCalls;
}

}  // namespace Platform
