#include "engine/kernel/CommonUtils.h"

#include <gtest/gtest.h>

using namespace EngineCore;

namespace {

TEST(CommonUtils, RandomListHasEachNumberOnce) {
    auto list = CommonUtils::GetRandomList(5);
    std::sort(list.begin(), list.end());
    EXPECT_EQ(list, (std::vector<int>{0, 1, 2, 3, 4}));
    EXPECT_TRUE(CommonUtils::GetRandomList(0).empty());
}

TEST(CommonUtils, StringCountCountsNonAsciiUnitsTwice) {
    EXPECT_EQ(CommonUtils::GetStringCount("ab\u4E2D\U0001F600"), 8);  // the last character has two units
}

}  // namespace
