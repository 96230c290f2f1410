#include "engine/kernel/ListUtil.h"

#include <gtest/gtest.h>

#include <map>

using namespace EngineCore;

namespace {

TEST(ListUtil, ShuffleGivesAllOrdersEqually) {
    Platform::Random::Seed(7);
    constexpr int times = 6000;
    std::map<std::vector<int64_t>, int> orders;
    for (int i = 0; i < times; ++i) {
        std::vector<int64_t> list{1, 2, 3};
        ListUtil::Shuffle(list);
        ++orders[list];
    }
    ASSERT_EQ(orders.size(), 6u);
    for (auto& [order, count] : orders) EXPECT_NEAR(count, times / 6, 150);
}

}  // namespace
