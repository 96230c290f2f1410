#include <gtest/gtest.h>

#include "client/services/PopUpManager.h"
#include "events/UIEvent.h"
#include "support/Stage.h"
#include "ui/windows/UntilHidden.h"

using namespace QuarinGame;

namespace {

const std::string dialog = "UI_popup_0";

class PopUpTest : public testing::Test {
protected:
    void Ask(const PopUpData& data) {
        PopUpManager::OpenPopUp(data);
        stage.WaitFor(dialog);
        stage.Run(0.5f);
    }
    std::string Text(const char* id) { return stage.Text(dialog, id); }
    bool Shows(const char* id) { return stage.Find(dialog, id)->IsActive(); }

    Stage stage;
};

TEST_F(PopUpTest, RunsItsActionOnceAndCloses) {
    int agreed = 0;
    Ask({.content = "no_such_key", .oneAction = Stage::Count(agreed)});
    EXPECT_EQ(Text("Panel_use:content"), "no_such_key");
    EXPECT_EQ(Text("Panel_use:title"), "");
    EXPECT_TRUE(Shows("Panel_use:one") && !Shows("Panel_use:two") && !Shows("Button_close"));
    stage.Tap(dialog, "Panel_use:one:btn0");
    stage.TapAt({568, 200});
    EXPECT_EQ(stage.lastSound, "Button_Click_Common");
    stage.WaitUntilGone(dialog);
    EXPECT_EQ(agreed, 1);
}

TEST_F(PopUpTest, TwoButtonsRunTheirOwnActions) {
    int first = 0, second = 0;
    PopUpData ask{.isOneBtn = false,
                  .content = "{0} coins?",
                  .content_param0 = "40",
                  .OneButtonText = "later",
                  .twoStr = "now",
                  .oneAction = Stage::Count(first),
                  .twoAction = Stage::Count(second),
                  .order_in_layer = 13000,
                  .isClose = true};
    Ask(ask);
    EXPECT_EQ(Text("Panel_use:two:btn0"), "later");
    EXPECT_EQ(Text("Panel_use:two:btn1"), "now");
    stage.Tap(dialog, "Panel_use:two:btn0");
    EXPECT_EQ(stage.lastSound, "Close_Window");
    stage.WaitUntilGone(dialog);
    Ask(ask);
    stage.Tap(dialog, "Panel_use:two:btn1");
    stage.WaitUntilGone(dialog);
    Ask(ask);
    stage.Tap(dialog, "Button_close");
    stage.WaitUntilGone(dialog);
    EXPECT_EQ(first, 1);
    EXPECT_EQ(second, 1);
}

TEST_F(PopUpTest, ShowsEarlierQuestionsAgain) {
    std::string answers;
    auto answer = [&](const char* what) { return Platform::Bind(nullptr, [&, what] { answers += what; }); };
    PopUpManager::OpenPopUp({.content = "buy?", .oneAction = answer("bought ")});
    PopUpManager::OpenPopUp(
        {.content = "line lost", .oneAction = answer("old call "), .order_in_layer = 13000});
    stage.WaitFor(dialog);
    stage.Run(0.5f);
    for (int i = 0; i < 3; ++i)
        PopUpManager::OpenPopUp({.content = "line lost", .oneAction = answer("rung again ")});
    EXPECT_EQ(Text("Panel_use:content"), "line lost");
    stage.Tap(dialog, "Panel_use:one:btn0");
    EXPECT_EQ(Text("Panel_use:content"), "buy?");
    stage.TapAt(stage.CentreOf(
        *stage.Find(dialog, "Panel_use:one:btn0")));  // too early: meant for the previous question
    stage.Run(0.5f);
    stage.Tap(dialog, "Panel_use:one:btn0");
    stage.WaitUntilGone(dialog);
    EXPECT_EQ(answers, "rung again bought ");
}

TEST_F(PopUpTest, ClosesWithTheWindowThatOpenedIt) {
    struct Shop : EngineCore::UntilHidden {
        void Close() { UndoAll(); }
    } shop;
    PopUpManager::OpenPopUp({.content = "buy?"}, shop);
    stage.WaitFor(dialog);
    shop.Close();
    stage.WaitUntilGone(dialog);

    PopUpManager::OpenPopUp({.content = "buy?"}, shop);
    Ask({.content = "line lost"});
    shop.Close();
    stage.Run(0.5f);
    EXPECT_EQ(Text("Panel_use:content"), "line lost");
    stage.Tap(dialog, "Panel_use:one:btn0");
    stage.WaitUntilGone(dialog);
}

TEST_F(PopUpTest, ForgetsEarlierQuestionsWhenAllWindowsClose) {
    Ask({.content = "buy?"});
    Ask({.content = "signed in elsewhere",
         .oneAction = Platform::Bind(nullptr, [] { EngineCore::FrameMgr::Instance().HideAllFrames(); })});
    stage.Tap(dialog, "Panel_use:one:btn0");
    stage.WaitUntilGone(dialog);
    Ask({.content = "hello"});
    stage.Tap(dialog, "Panel_use:one:btn0");
    stage.WaitUntilGone(dialog);
}

TEST_F(PopUpTest, AnActionCanOpenTheNextQuestion) {
    Ask({.content = "sure",
         .oneAction = Platform::Bind(nullptr, [] { PopUpManager::OpenNormalOnePop("done"); })});
    stage.Tap(dialog, "Panel_use:one:btn0");
    stage.Run(1);
    EXPECT_EQ(Text("Panel_use:content"), "done");
}

}  // namespace
