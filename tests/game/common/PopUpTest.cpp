#include <gtest/gtest.h>

#include "client/services/PopUpManager.h"
#include "events/UIEvent.h"
#include "support/Stage.h"
#include "ui/windows/Hideable.h"

using namespace QuarinGame;

namespace {

// The dialog that all features share for messages and questions. Questions can have one or two buttons.
const std::string dialog = "UI_popup_0";
constexpr int aboveOtherWindows = 13000;  // a sorting order, used for questions about a lost connection

class PopUpTest : public testing::Test {
protected:
    void Open(const PopUpData& data) {
        PopUpManager::OpenPopUp(data);
        stage.WaitFor(dialog);
        stage.WaitSeconds(0.5f);  // The dialog ignores taps right after it has switched to another question.
    }
    std::string Text(const char* id) { return stage.Text(dialog, id); }
    bool IsActive(const char* id) { return stage.Find(dialog, id)->IsActive(); }

    Stage stage;
};

TEST_F(PopUpTest, RunsTheActionOfItsOnlyButtonOnceAndCloses) {
    int actions = 0;
    // Texts without a translation are shown as they are.
    Open({.content = "no_such_key", .oneAction = Stage::CountCalls(actions)});
    EXPECT_EQ(Text("Panel_use:content"), "no_such_key");
    EXPECT_EQ(Text("Panel_use:title"), "");
    EXPECT_TRUE(IsActive("Panel_use:one") && !IsActive("Panel_use:two") && !IsActive("Button_close"));
    auto button = stage.CentreOf(*stage.Find(dialog, "Panel_use:one:btn0"));
    stage.Tap(dialog, "Panel_use:one:btn0");
    stage.TapAt(button);  // during the closing animation
    EXPECT_EQ(stage.lastSound, "Button_Click_Common");
    stage.WaitUntilGone(dialog);
    EXPECT_EQ(actions, 1);
}

TEST_F(PopUpTest, EachOfTwoButtonsRunsItsOwnActionAndTheCloseButtonNone) {
    int first = 0, second = 0;
    PopUpData data{.isOneBtn = false,
                   .content = "{0} coins?",
                   .content_param0 = "40",
                   .OneButtonText = "later",
                   .twoStr = "now",
                   .oneAction = Stage::CountCalls(first),
                   .twoAction = Stage::CountCalls(second),
                   .order_in_layer = aboveOtherWindows,
                   .isClose = true};  // has a close button
    Open(data);
    EXPECT_EQ(Text("Panel_use:two:btn0"), "later");
    EXPECT_EQ(Text("Panel_use:two:btn1"), "now");
    stage.Tap(dialog, "Panel_use:two:btn0");
    EXPECT_EQ(stage.lastSound, "Close_Window");
    stage.WaitUntilGone(dialog);
    Open(data);
    stage.Tap(dialog, "Panel_use:two:btn1");
    stage.WaitUntilGone(dialog);
    Open(data);
    stage.Tap(dialog, "Button_close");
    stage.WaitUntilGone(dialog);
    EXPECT_EQ(first, 1);
    EXPECT_EQ(second, 1);
}

TEST_F(PopUpTest, ReturnsToTheEarlierQuestionAndShowsEqualOnesOnce) {
    std::string actions;
    auto record = [&](const char* name) { return Platform::Bind([&, name] { actions += name; }); };
    PopUpManager::OpenPopUp({.content = "buy?", .oneAction = record("buy ")});
    PopUpManager::OpenPopUp({.content = "disconnected",
                             .oneAction = record("first retry "),
                             .order_in_layer = aboveOtherWindows});
    stage.WaitFor(dialog);
    stage.WaitSeconds(0.5f);
    // The same question again only replaces the action.
    for (int i = 0; i < 3; ++i)
        PopUpManager::OpenPopUp({.content = "disconnected",
                                 .oneAction = record("last retry "),
                                 .order_in_layer = aboveOtherWindows});
    auto sortingOrder = [&] {
        return stage.Find(dialog, "Panel_use")->GetAbove<Platform::Canvas>()->sortingOrder;
    };
    EXPECT_EQ(Text("Panel_use:content"), "disconnected");
    EXPECT_EQ(sortingOrder(), aboveOtherWindows);
    stage.Tap(dialog, "Panel_use:one:btn0");
    EXPECT_EQ(Text("Panel_use:content"), "buy?");
    EXPECT_LT(sortingOrder(), aboveOtherWindows) << "must return to its usual place";
    // A tap that follows so soon was meant for the previous question, so it is ignored.
    stage.TapAt(stage.CentreOf(*stage.Find(dialog, "Panel_use:one:btn0")));
    stage.WaitSeconds(0.5f);
    stage.Tap(dialog, "Panel_use:one:btn0");
    stage.WaitUntilGone(dialog);
    EXPECT_EQ(actions, "last retry buy ");
}

// A question can open while the player presses a button of the previous one.
TEST_F(PopUpTest, APressOnThePreviousQuestionDoesNotAnswerTheNextOne) {
    int actions = 0;
    Open({.content = "ready?"});
    stage.Press(stage.CentreOf(*stage.Find(dialog, "Panel_use:one:btn0")));
    PopUpManager::OpenPopUp({.content = "buy?", .oneAction = Stage::CountCalls(actions)});
    stage.WaitSeconds(0.1f);
    stage.Release();
    EXPECT_EQ(actions, 0);
    stage.WaitSeconds(0.5f);
    stage.Tap(dialog, "Panel_use:one:btn0");
    EXPECT_EQ(actions, 1);
}

TEST_F(PopUpTest, CancelsTheQuestionsOfAWindowThatCloses) {
    struct Window : EngineCore::Hideable {
        void Close() { RunHideActions(); }
    } shop;
    PopUpManager::OpenPopUp({.content = "buy?"}, shop);
    stage.WaitFor(dialog);
    shop.Close();
    stage.WaitUntilGone(dialog);

    PopUpManager::OpenPopUp({.content = "buy?"}, shop);
    Open({.content = "disconnected"});
    shop.Close();
    stage.WaitSeconds(0.5f);
    EXPECT_EQ(Text("Panel_use:content"), "disconnected") << "must stay open: it isn't from the shop";
    stage.Tap(dialog, "Panel_use:one:btn0");
    stage.WaitUntilGone(dialog);  // doesn't return to "buy?"
}

TEST_F(PopUpTest, ForgetsEarlierQuestionsWhenAllWindowsClose) {
    Open({.content = "buy?"});
    Open({.content = "signed in elsewhere",
          .oneAction = Platform::Bind([] { EngineCore::FrameMgr::Instance().HideAllFrames(); })});
    stage.Tap(dialog, "Panel_use:one:btn0");
    stage.WaitUntilGone(dialog);
    Open({.content = "hello"});
    stage.Tap(dialog, "Panel_use:one:btn0");
    stage.WaitUntilGone(dialog);  // doesn't return to "buy?"
}

TEST_F(PopUpTest, AnActionCanOpenTheNextQuestion) {
    Open({.content = "first", .oneAction = Platform::Bind([] { PopUpManager::OpenNormalOnePop("next"); })});
    stage.Tap(dialog, "Panel_use:one:btn0");
    stage.WaitSeconds(1);
    EXPECT_EQ(Text("Panel_use:content"), "next");
}

}  // namespace
