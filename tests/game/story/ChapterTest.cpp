// Chapters of the story: the client's copy of their state, and the "case file", the window about a chapter.
#include <gmock/gmock.h>

#include <cstdlib>

#include "client/GameHooks.h"
#include "client/player/PlayerInfoManager.h"
#include "client/services/LocalizeModule.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/ServiceTables.h"
#include "events/UIEvent.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/SceneEvents.h"
#include "events/game/StoryEvents.h"
#include "game/story/ChapterSystem.h"
#include "main/TextOverflows.h"
#include "net/Replies.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "support/Receive.h"
#include "support/TablesFile.h"
#include "ui/windows/FrameMgr.h"

using namespace QuarinGame;
using namespace GameEvents;
using Platform::Bind;
using testing::ElementsAre;

namespace {

// Statuses in messages. Tasks are in progress instead of unlocked. Scenes, clues and people are never done.
constexpr int locked = 0, unlocked = 1, inProgress = 1, done = 2;

// Detail requests don't contain the chapter's id, but the server's id of the player's progress in it.
int64_t PlayerChapterId(int64_t chapter) { return chapter + 100; }
// The only task of a chapter in the fixture Chapters.
int64_t TaskOf(int64_t chapter) { return chapter + 1000; }

// Receives the list of chapters from the server. The first status is that of chapter 1.
void ReceiveChapters(const std::vector<int>& statuses) {
    SCChapterListResponse reply;
    for (int status : statuses) {
        auto* chapter = reply.add_chapters();
        chapter->set_chapterid(reply.chapters_size());
        chapter->set_playerchapterid(PlayerChapterId(reply.chapters_size()));
        chapter->set_status(status);
    }
    Receive(reply);
}
void ReceiveStatus(int64_t chapter, int status) {
    SCChapterStatusChangeNotice notice;
    notice.set_chapterid(chapter);
    notice.set_playerchapterid(PlayerChapterId(chapter));
    notice.set_newstatus(status);
    Receive(notice);
}

// A game with five published chapters.
struct Chapters : testing::Test {
    TablesFile tables;
    std::vector<int64_t> requestedDetails;  // playerChapterIds in the requests
    std::vector<std::string> events;        // such as "done1" for chapter 1
    Platform::Ref<ChapterSystem> chapters;

    Chapters() {
        for (int64_t id = 1; id <= 5; ++id) tables.Add(ConfChapter{.id = id, .taskIds = {TaskOf(id)}});
        tables.Set(ServiceSetting::OPEN_CHAPTERS, 5);
        SQLiteHelper::Initialize(tables.Path());
        NetWorkEvents::SendAsyncMsg = Bind([this](const NetWorkEvents::Request& request) {
            if (auto detail = std::dynamic_pointer_cast<const CSChapterDetailRequest>(request))
                requestedDetails.push_back(detail->playerchapterid());
        });
        for (auto [event, name] : {std::pair(&ChapterEvents::OnUnlockChapter, "unlocked"),
                                   {&ChapterEvents::OnDoneChapter, "done"},
                                   {&ChapterEvents::OnChapterInfoUpdated, "updated"}})
            *event += Bind([this, name](const Platform::Weak<ChapterInfo>& chapter) {
                events.push_back(name + std::to_string(chapter->m_chapterID));
            });
        chapters = Platform::Make<ChapterSystem>();
    }
    int64_t CurrentChapter() const {  // 0 if there is none
        auto current = chapters->CurrentChapterInfo();
        return current ? current->m_chapterID : 0;
    }
};

// The last unlocked chapter is the current one, or else the last done one. The client requests the details of
// all unlocked chapters and of the current one.
TEST_F(Chapters, TheListFromTheServerDeterminesTheCurrentChapter) {
    struct {
        std::vector<int> statuses;
        int64_t currentChapter;
        std::vector<int64_t> requestedDetails;
    } cases[] = {{{}, 0, {}},
                 {{unlocked}, 1, {101}},
                 {{unlocked, unlocked}, 2, {101, 102}},
                 {{done, done, done}, 3, {103}},
                 {{done, done, done, done, done}, 5, {105}},
                 // Only a newer version of the game has a sixth chapter.
                 {{done, done, done, done, done, unlocked}, 5, {105}},
                 // If no listed chapter is unlocked, all count as done. The server lists no locked ones.
                 {{done, locked, locked, locked, locked}, 5, {105}}};
    for (auto& c : cases) {
        chapters->Dispose();
        chapters = Platform::Make<ChapterSystem>();
        requestedDetails.clear();
        ReceiveChapters(c.statuses);
        EXPECT_EQ(CurrentChapter(), c.currentChapter);
        EXPECT_EQ(requestedDetails, c.requestedDetails);
        EXPECT_EQ(chapters->PlayerChapterSet().size(), 5u)
            << "must include chapters that the server didn't list";
    }
}

TEST_F(Chapters, FollowStatusNoticesAndNewTasksUntilDisposed) {
    ReceiveChapters({unlocked});
    requestedDetails.clear();
    ReceiveStatus(1, done);
    ReceiveStatus(2, unlocked);
    EXPECT_THAT(events, ElementsAre("done1", "updated1", "unlocked2", "updated2"));
    EXPECT_EQ(CurrentChapter(), 2);
    EXPECT_THAT(requestedDetails, ElementsAre(101, 102));

    ReceiveStatus(2, unlocked);
    EXPECT_THAT(events, ElementsAre("done1", "updated1", "unlocked2", "updated2", "updated2"))
        << "chapter 2 must not be reported as unlocked twice";
    ReceiveStatus(9, unlocked);
    EXPECT_EQ(events.size(), 5u) << "a notice about an unknown chapter must be ignored";
    TaskEvents::OnAcceptNewTask(TaskOf(2));
    EXPECT_THAT(requestedDetails, ElementsAre(101, 102, 102))
        << "must request the details again: a new task can unlock people and scenes";

    chapters->Dispose();
    ReceiveStatus(3, unlocked);
    TaskEvents::OnAcceptNewTask(TaskOf(3));
    EXPECT_EQ(events.size(), 5u) << "must ignore notices once disposed";
    EXPECT_EQ(requestedDetails.size(), 3u) << "must ignore new tasks once disposed";
}

TEST_F(Chapters, ALaterListMakesUpForLostNotices) {
    ReceiveChapters({done, unlocked});
    ReceiveChapters({done, unlocked});
    EXPECT_THAT(events, ElementsAre()) << "an unchanged list must cause no events";
    ReceiveChapters({done, done, unlocked});
    EXPECT_THAT(events, ElementsAre("done2", "updated2", "unlocked3", "updated3"));
    EXPECT_EQ(CurrentChapter(), 3);
    ReceiveChapters({done, done, done});
    EXPECT_EQ(CurrentChapter(), 3) << "must stay the current chapter while chapter 4 is locked";
    EXPECT_EQ(chapters->PlayerChapterSet().size(), 5u);
}

TEST_F(Chapters, RequestTheDetailsOfADoneChapterOnceWhenNeeded) {
    ReceiveChapters({done, unlocked});
    requestedDetails.clear();
    auto chapter = chapters->GetChapterLatestInfo(1);
    EXPECT_THAT(requestedDetails, ElementsAre(101));

    SCChapterDetailResponse detail;
    detail.set_playerchapterid(101);
    detail.add_clues()->set_clueid("soot");
    Receive(detail);
    EXPECT_TRUE(chapter->ClueInfoLIst().empty()) << "must ignore a reply without a chapter id";
    detail.set_chapterid(1);
    Receive(detail);
    EXPECT_EQ(chapter->ClueInfoLIst().size(), 1);
    chapters->GetChapterLatestInfo(1);
    EXPECT_EQ(requestedDetails.size(), 1u) << "must not request known details again";
}

TEST_F(Chapters, AreFoundByIdAndByTask) {
    ReceiveChapters({unlocked});
    EXPECT_EQ(chapters->GetChapterLatestInfo(1)->m_chapterID, 1);
    EXPECT_FALSE(chapters->GetChapterLatestInfo(9));
    EXPECT_EQ(chapters->FindChapterByTaskID(TaskOf(3))->m_chapterID, 3);
    EXPECT_FALSE(chapters->FindChapterByTaskID(7));
}

const std::string caseFile = "UI_archives_1",
                  mapPanel = "Panel_down:Panel_0:", cluesPanel = "Panel_down:Panel_1:",
                  peoplePanel = "Panel_down:Panel_2:", tasksPanel = "Panel_down:Panel_3:";

// The case file of a player in chapter 1. The test takes the place of the game server.
struct CaseFile : testing::Test {
    ClientStage stage;
    SCChapterDetailResponse detail;  // a reply about chapter 1; tests call Receive(detail)
    // Two numbers per opened start window of a search: the scene's id, and the passed chapter's (0: none).
    std::vector<int64_t> openedSearches;

    CaseFile() {
        stage.ReachLogin();
        EngineCore::FrameMgr::Instance().HideAllFrames();
        stage.WaitSeconds(1);
        NetWorkEvents::SendAsyncMsg = NetWorkEvents::SendMsg = {};
        GameHooks::Story::OpenSearchStart =
            Bind([this](int64_t scene, const Platform::Weak<ChapterInfo>& chapter) {
                openedSearches.push_back(scene);
                openedSearches.push_back(chapter ? chapter->m_chapterID : 0);
            });
        GlobalInfo::MY_PLAYER_ID = 7;
        PlayerInfoManager::Instance().AddPlayerInfo(Platform::Make<PlayerInfo>(7));
        GlobalInfo::MY_PLAYER_INFO()->InitPlayerChapterSystem();
        ReceiveChapters({unlocked});

        detail.set_chapterid(1);
        detail.set_playerchapterid(101);
        // 20001 is a jigsaw, the others are search scenes. Scenes are never done: 10102 counts as locked.
        for (auto [id, status] :
             {std::pair(10141, unlocked), {10101, locked}, {10102, done}, {20001, unlocked}}) {
            detail.add_scenes()->set_sceneid(id);
            detail.mutable_scenes()->rbegin()->set_status(status);
        }
        for (auto [id, status] : {std::pair("clue_soot.png", unlocked),
                                  {"clue_ticket.png", locked},
                                  {"clue_sugar.png", unlocked}}) {
            detail.add_clues()->set_clueid(id);
            detail.mutable_clues()->rbegin()->set_status(status);
        }
        for (auto [id, status] : {std::pair(1001, done), {1002, inProgress}, {1003, locked}, {1004, done}}) {
            detail.add_tasks()->set_taskid(id);
            detail.mutable_tasks()->rbegin()->set_status(status);
        }
        for (auto [id, status] : {std::pair(1, unlocked), {2, locked}, {3, unlocked}}) {
            detail.add_npcs()->set_npcid(id);
            detail.mutable_npcs()->rbegin()->set_status(status);
            // Only person 3 has this dialogue, as their third one. Each dialogue after the first reveals a
            // paragraph of the person's description.
            detail.mutable_npcs()->rbegin()->set_dialogueid(120);
        }
    }
    void Open() {
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent(caseFile + ".prefab");
        stage.WaitFor(caseFile);
        stage.WaitSeconds(1);
    }
    void SelectTab(const std::string& tab) {
        stage.Tap(caseFile, "leftBtn:" + tab);
        stage.WaitSeconds(0.5f);
        int visiblePanels = 0;
        for (char panel = '0'; panel < '5'; ++panel)
            visiblePanels += IsActive(std::string("Panel_down:Panel_") + panel);
        EXPECT_EQ(visiblePanels, 1) << "only the panel of " << tab << " must be visible";
    }
    bool IsActive(const std::string& id) { return stage.Find(caseFile, id)->IsActive(); }
    int CountEntries(const std::string& list) {
        int entries = 0;
        for (auto& entry : stage.Find(caseFile, list)->Children()) entries += entry->IsActive();
        return entries;
    }
};

TEST_F(CaseFile, ShowsTheUnlockedScenesOnAMapAndOpensThem) {
    Open();
    EXPECT_EQ(CountEntries(mapPanel + "SceneGrid"), 0) << "must be empty until the details arrive";
    Receive(detail);
    stage.WaitSeconds(0.5f);
    EXPECT_EQ(CountEntries(mapPanel + "SceneGrid"), 2);
    auto position = [&](const std::string& id) {
        return stage.Find(caseFile, id)->GetTransform()->Position();
    };
    EXPECT_TRUE(Platform::Near(position(mapPanel + "SceneGrid[1]"), position("20001")))
        << "must lie on the map's marker, whose name is the scene's id";
    EXPECT_EQ(stage.Text(caseFile, mapPanel + "SceneGrid[0]:Text"),
              LocalizeModule::GetString("scene.evidence_room"));
    stage.Tap(caseFile, mapPanel + "SceneGrid[0]:RawImage");
    EXPECT_THAT(openedSearches, ElementsAre(10141, 1));
}

TEST_F(CaseFile, OffersTheLastSceneOnceAllCluesAreFound) {
    Receive(detail);
    Open();
    SelectTab("ClueTag");
    EXPECT_EQ(stage.Text(caseFile, cluesPanel + "Text"), "2 / 3");
    EXPECT_EQ(CountEntries(cluesPanel + "ClueView:grid"), 2);
    EXPECT_FALSE(IsActive(cluesPanel + "Button"));
    EXPECT_EQ(stage.Text(caseFile, cluesPanel + "ClueView:grid[0]:Text"),
              LocalizeModule::GetString("clue_soot"));

    detail.mutable_clues(1)->set_status(unlocked);
    Receive(detail);
    EXPECT_EQ(stage.Text(caseFile, cluesPanel + "Text"), "3 / 3");
    stage.WaitSeconds(0.1f);
    stage.Tap(caseFile, cluesPanel + "Button");
    EXPECT_THAT(openedSearches, ElementsAre(/*endSceneId in the table*/ 10103, /*no chapter*/ 0));
}

TEST_F(CaseFile, ListsDoneTasksFirst) {
    Receive(detail);
    Open();
    SelectTab("TaskTag");
    std::vector<std::string> names;
    for (int i = 0; i < CountEntries(tasksPanel + "TaskScrollView:grid"); ++i)
        names.push_back(
            stage.Text(caseFile, tasksPanel + "TaskScrollView:grid[" + std::to_string(i) + "]:Toggle:Label"));
    // Tasks 1001 and 1004 are done, 1002 is in progress.
    EXPECT_THAT(names,
                ElementsAre(LocalizeModule::GetString("task.desk"), LocalizeModule::GetString("task.pier"),
                            LocalizeModule::GetString("task.keeper")));
}

TEST_F(CaseFile, DescribesAPersonAndStartsTheirDialogue) {
    Receive(detail);
    Open();
    SelectTab("NPCTag");
    EXPECT_EQ(CountEntries(peoplePanel + "grid"), 2) << "must list only unlocked people";
    stage.Tap(caseFile, peoplePanel + "grid[1]:RawImage");
    stage.WaitSeconds(0.5f);
    EXPECT_EQ(stage.Text(caseFile, "Panel_detail:Image:Panel:Text"),
              LocalizeModule::GetString("npc.farthing"));
    EXPECT_EQ(stage.Text(caseFile, "Panel_detail:Image:Panel:Text_2 (1)"),
              LocalizeModule::GetString("npc.farthing.background") + "\n" +
                  LocalizeModule::GetString("npc.farthing.caseDescs") + "\n");

    std::vector<std::string> dialoguePlaces;
    SceneEvents::OnEnterTalkScene = Bind([&](const std::string& place) { dialoguePlaces.push_back(place); });
    stage.Tap(caseFile, "Panel_detail:Image:Button_converse");
    stage.WaitUntilGone(caseFile);
    EXPECT_THAT(dialoguePlaces, ElementsAre("FarthingsPawnshop"));
}

TEST_F(CaseFile, HasRoomForTheCompleteDescriptionOfEachPerson) {
    Open();
    SelectTab("NPCTag");
    detail.clear_npcs();
    auto* info = detail.add_npcs();
    info->set_status(unlocked);
    for (auto* language : {"en_GB.UTF-8", "zh_CN.UTF-8"}) {
        setenv("LC_ALL", language, 1);
        LocalizeModule::InitLocalizeLanguage();
        for (auto* person : ConfNpc::Array()) {
            info->set_npcid(person->id);
            // The description is complete once this dialogue is offered.
            info->set_dialogueid(person->dialogueId4);
            Receive(detail);
            stage.Tap(caseFile, peoplePanel + "grid[0]:RawImage");
            stage.WaitSeconds(0.5f);
            EXPECT_THAT(FindTextOverflows(), testing::IsEmpty());
            stage.Tap(caseFile, "Panel_detail:Image:Button");  // closes the description
            stage.WaitSeconds(0.5f);
        }
    }
}

TEST_F(CaseFile, HasAReportOnlyForDoneChapters) {
    Receive(detail);
    Open();
    EXPECT_FALSE(IsActive("leftBtn:ChapterDescTag"));
    ReceiveStatus(1, done);
    SelectTab("ChapterDescTag");
    EXPECT_EQ(stage.Text(caseFile, "CaseDocView:Viewport:Content:Text"),
              LocalizeModule::GetString("chapter.1"));
    ReceiveStatus(1, unlocked);
    stage.WaitSeconds(0.5f);
    EXPECT_TRUE(IsActive("Panel_down:Panel_0"))
        << "the map must replace the report, as the chapter isn't done";
}

TEST_F(CaseFile, ShowsTheLastUpdatedChapterUntilTheWindowCloses) {
    Open();
    SelectTab("NPCTag");
    ReceiveStatus(1, done);
    ReceiveStatus(2, unlocked);
    EXPECT_EQ(stage.Text(caseFile, "RawImage_case:Text"), LocalizeModule::GetString("chapter.2"));
    EXPECT_TRUE(IsActive("Panel_down:Panel_2")) << "the selected tab must stay";
    Receive(detail);
    EXPECT_EQ(stage.Text(caseFile, "RawImage_case:Text"), LocalizeModule::GetString("chapter.1"));

    EngineCore::EngineCoreEvents::UIEvent::HideUIEvent(caseFile + ".prefab");
    stage.WaitUntilGone(caseFile);
    Open();
    EXPECT_EQ(stage.Text(caseFile, "RawImage_case:Text"), LocalizeModule::GetString("chapter.2"))
        << "must show the current chapter";
    EXPECT_TRUE(IsActive("Panel_down:Panel_0")) << "the map must be selected again";
}

TEST_F(CaseFile, OpensChaptersFromTheChapterListUnlessLocked) {
    Open();
    auto openList = [&] {
        stage.Tap(caseFile, "RawImage_case:Button_list");
        stage.WaitSeconds(0.5f);
    };
    // A drag to the left (negative) selects the next chapter, a drag to the right the previous one.
    auto dragCards = [&](float deltaX) {
        Platform::Vec2 cardPosition{568, 340};
        stage.Press(cardPosition);
        stage.Move(cardPosition + Platform::Vec2(deltaX, 0), 0.3f);
        stage.Release();
        stage.WaitSeconds(1);
    };
    openList();
    EXPECT_EQ(stage.Text(caseFile, "Panel_caselist:Text_number"),
              Platform::Join("1 / ", ConfChapter::Array().size()));
    dragCards(-300);
    EXPECT_EQ(stage.Text(caseFile, "Panel_caselist:Text_name"), LocalizeModule::GetString("chapter.2"));
    EXPECT_EQ(stage.Text(caseFile, "Panel_caselist:Text_number"),
              Platform::Join("2 / ", ConfChapter::Array().size()));
    stage.Tap(caseFile, "Panel_caselist:Button_send");
    stage.WaitSeconds(0.5f);
    EXPECT_TRUE(IsActive("Panel_caselist")) << "a locked chapter must not open";
    stage.Tap(caseFile, "Panel_caselist:cabinet:Button_close");
    stage.WaitSeconds(0.5f);

    ReceiveStatus(1, done);
    ReceiveStatus(2, unlocked);
    EXPECT_EQ(stage.Text(caseFile, "RawImage_case:Text"), LocalizeModule::GetString("chapter.2"));
    openList();
    EXPECT_EQ(stage.Text(caseFile, "Panel_caselist:Text_number"),
              Platform::Join("2 / ", ConfChapter::Array().size()));
    dragCards(300);
    stage.Tap(caseFile, "Panel_caselist:Button_send");
    stage.WaitFor(caseFile);
    EXPECT_EQ(stage.Text(caseFile, "RawImage_case:Text"), LocalizeModule::GetString("chapter.1"));
}

}  // namespace
