#include <gmock/gmock.h>

#include "protocol/MessageCatalogue.h"
#include "server/ServerFixture.h"

namespace MessageDefine = EngineCore::MessageDefine;

using ServerTasks = ServerFixture;

TEST_F(ServerTasks, GivesTheNextTaskWhenAnotherIsRewarded) {
    auto ids = m_player.Send<SCTaskIdListResponse>(CSTaskIdListRequest());
    ASSERT_EQ(ids.taskidinfos_size(), 1);
    auto task = ids.taskidinfos(0);
    EXPECT_NE(task.playertaskid(), task.taskid())
        << "must differ, so that tests notice a client that confuses them";
    FetchPushes();  // discards them

    CSTaskCommitRequest commit;
    commit.set_playertaskid(task.playertaskid());
    EXPECT_NE(m_player.Send<SCTaskCommitResponse>(commit).result(), 0);
    Search();
    ClaimSearch();
    EXPECT_THAT(FetchPushes(), testing::Contains(MessageDefine::SCTaskStatusChangeNotice));

    auto before = Info(m_player).coin();
    auto done = m_player.Send<SCTaskCommitResponse>(commit);
    EXPECT_EQ(done.result(), 0);
    EXPECT_EQ(done.taskid(), task.playertaskid());  // This reply's taskid is a player task id.
    EXPECT_EQ(Info(m_player).coin(), before + done.coin());
    EXPECT_THAT(FetchPushes(), testing::IsSupersetOf({MessageDefine::SCTaskStatusChangeNotice,
                                                      MessageDefine::SCAcceptTaskNotice}));
    EXPECT_NE(m_player.Send<SCTaskCommitResponse>(commit).result(), 0);
    EXPECT_EQ(m_player.Send<SCGetAllRewardedTasksResponse>(CSGetAllRewardedTasksRequest()).tasks(0),
              task.taskid());
}
