#include "engine/kernel/MathUtil.h"

#include <gtest/gtest.h>

using namespace EngineCore;

namespace {

TEST(MathUtil, FloatEqualIgnoresRoundingErrors) {
    EXPECT_TRUE(MathUtil::FloatEqual(0.1f + 0.2f, 0.3f));
    EXPECT_TRUE(MathUtil::FloatEqual(0, 0));
    EXPECT_TRUE(MathUtil::FloatEqual(1e6f, 1e6f + 0.5f));
    EXPECT_FALSE(MathUtil::FloatEqual(1, 1.00001f));
    EXPECT_FALSE(MathUtil::FloatEqual(0, 1e-30f));
}

TEST(MathUtil, Remap01DoesNotClamp) {
    for (auto [value, share] : {std::pair{10.f, 0.f}, {15.f, 0.5f}, {20.f, 1.f}, {5.f, -0.5f}})
        EXPECT_FLOAT_EQ(MathUtil::Remap01(value, 10, 20), share);
}

}  // namespace
