#pragma once
#include <algorithm>
#include <numeric>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/system/Format.h"
#include "platform/system/Random.h"

namespace EngineCore::CommonUtils {

// The numbers from 0 to length - 1 in random order. Some orders are slightly more likely than others.
inline std::vector<int> GetRandomList(int length) {
    std::vector<int> list(static_cast<size_t>(std::max(length, 0)));
    std::iota(list.begin(), list.end(), 0);
    for (auto& item : list) std::swap(item, list[static_cast<size_t>(Platform::Random::Integer(0, length))]);
    return list;
}

// The length in UTF-16 units, where each unit outside ASCII counts as 2.
inline int GetStringCount(std::string_view text) {
    int count = 0;
    for (char16_t unit : Platform::ToUtf16(text)) count += unit > 127 ? 2 : 1;
    return count;
}

}  // namespace EngineCore::CommonUtils
