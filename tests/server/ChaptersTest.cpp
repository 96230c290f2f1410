#include <gmock/gmock.h>

#include "server/ServerFixture.h"

// Here the player finishes all chapters before the next one is published.
TEST(ServerWithNewTables, UnlocksAChapterThatIsPublishedLater) {
    using namespace QuarinGame;
    World world;
    world.tables.Add(ConfChapter{.id = 2, .taskIds = {3}});
    world.tables.Add(
        ConfTask{.id = 3, .conditionDialogueId = 6, .triggerKey = World::afterTask, .triggerValue = "2"});
    GameServer server(InTestMode(world.Arguments(world.contentFolder + "/players.db")));
    TestClient player(server);
    auto publishChapters = [&](int32_t count) {
        server.Stop();
        world.tables.Set(ServiceSetting::OPEN_CHAPTERS, count);
        server.Start();
    };
    auto tasks = [&] { return player.Send<SCTaskIdListResponse>(CSTaskIdListRequest()).taskidinfos(); };
    auto states = [&] {
        std::vector<int> states;
        auto list = player.Send<SCChapterListResponse>(CSChapterListRequest());
        for (auto& chapter : list.chapters()) states.push_back(chapter.status());
        return states;
    };
    constexpr int open = 1, done = 2;
    publishChapters(1);
    player.LogIn();
    for (int task : {1, 2}) {
        GmFinishTask finish;
        finish.set_taskid(task);
        player.Send(finish);
        CSTaskCommitRequest commit;
        commit.set_playertaskid(tasks().at(0).playertaskid());
        EXPECT_EQ(player.Send<SCTaskCommitResponse>(commit).result(), 0);
    }
    EXPECT_THAT(states(), testing::ElementsAre(done));
    EXPECT_EQ(tasks().size(), 0) << "must not give tasks of a chapter that isn't published";

    publishChapters(2);
    player.Send(CSPingRequest());
    EXPECT_THAT(states(), testing::ElementsAre(done, open));
    EXPECT_EQ(tasks().size(), 1);
}

TEST(ServerChapters, UnlockPeopleCluesAndScenesWithTheirTasks) {
    using namespace QuarinGame;
    World world;
    for (int person : {1, 2}) world.tables.Add(ConfNpc{.id = person});
    world.tables.RemoveAll<ConfChapter>();
    // New players have task 1. They get task 2 when they claim the reward of task 1.
    world.tables.Add(ConfChapter{.id = 1,
                                 .taskIds = {1, 2},
                                 .clueUnlockTaskIds = {1, 2},
                                 .actorUnlockTaskIds = {1, 2},
                                 .actorIds = {1, 2},
                                 .sceneUnlockTaskIds = {1, 2},
                                 .scenceIds = {World::scene, World::dark},
                                 .clueIds = {"knife.png", "letter.png"}});
    GameServer server(InTestMode(world.Arguments()));
    TestClient player(server);
    player.LogIn();
    auto unlocked = [&] {
        auto chapters = player.Send<SCChapterListResponse>(CSChapterListRequest());
        CSChapterDetailRequest request;
        request.set_playerchapterid(chapters.chapters(0).playerchapterid());
        auto chapter = player.Send<SCChapterDetailResponse>(request);
        std::string text;
        for (auto& person : chapter.npcs()) text += person.status() ? "person " : "- ";
        for (auto& clue : chapter.clues()) text += clue.status() ? "clue " : "- ";
        for (auto& scene : chapter.scenes()) text += scene.status() ? "scene " : "- ";
        return text;
    };
    EXPECT_EQ(unlocked(), "person - - - scene - ");
    GmFinishTask finish;
    finish.set_taskid(1);
    player.Send(finish);
    CSTaskCommitRequest commit;
    commit.set_playertaskid(
        player.Send<SCTaskIdListResponse>(CSTaskIdListRequest()).taskidinfos(0).playertaskid());
    EXPECT_EQ(player.Send<SCTaskCommitResponse>(commit).result(), 0);
    EXPECT_EQ(unlocked(), "person person clue - scene scene ");
}
