#include <gmock/gmock.h>

#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/ServiceTables.h"
#include "events/SystemEvents.h"
#include "events/UIEvent.h"
#include "net/NetworkStatus.h"
#include "net/Replies.h"
#include "platform/Clock.h"
#include "protocol/MessageCatalogue.h"
#include "support/ClientStage.h"
#include "support/Receive.h"
#include "support/Stage.h"

using namespace QuarinGame;
using testing::ElementsAre;

namespace {

const std::string loginBoard = "UI_activities_1", gameBoard = "UI_activities_2";
constexpr int picture = 1, text = 2, unknownType = 3;  // types of notices

// Two boards show the server's notices: one on the login screen, and one in the game. The test takes the
// place of the server.
struct NoticeBoards : testing::Test {
    Stage stage;
    SCNoticeListResponse reply;

    void Add(int type, const std::string& title, int minimumLevel = 0, int64_t daysLeft = 1) {
        auto* notice = reply.add_notices();
        notice->set_type(type);
        notice->set_title(title);
        notice->set_levellimit(minimumLevel);
        constexpr int64_t millisPerDay = 86'400'000;
        notice->set_endtime(Platform::Clock::UniversalMillis() + daysLeft * millisPerDay);
    }
    // Opens a board, which then receives the reply.
    void Open(const std::string& board) {
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent(board + ".prefab");
        stage.WaitFor(board);
        Receive(reply);
        stage.WaitSeconds(0.5f);
    }
    std::vector<std::string> Titles(const std::string& board, const std::string& list) {
        std::vector<std::string> titles;
        int rows = static_cast<int>(stage.Find(board, list)->ChildCount()) - 1;  // without the template
        for (int i = 0; i < rows; ++i)
            titles.push_back(stage.Text(board, list + "[" + std::to_string(i) + "]:Text_title:Text_title"));
        return titles;
    }
};

TEST_F(NoticeBoards, ShowCurrentTextsForThePlayersLevel) {
    Add(text, "for all");
    Add(text, "from level 5", /*minimumLevel=*/5);
    Add(text, "from level 6", /*minimumLevel=*/6);
    Add(text, "expired", /*minimumLevel=*/0, /*daysLeft=*/-1);
    Add(unknownType, "unknown");
    Add(picture, "a picture");
    Open(loginBoard);
    EXPECT_THAT(Titles(loginBoard, "Panel_scroll:grid:textRoot"), ElementsAre("for all"))
        << "notices for certain levels must be hidden before the login";

    GlobalInfo::MY_PLAYER_ID = 7;
    auto player = Platform::Make<PlayerInfo>(7);
    PlayerInfoManager::Instance().AddPlayerInfo(player);
    player->SetLevel(5);
    Open(gameBoard);
    EXPECT_THAT(Titles(gameBoard, "Panel_scroll:grid"), ElementsAre("for all", "from level 5"));
}

// Each row has four slots for pictures. The first row uses the first two, the second row the last two.
TEST_F(NoticeBoards, ShowTwoPicturesPerRow) {
    for (int i = 0; i < 3; ++i) Add(picture, "");
    Open(loginBoard);
    std::string usedSlots;
    for (int row : {0, 1})
        for (int slot : {0, 1, 2, 3})
            usedSlots += stage.Find(loginBoard, "Panel_scroll:grid:imgRoot[" + std::to_string(row) +
                                                    "]:Panel_" + std::to_string(slot))
                                 ->IsActive()
                             ? "#"
                             : ".";
    EXPECT_EQ(usedSlots, "##....#.") << "slots of both rows: # is used, . is hidden";
}

TEST_F(NoticeBoards, CloseAfterAConnectionError) {
    for (auto& board : {loginBoard, gameBoard}) {
        Open(board);
        // Report that the request for the notices has failed. It doesn't matter that Open() has already
        // delivered a reply.
        EngineCore::EngineCoreEvents::SystemEvents::OnSendingSyncMsgCallback(
            EngineCore::MessageDefine::CSNoticeListRequest, EngineCore::NetworkStatus::TIMEOUT);
        EXPECT_THAT(stage.Windows(), testing::IsEmpty());
        Open(board);  // can be opened again
        EngineCore::EngineCoreEvents::UIEvent::HideUIEvent(board + ".prefab");
        stage.WaitUntilGone(board);
    }
}

// With the game's own server and notices.
TEST(LoginScreen, ShowsThePicturesOfAllNotices) {
    ClientStage client;
    client.WaitFor(loginBoard);
    client.WaitSeconds(1);
    std::vector<std::string> expected, shown;
    for (auto* notice : ConfNotice::Array())
        if (!notice->picture.empty()) expected.push_back(notice->picture);
    auto rows = client.Find(loginBoard, "Panel_scroll:grid:imgRoot");
    for (auto& picture : rows->GetAllBelow<Platform::RawImage>(/*includeInactive=*/false))
        shown.push_back(picture->GetTexture() ? picture->GetTexture()->name : "nothing");
    EXPECT_EQ(shown, expected);
}

}  // namespace
