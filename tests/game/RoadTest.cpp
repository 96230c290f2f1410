#include <gmock/gmock.h>

#include <fstream>
#include <sstream>

#include "client/session/GlobalInfo.h"
#include "main/Drive.h"
#include "support/ClientStage.h"

// The same script shows it: ./play --guide 131071 --drive tests/game/road.drive
TEST(Road, LeadsFromTheStartToTheMainScreenAndBackToIt) {
    ClientStage stage;
    std::ifstream script(TESTS "/game/road.drive");
    std::ostringstream answers;
    EXPECT_EQ(QuarinGame::Drive(script, answers, &stage.server), 0) << answers.str();
    EXPECT_THAT(answers.str(), testing::HasSubstr("\n1900\n")) << "the café costs 100 of 2000";
    EXPECT_THAT(answers.str(), testing::HasSubstr("UI_build_top UI_mainpanel_1 UI_mainpanel_toparea"));
}
