#pragma once
#include <algorithm>
#include <numeric>
#include <utility>
#include <vector>

#include "platform/system/Random.h"

namespace EngineCore::ListUtil {

// Every order is as likely as any other.
template <class T>
void Shuffle(std::vector<T>& list) {
    for (auto n = static_cast<int>(list.size()); n > 1; --n)
        std::swap(list[static_cast<size_t>(Platform::Random::Integer(0, n))],
                  list[static_cast<size_t>(n - 1)]);
}

// The numbers from 0 on, mixed in one quick pass: some orders are a little more likely than others.
inline std::vector<int> GetRandomList(int length) {
    std::vector<int> list(static_cast<size_t>(std::max(length, 0)));
    std::iota(list.begin(), list.end(), 0);
    for (auto& item : list) std::swap(item, list[static_cast<size_t>(Platform::Random::Integer(0, length))]);
    return list;
}

}  // namespace EngineCore::ListUtil
