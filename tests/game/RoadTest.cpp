#include <gmock/gmock.h>

#include <fstream>
#include <sstream>

#include "client/player/GuidNewManager.h"
#include "client/session/GlobalInfo.h"
#include "main/Drive.h"
#include "support/ClientStage.h"

// The same scripts show it: ./play --guide 131071 --drive tests/game/road.drive
static std::string Play(const std::string& name, const std::string& guide = "131071") {
    ClientStage stage(guide);
    std::ifstream script(std::string(TESTS "/game/") + name + ".drive");
    std::ostringstream answers;
    EXPECT_EQ(QuarinGame::Drive(script, answers, &stage.server), 0) << answers.str();
    return answers.str();
}

TEST(Road, LeadsFromTheStartToTheMainScreenAndBackToIt) {
    auto answers = Play("road");
    EXPECT_THAT(answers, testing::HasSubstr("\n1900\n")) << "the café costs 100 of 2000";
    EXPECT_THAT(answers, testing::HasSubstr("UI_build_top UI_mainpanel_1 UI_mainpanel_toparea"));
}

TEST(Evening, LeadsByTapsAloneFromTheFirstStartToTheReportOfTheFirstCase) {
    auto answers = Play("evening");
    EXPECT_THAT(answers, testing::HasSubstr("\nEleven Minutes of Dark\n")) << "the report";
    EXPECT_THAT(answers, testing::HasSubstr("\nLamplighter\n")) << "the title that it earns";
}

TEST(Evening, BringsAnotherCaseOnTheSecond) {
    EXPECT_THAT(Play("second"), testing::HasSubstr("\nThe Midnight Baker\n")) << "the report";
}

TEST(Evening, IsFullOfErrandsOnTheThird) {
    EXPECT_THAT(Play("third"), testing::HasSubstr("\nThe Festival Band\n")) << "that one takes a while";
}

TEST(Evening, BeginsForANewcomerWithTheTutorial) {
    EXPECT_THAT(Play("tutorial", "0"),
                testing::HasSubstr("\nUI_build_top UI_mainpanel_1 UI_mainpanel_toparea"));
    EXPECT_TRUE(QuarinGame::GuidNewManager::Instance().IsFinish());
}
