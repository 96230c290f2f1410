#pragma once
#include <utility>
#include <vector>

#include "platform/system/Random.h"

namespace EngineCore::ListUtil {

// Every order is equally likely.
template <class T>
void Shuffle(std::vector<T>& list) {
    for (auto n = static_cast<int>(list.size()); n > 1; --n)
        std::swap(list[static_cast<size_t>(Platform::Random::Integer(0, n))],
                  list[static_cast<size_t>(n - 1)]);
}

}  // namespace EngineCore::ListUtil
