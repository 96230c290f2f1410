#include <gmock/gmock.h>

#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/session/GlobalInfo.h"
#include "events/SystemEvents.h"
#include "events/UIEvent.h"
#include "net/NetworkStatus.h"
#include "net/Replies.h"
#include "platform/Clock.h"
#include "support/Stage.h"

using namespace QuarinGame;
using testing::ElementsAre;

namespace {

struct NoticeBoards : testing::Test {
    Stage stage;
    SCNoticeListResponse reply;

    void Add(int type, const std::string& title, int level = 0, int64_t daysLeft = 1) {
        auto* notice = reply.add_notices();
        notice->set_type(type);
        notice->set_title(title);
        notice->set_levellimit(level);
        notice->set_endtime(Platform::Clock::UniversalMillis() + daysLeft * 86'400'000);
    }
    void Open(const std::string& board) {
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent(board + ".prefab");
        stage.WaitFor(board);
        EngineCore::MessageHandler::Call(1802, std::make_shared<SCNoticeListResponse>(reply));
        stage.Run(0.5f);
    }
    std::vector<std::string> Titles(const std::string& board, const std::string& list) {
        std::vector<std::string> titles;
        int rows = static_cast<int>(stage.Find(board, list)->ChildCount()) - 1;
        for (int i = 0; i < rows; ++i)
            titles.push_back(stage.Text(board, list + "[" + std::to_string(i) + "]:Text_title:Text_title"));
        return titles;
    }
};

TEST_F(NoticeBoards, ShowCurrentNoticesForThePlayersLevel) {
    Add(2, "for all");
    Add(2, "for the fifth level", 5);
    Add(2, "for the sixth level", 6);
    Add(2, "over", 0, -1);
    Add(3, "of a new kind");
    Add(1, "a picture");
    Open("UI_activities_1");
    EXPECT_THAT(Titles("UI_activities_1", "Panel_scroll:grid:textRoot"), ElementsAre("for all"));

    GlobalInfo::MY_PLAYER_ID = 7;
    auto player = Platform::Make<PlayerInfo>(7);
    PlayerInfoManager::Instance().AddPlayerInfo(player);
    player->SetLevel(5);
    Open("UI_activities_2");
    EXPECT_THAT(Titles("UI_activities_2", "Panel_scroll:grid"),
                ElementsAre("for all", "for the fifth level"));
}

TEST_F(NoticeBoards, ShowTwoPicturesPerRow) {
    for (int i = 0; i < 3; ++i) Add(1, "");
    Open("UI_activities_1");
    std::string shown;
    for (int row : {0, 1})
        for (int place : {0, 1, 2, 3})
            shown += stage.Find("UI_activities_1", "Panel_scroll:grid:imgRoot[" + std::to_string(row) +
                                                       "]:Panel_" + std::to_string(place))
                             ->IsActive()
                         ? "#"
                         : ".";
    EXPECT_EQ(shown, "##....#.");
}

TEST_F(NoticeBoards, CloseAfterAConnectionError) {
    for (std::string board : {"UI_activities_1", "UI_activities_2"}) {
        Open(board);
        EngineCore::EngineCoreEvents::SystemEvents::OnSendingSyncMsgCallback(
            1801, EngineCore::NetworkStatus::TIMEOUT);
        EXPECT_THAT(stage.Windows(), testing::IsEmpty());
        Open(board);  // can be opened again
        EngineCore::EngineCoreEvents::UIEvent::HideUIEvent(board + ".prefab");
        stage.WaitUntilGone(board);
    }
}

}  // namespace
