#include "platform/Value.h"

#include <gtest/gtest.h>

#include "msg.pb.h"

using namespace Platform;

TEST(Value, ReturnsAnEmptyValueForAnotherType) {
    EXPECT_TRUE(Value().IsNone());
    EXPECT_EQ(Value(7).Integer(), 7);
    EXPECT_EQ(Value(7).Float(), 7.0);
    EXPECT_EQ(Value(7).Text(), "");
    EXPECT_EQ(Value("bag").Text(), "bag");
    EXPECT_EQ(Value("bag").Integer(), 0);
    EXPECT_EQ(Value("bag").AsObject<Object>(), nullptr);

    struct Record {
        int number;
    };
    Value record(std::make_shared<Record>(42));
    EXPECT_EQ(record.Shared<Record>()->number, 42);
    EXPECT_EQ(record.Shared<int>(), nullptr);
}

TEST(Value, ReturnsAMessageOnlyByItsOwnClass) {
    auto reply = std::make_shared<SCSceneRewardResponse>();
    reply->set_sceneid(10141);
    Value value(std::shared_ptr<const google::protobuf::Message>{reply});
    EXPECT_EQ(value.Shared<SCSceneRewardResponse>()->sceneid(), 10141);
    EXPECT_EQ(value.Shared<SCFinishResponse>(), nullptr);
}
