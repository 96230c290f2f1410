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
    const char *chineseCharacter = "\u4E2D", *emoji = "\U0001F600";  // one and two UTF-16 units
    EXPECT_EQ(CommonUtils::GetStringCount("ab"), 2);
    EXPECT_EQ(CommonUtils::GetStringCount(chineseCharacter), 2);
    EXPECT_EQ(CommonUtils::GetStringCount(emoji), 4);
}

}  // namespace
