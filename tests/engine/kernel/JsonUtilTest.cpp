#include "engine/kernel/JsonUtil.h"

#include <gtest/gtest.h>

using EngineCore::JsonUtil::StringToStringArray;

TEST(JsonUtil, KeepsEmptyPieces) {
    EXPECT_EQ(StringToStringArray(":a::", ':'), (std::vector<std::string>{"", "a", "", ""}));
    EXPECT_TRUE(StringToStringArray("", ':').empty());
}
