#include <gmock/gmock.h>

#include <filesystem>
#include <limits>

#include "config/tables/AllTables.h"
#include "pack/Tables.h"
#include "protocol/MessageCatalogue.h"
#include "server/ServerFixture.h"

using namespace QuarinGame;

namespace {

// Plays the game with its real tables by sending requests to the server, as a client would. The functions
// fail the test if the server refuses a step. Each chapter of the story consists of tasks: once the player
// has met a task's conditions, it is completed, and the player can claim its reward. In the messages, taskid
// is an id of the tables, and playertaskid that of the player's own instance of the task. Chapters and
// officers have two ids in the same way.
class Story : public testing::Test {
protected:
    std::string m_folder = testing::TempDir() + "story" + std::to_string(getpid());
    std::string m_tables = m_folder + "/ConfData.db";
    std::optional<GameServer> m_server;
    std::optional<TestClient> m_player;

    void SetUp() override {
        std::filesystem::create_directories(m_folder);
        ASSERT_THAT(Pack::MakeTables(CONTENT "/tables", m_tables), testing::IsEmpty());
        SQLiteHelper::Initialize(m_tables);
        m_server.emplace(std::vector<std::string>{"--test", "--players", ":memory:", "--tables", m_tables,
                                                  "--content", CONTENT});
        m_player.emplace(*m_server);
        m_player->LogIn();
    }
    void TearDown() override { std::filesystem::remove_all(m_folder); }

    template <class Reply>
    Reply Send(const auto& request) {
        return m_player->Send<Reply>(request);
    }
    std::vector<int64_t> PlayerOfficerIds() {
        auto list = Send<SCOfficerListResponse>(CSOfficerListRequest());
        std::vector<int64_t> ids;
        for (auto& officer : list.officers()) ids.push_back(officer.playerofficerid());
        return ids;
    }

    void Play(int64_t scene) {  // a search, a jigsaw or a comic
        if (KindOf(scene) == SceneKind::Jigsaw) return SolveJigsaw(scene);
        if (KindOf(scene) != SceneKind::Search) return ReadComic(scene);
        CSSceneEnterRequest enter;
        enter.set_sceneid(scene);
        enter.add_officerids(PlayerOfficerIds().front());
        ASSERT_FALSE(Send<SCSceneEnterResponse>(enter).has_responsestatus()) << "scene " << scene;
        m_player->Send(CSSceneStartRequest());
        CSSceneRewardRequest claim;
        claim.set_sceneid(scene);
        ASSERT_FALSE(Send<SCSceneRewardResponse>(claim).has_responsestatus()) << "scene " << scene;
    }
    void ReadComic(int64_t comic) {
        CSCartoonEnterRequest enter;
        enter.set_sceneid(comic);
        ASSERT_EQ(Send<SCCartoonEnterResponse>(enter).result(), 0) << "comic " << comic;
        m_player->Send(CSCartoonRewardRequest());
    }
    void SolveJigsaw(int64_t scene) {
        CSEnterRequest enter;
        enter.set_sceneid(scene);
        ASSERT_EQ(Send<SCEnterResponse>(enter).result(), 0)
            << "jigsaw " << scene << " must be open, and the player must have its ticket";
        m_player->Send(CSStartRequest());
        CSFinishRequest finish;
        finish.set_sceneid(scene);
        ASSERT_EQ(Send<SCFinishResponse>(finish).result(), 0);
    }
    void WinIncident(int64_t incident) {  // In the protocol and the tables, an incident is an "event".
        CSEventEnterRequest enter;
        enter.set_eventid(incident);
        ASSERT_EQ(Send<SCEventEnterResponse>(enter).result(), 0) << "incident " << incident;
        auto officers = PlayerOfficerIds();
        CSEventPhaseFeedbackRequest phase;
        phase.set_eventid(incident);
        auto& phases = ConfEvent::Get(incident)->phases;
        for (size_t i = 0; i < phases.size(); ++i) {
            phase.set_phaseid(phases[i]);
            phase.set_playerofficerid(officers.at(i));
            Send<SCEventPhaseFeedbackResponse>(phase);
        }
        CSEventRewardRequest claim;
        claim.set_eventid(incident);
        ASSERT_GT(Send<SCEventRewardResponse>(claim).valuation(), 0)
            << "the first officers must be able to win incident " << incident;
    }

    // Fails if the building requires more money or a higher level than the tasks have given so far.
    void UnlockBuilding(int64_t id) {
        CSBuildingUnlockReq unlock;
        unlock.set_buildingid(id);
        ASSERT_FALSE(Send<SCBuildingUnlockResp>(unlock).has_responsestatus())
            << "building " << id << " must be affordable at level " << Info(*m_player).level();
    }

    // Playing one task must not complete others by accident, except for those that require a level or props.
    void ExpectNoOtherTaskCompleted(int64_t finished) {
        auto tasks = Send<SCTaskListResponse>(CSTaskListRequest());
        for (auto& task : tasks.taskinfos()) {
            auto* row = ConfTask::Get(task.taskid());
            EXPECT_TRUE(task.taskid() == finished || row->conditionLevel || !row->WantedProps().empty() ||
                        task.status() != static_cast<int32_t>(TaskStatus::COMPLETED))
                << "task " << finished << " must not complete task " << task.taskid();
        }
    }

    void MeetConditions(const ConfTask& task) {
        // Some tasks can only be started when certain buildings are unlocked.
        CSCanTaskRequest check;
        check.set_taskid(task.id);
        if (!Send<SCCanTaskResponse>(check).cantask())
            for (int64_t building : task.building) UnlockBuilding(building);
        ASSERT_TRUE(Send<SCCanTaskResponse>(check).cantask()) << "task " << task.id;
        if (task.conditionSceneId > 0) Play(task.conditionSceneId);
        if (task.conditionEventId > 0) WinIncident(task.conditionEventId);
        if (task.conditionDialogueId > 0) {
            CSChatFinishRequest finish;
            finish.set_chatid(task.conditionDialogueId);
            ASSERT_FALSE(Send<SCChatFinishResponse>(finish).has_status());
        }
        while (Info(*m_player).level() < task.conditionLevel)
            AddAttribute(*m_player, static_cast<int>(EUNM_BASE_REWARD::E_EXP), 10'000);
        for (auto [prop, count] : task.WantedProps()) BuyInTheMarket(prop, count);
    }
    // Returns 0 if the server hasn't given the player this task yet, or if its reward has been claimed.
    int64_t PlayerTaskId(const ConfTask& task) {
        auto ids = Send<SCTaskIdListResponse>(CSTaskIdListRequest());
        for (auto& info : ids.taskidinfos())
            if (info.taskid() == task.id) return info.playertaskid();
        return 0;
    }
    void CompleteAndClaim(const ConfTask& task) {
        CSTaskCommitRequest commit;
        commit.set_playertaskid(PlayerTaskId(task));
        ASSERT_TRUE(commit.playertaskid()) << "task " << task.id << " must be given at some point";
        MeetConditions(task);
        if (HasFatalFailure()) return;
        ASSERT_EQ(Send<SCTaskCommitResponse>(commit).result(), 0)
            << "task " << task.id << " must be complete";
        for (auto [prop, count] : task.WantedProps())
            EXPECT_GE(PropCount(*m_player, prop), count) << "the player must keep prop " << prop;
    }

    // Buys the prop until the player has `needed` of it, or until the money or the daily limit is used up.
    void BuyInTheMarket(int64_t prop, int32_t needed) {  // prop: an item for the player's bag
        MarketRequest list;
        list.set_category(COMMON);
        auto market = Send<MarketResponse>(list);
        for (auto& item : market.marketitems()) {
            if (item.sellid() != prop) continue;
            MarkeBuyRequest buy;
            buy.set_marketitemid(item.id());
            buy.set_count(1);
            for (int32_t held = PropCount(*m_player, prop); held < needed; ++held)
                if (Send<MarkeBuyResponse>(buy).has_responsestatus()) return;
        }
    }
};

}  // namespace

TEST_F(Story, CanBePlayedToItsEnd) {
    // The server doesn't give the tasks in the order of the table, so look for one that the player has.
    for (auto remaining = ConfTask::Array(); !remaining.empty();) {
        auto next =
            std::find_if(remaining.begin(), remaining.end(), [&](auto* row) { return PlayerTaskId(*row); });
        auto* row = next == remaining.end() ? remaining.front() : *next;
        CompleteAndClaim(*row);  // Fails if the player has none of the remaining tasks.
        if (HasFatalFailure()) return;
        ExpectNoOtherTaskCompleted(row->id);
        remaining.erase(next);
    }
    auto chapters = Send<SCChapterListResponse>(CSChapterListRequest());
    for (auto& chapter : chapters.chapters())
        EXPECT_EQ(chapter.status(), static_cast<int>(ChapterStatus::DONE)) << chapter.chapterid();
}

TEST_F(Story, ShowsATaskAsDoneBeforeItsRewardIsClaimed) {
    auto& tasks = ConfChapter::Get(1)->taskIds;
    CompleteAndClaim(*ConfTask::Get(tasks[0]));
    CSChapterDetailRequest request;
    request.set_playerchapterid(
        Send<SCChapterListResponse>(CSChapterListRequest()).chapters(0).playerchapterid());
    // The details of a chapter contain its tasks, whose status is a ChapterStatus, too.
    auto statusOfSecondTask = [&] {
        return static_cast<ChapterStatus>(Send<SCChapterDetailResponse>(request).tasks(1).status());
    };
    // The reply to a ping contains the messages that the server has queued, and empties the queue.
    auto receivesChapterDetails = [&] {
        auto ping = Send<SCPingResponse>(CSPingRequest());
        return std::ranges::count(ping.content(), EngineCore::MessageDefine::SCChapterDetailResponse,
                                  &PingResponseContent::msgid) > 0;
    };
    EXPECT_TRUE(receivesChapterDetails()) << "must be sent when the first task is completed";
    EXPECT_EQ(statusOfSecondTask(), ChapterStatus::UNLOCK);
    MeetConditions(*ConfTask::Get(tasks[1]));
    EXPECT_EQ(statusOfSecondTask(), ChapterStatus::DONE);
    EXPECT_TRUE(receivesChapterDetails()) << "must be sent again when the second task is completed";
}

TEST_F(Story, HasAllTextsOfEachActivity) {
    for (auto* activity : ConfActivityBase::Array()) {
        if (!activity->activeId) continue;  // It has no row of ConfActiveDrop, which contains the texts.
        CSActivityRequest request;
        request.set_id(activity->id);
        auto details = Send<SCActivityDropResponse>(request);
        auto& fields = *details.GetDescriptor();
        for (int i = 0; i < fields.field_count(); ++i) {
            auto* field = fields.field(i);
            if (field->type() != field->TYPE_STRING) continue;
            EXPECT_NE(details.GetReflection()->GetString(details, field), "") << field->name();
        }
    }
}

TEST_F(Story, HidesLockedChapters) {
    auto chapters = Send<SCChapterListResponse>(CSChapterListRequest()).chapters();
    // Details of a locked chapter, such as its people, would spoil the story.
    auto countPeople = [&](int64_t playerChapterId) {
        CSChapterDetailRequest request;
        request.set_playerchapterid(playerChapterId);
        return Send<SCChapterDetailResponse>(request).npcs_size();
    };
    ASSERT_EQ(chapters.size(), 1);
    auto first = chapters.at(0).playerchapterid();  // The server numbers them in the order of the chapters.
    EXPECT_GT(countPeople(first), 0);
    EXPECT_EQ(countPeople(first + 1), 0) << "must refuse the second chapter, which is locked";
    EXPECT_EQ(countPeople(std::numeric_limits<int64_t>::min()), 0) << "must refuse an invalid id";
}

TEST_F(Story, TakesSomeDaysToHireTheWholeTeam) {
    for (int64_t task : ConfChapter::Get(1)->taskIds) {
        CompleteAndClaim(*ConfTask::Get(task));
        if (HasFatalFailure()) return;
    }
    constexpr size_t initialTeamSize = 2;
    std::vector<size_t> teamSizes;  // one for each day
    while (teamSizes.size() < 20 && PlayerOfficerIds().size() < ConfOfficer::Array().size()) {
        for (auto* officer : ConfOfficer::Array()) {
            auto* row = ConfCombineFormula::Get(officer->unlockFormula);  // the props that hiring needs
            for (auto [prop, count, isUsedUp] : row->Ingredients()) BuyInTheMarket(prop, count);
            CSOfficerCombineRequest hire;
            hire.set_officerid(officer->id);
            m_player->Send(hire);
        }
        teamSizes.push_back(PlayerOfficerIds().size());
        m_player->PassTime(24 * 3600);
        constexpr int64_t sceneOfTheFirstChapter = 10103;
        for (int search = 0; search < 3; ++search)
            Play(sceneOfTheFirstChapter);  // earns coins for the next day
    }
    SCOPED_TRACE(testing::PrintToString(teamSizes));
    EXPECT_GT(teamSizes.front(), initialTeamSize) << "must be able to hire someone on the first day";
    EXPECT_GE(teamSizes.size(), 4u) << "must not hire the whole team too early";
    EXPECT_LE(teamSizes.size(), 12u) << "must not take too long";
}

// Exhibits are the objects in a scene. The player has to find the task exhibits, the others are decoration.
TEST_F(Story, HasEnoughExhibitsForEachScene) {
    AddAttribute(*m_player, masterKey, 1);  // unlocks all scenes
    for (auto* row : ConfScene::Array()) {
        m_player->PassTime(24 * 3600);  // restores the energy
        CSSceneEnterRequest enter;
        enter.set_sceneid(row->id);
        enter.add_officerids(PlayerOfficerIds().front());
        auto scene = Send<SCSceneEnterResponse>(enter);
        EXPECT_EQ(scene.taskexhibits_size(), row->exhibitTask) << "scene " << row->id;
        EXPECT_EQ(scene.sceneexhibits_size(), row->exhibitTotal - row->exhibitTask) << "scene " << row->id;
        for (int64_t exhibit : scene.taskexhibits()) EXPECT_TRUE(Confexhibit::Get(exhibit)) << exhibit;
    }
}
