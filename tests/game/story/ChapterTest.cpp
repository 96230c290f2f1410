// Chapters: the client's copy of their state, and the case file that shows them.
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

constexpr int locked = 0, open = 1, done = 2;

// The playerChapterId of a chapter is its id plus 100.
void ReceiveChapters(const std::vector<int>& statuses) {
    SCChapterListResponse reply;
    for (int status : statuses) {
        auto* chapter = reply.add_chapters();
        chapter->set_chapterid(reply.chapters_size());
        chapter->set_playerchapterid(reply.chapters_size() + 100);
        chapter->set_status(status);
    }
    Receive(reply);
}
void ReceiveStatus(int64_t chapter, int status) {
    SCChapterStatusChangeNotice notice;
    notice.set_chapterid(chapter);
    notice.set_playerchapterid(chapter + 100);
    notice.set_newstatus(status);
    Receive(notice);
}

// A game with five published chapters.
struct Chapters : testing::Test {
    TablesFile tables;
    std::vector<int64_t> requested;  // playerChapterIds of the detail requests
    std::vector<std::string> events;
    Platform::Ref<ChapterSystem> chapters;

    Chapters() {
        for (int64_t id = 1; id <= 5; ++id) tables.Add(ConfChapter{.id = id, .taskIds = {id + 1000}});
        tables.Set(ServiceSetting::OPEN_CHAPTERS, 5);
        SQLiteHelper::Initialize(tables.Path());
        NetWorkEvents::SendAsyncMsg = Bind(nullptr, [this](const NetWorkEvents::Request& request) {
            if (auto detail = std::dynamic_pointer_cast<const CSChapterDetailRequest>(request))
                requested.push_back(detail->playerchapterid());
        });
        for (auto [event, name] : {std::pair(&ChapterEvents::OnUnlockChapter, "unlocked"),
                                   {&ChapterEvents::OnDoneChapter, "done"},
                                   {&ChapterEvents::OnChapterInfoUpdated, "updated"}})
            *event += Bind(nullptr, [this, name](const Platform::Weak<ChapterInfo>& chapter) {
                events.push_back(name + std::to_string(chapter->m_chapterID));
            });
        chapters = Platform::Make<ChapterSystem>();
    }
    int64_t Current() const {
        auto current = chapters->CurrentChapterInfo();
        return current ? current->m_chapterID : 0;
    }
};

TEST_F(Chapters, TheListDecidesTheCurrentChapter) {
    struct {
        std::vector<int> statuses;
        int64_t current;
        std::vector<int64_t> requested;
    } cases[] = {{{}, 0, {}},
                 {{open}, 1, {101}},
                 {{open, open}, 2, {101, 102}},
                 {{done, done, done}, 3, {103}},
                 {{done, done, done, done, done}, 5, {105}},
                 {{done, locked, locked, locked, locked}, 5, {105}}};
    for (auto& c : cases) {
        chapters->Dispose();
        chapters = Platform::Make<ChapterSystem>();
        requested.clear();
        ReceiveChapters(c.statuses);
        EXPECT_EQ(Current(), c.current);
        EXPECT_EQ(requested, c.requested);
        EXPECT_EQ(chapters->PlayerChapterSet().size(), 5u);
    }
}

TEST_F(Chapters, StatusNoticesUnlockAndCloseThem) {
    ReceiveChapters({open});
    requested.clear();
    ReceiveStatus(1, done);
    ReceiveStatus(2, open);
    EXPECT_THAT(events, ElementsAre("done1", "updated1", "unlocked2", "updated2"));
    EXPECT_EQ(Current(), 2);
    EXPECT_THAT(requested, ElementsAre(101, 102));

    ReceiveStatus(2, open);
    ReceiveStatus(9, open);
    EXPECT_EQ(events.size(), 5u) << "the status was the same, and chapter 9 doesn't exist";
    TaskEvents::OnAcceptNewTask(1002);
    EXPECT_THAT(requested, ElementsAre(101, 102, 102)) << "a new task can unlock people and scenes";

    chapters->Dispose();
    ReceiveStatus(3, open);
    TaskEvents::OnAcceptNewTask(1003);
    EXPECT_EQ(events.size(), 5u);
    EXPECT_EQ(requested.size(), 3u);
}

TEST_F(Chapters, ASecondListReplacesLostNotices) {
    ReceiveChapters({done, open});
    ReceiveChapters({done, open});
    EXPECT_THAT(events, ElementsAre());
    ReceiveChapters({done, done, open});
    EXPECT_THAT(events, ElementsAre("done2", "updated2", "unlocked3", "updated3"));
    EXPECT_EQ(Current(), 3);
    ReceiveChapters({done, done, done});
    EXPECT_EQ(Current(), 3) << "the fourth one is still locked";
    EXPECT_EQ(chapters->PlayerChapterSet().size(), 5u);
}

TEST_F(Chapters, DetailsOfDoneOnesAreRequestedOnDemand) {
    ReceiveChapters({done, open});
    requested.clear();
    auto chapter = chapters->GetChapterLatestInfo(1);
    EXPECT_THAT(requested, ElementsAre(101));

    SCChapterDetailResponse detail;
    detail.set_playerchapterid(101);
    detail.add_clues()->set_clueid("soot");
    Receive(detail);
    EXPECT_TRUE(chapter->ClueInfoLIst().empty()) << "the reply has no chapter id";
    detail.set_chapterid(1);
    Receive(detail);
    EXPECT_EQ(chapter->ClueInfoLIst().size(), 1);
    chapters->GetChapterLatestInfo(1);
    EXPECT_EQ(requested.size(), 1u);
    EXPECT_FALSE(chapters->GetChapterLatestInfo(9));
    EXPECT_EQ(chapters->FindChapterByTaskID(1003)->m_chapterID, 3);
    EXPECT_FALSE(chapters->FindChapterByTaskID(7));
}

const std::string file = "UI_archives_1", map = "Panel_down:Panel_0:", clues = "Panel_down:Panel_1:",
                  people = "Panel_down:Panel_2:", tasks = "Panel_down:Panel_3:";

struct CaseFile : testing::Test {
    ClientStage stage;
    SCChapterDetailResponse detail;
    std::vector<int64_t> entered;  // scene id and chapter id of each opened start panel

    CaseFile() {
        stage.ReachLogin();
        EngineCore::FrameMgr::Instance().HideAllFrames();
        stage.Run(1);
        NetWorkEvents::SendAsyncMsg = NetWorkEvents::SendMsg = {};
        GameHooks::Story::OpenSearchStart =
            Bind(nullptr, [this](int64_t scene, const Platform::Weak<ChapterInfo>& chapter) {
                entered.push_back(scene);
                entered.push_back(chapter ? chapter->m_chapterID : 0);
            });
        GlobalInfo::MY_PLAYER_ID = 7;
        PlayerInfoManager::Instance().AddPlayerInfo(Platform::Make<PlayerInfo>(7));
        GlobalInfo::MY_PLAYER_INFO()->InitPlayerChapterSystem();
        ReceiveChapters({open});

        detail.set_chapterid(1);
        detail.set_playerchapterid(101);
        for (auto [id, status] : {std::pair(10141, 1), {10101, 0}, {10102, 2}, {20001, 1}}) {
            detail.add_scenes()->set_sceneid(id);
            detail.mutable_scenes()->rbegin()->set_status(status);
        }
        for (auto [id, status] :
             {std::pair("clue_soot.png", 1), {"clue_ticket.png", 0}, {"clue_sugar.png", 1}}) {
            detail.add_clues()->set_clueid(id);
            detail.mutable_clues()->rbegin()->set_status(status);
        }
        for (auto [id, status] : {std::pair(1001, done), {1002, open}, {1003, 0}, {1004, done}}) {
            detail.add_tasks()->set_taskid(id);
            detail.mutable_tasks()->rbegin()->set_status(status);
        }
        for (auto [id, status] : {std::pair(1, 1), {2, 0}, {3, 1}}) {
            detail.add_npcs()->set_npcid(id);
            detail.mutable_npcs()->rbegin()->set_status(status);
            detail.mutable_npcs()->rbegin()->set_dialogueid(120);
        }
    }
    void Open() {
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent(file + ".prefab");
        stage.WaitFor(file);
        stage.Run(1);
    }
    void TurnTo(const std::string& tab) {
        stage.Tap(file, "leftBtn:" + tab);
        stage.Run(0.5f);
    }
    bool Shows(const std::string& id) { return stage.Find(file, id)->IsActive(); }
    int Rows(const std::string& list) {
        int rows = 0;
        for (auto& row : stage.Find(file, list)->Children()) rows += row->IsActive();
        return rows;
    }
};

TEST_F(CaseFile, OpensTheStartPanelOfAScene) {
    Open();
    EXPECT_EQ(Rows(map + "SceneGrid"), 0) << "the details are missing";
    Receive(detail);
    stage.Run(0.5f);
    EXPECT_EQ(Rows(map + "SceneGrid"), 2);
    auto place = [&](const std::string& id) { return stage.Find(file, id)->GetTransform()->Position(); };
    EXPECT_TRUE(Platform::Near(place("Panel_down:Panel_0:SceneGrid[1]"), place("20001")));
    EXPECT_EQ(stage.Text(file, map + "SceneGrid[0]:Text"), "The Evidence Room");
    stage.Tap(file, map + "SceneGrid[0]:RawImage");
    EXPECT_THAT(entered, ElementsAre(10141, 1));
}

TEST_F(CaseFile, OffersTheLastSceneOnceAllCluesAreFound) {
    Receive(detail);
    Open();
    TurnTo("ClueTag");
    EXPECT_EQ(stage.Text(file, clues + "Text"), "2 / 3");
    EXPECT_EQ(Rows(clues + "ClueView:grid"), 2);
    EXPECT_FALSE(Shows(clues + "Button"));
    EXPECT_EQ(stage.Text(file, clues + "ClueView:grid[0]:Text"), "Soot from a Cold Lamp");

    detail.mutable_clues(1)->set_status(1);
    Receive(detail);
    EXPECT_EQ(stage.Text(file, clues + "Text"), "3 / 3");
    stage.Run(0.1f);
    stage.Tap(file, clues + "Button");
    EXPECT_THAT(entered, ElementsAre(10103, 0));
}

TEST_F(CaseFile, ListsDoneTasksFirst) {
    Receive(detail);
    Open();
    TurnTo("TaskTag");
    std::vector<std::string> names;
    for (int i = 0; i < Rows(tasks + "TaskScrollView:grid"); ++i)
        names.push_back(
            stage.Text(file, tasks + "TaskScrollView:grid[" + std::to_string(i) + "]:Toggle:Label"));
    EXPECT_THAT(names, ElementsAre("A Desk of Your Own", "Sticky Footprints", "The Man Who Counts Steps"));
}

TEST_F(CaseFile, StartsADialogueWithAPerson) {
    Receive(detail);
    Open();
    TurnTo("NPCTag");
    EXPECT_EQ(Rows(people + "grid"), 2);
    stage.Tap(file, people + "grid[1]:RawImage");
    stage.Run(0.5f);
    EXPECT_EQ(stage.Text(file, "Panel_detail:Image:Panel:Text"), "Silas Farthing");
    EXPECT_EQ(stage.Text(file, "Panel_detail:Image:Panel:Text_2 (1)"),
              "Buys anything, remembers nothing, keeps excellent books.\n"
              "He was offered no prism. He is a little offended.\n");

    std::vector<std::string> backdrops;
    SceneEvents::OnEnterTalkScene =
        Bind(nullptr, [&](const std::string& backdrop) { backdrops.push_back(backdrop); });
    stage.Tap(file, "Panel_detail:Image:Button_converse");
    stage.WaitUntilGone(file);
    EXPECT_THAT(backdrops, ElementsAre("FarthingsPawnshop"));
}

// With all paragraphs that the player can unlock.
TEST_F(CaseFile, FitsTheDescriptionsOfAllPeople) {
    Open();
    TurnTo("NPCTag");
    detail.clear_npcs();
    auto* known = detail.add_npcs();
    known->set_status(1);
    for (auto* language : {"en_GB.UTF-8", "zh_CN.UTF-8"}) {
        setenv("LC_ALL", language, 1);
        LocalizeModule::InitLocalizeLanguage();
        for (auto* person : ConfNpc::Array()) {
            known->set_npcid(person->id);
            known->set_dialogueid(person->dialogueId4);
            Receive(detail);
            stage.Tap(file, people + "grid[0]:RawImage");
            stage.Run(0.5f);
            EXPECT_THAT(FindTextOverflows(), testing::IsEmpty());
            stage.Tap(file, "Panel_detail:Image:Button");
            stage.Run(0.5f);
        }
    }
}

TEST_F(CaseFile, HasAReportOnlyForDoneChapters) {
    Receive(detail);
    Open();
    EXPECT_FALSE(Shows("leftBtn:ChapterDescTag"));
    ReceiveStatus(1, done);
    TurnTo("ChapterDescTag");
    EXPECT_EQ(stage.Text(file, "CaseDocView:Viewport:Content:Text"), "Eleven Minutes of Dark");
    ReceiveStatus(1, open);
    stage.Run(0.5f);
    EXPECT_TRUE(Shows("Panel_down:Panel_0")) << "only a done chapter has a report";
}

TEST_F(CaseFile, ShowsTheLastUpdatedChapter) {
    Open();
    TurnTo("NPCTag");
    ReceiveStatus(1, done);
    ReceiveStatus(2, open);
    EXPECT_EQ(stage.Text(file, "RawImage_case:Text"), "The Midnight Baker");
    EXPECT_TRUE(Shows("Panel_down:Panel_2")) << "the tab stays";
    Receive(detail);
    EXPECT_EQ(stage.Text(file, "RawImage_case:Text"), "Eleven Minutes of Dark");

    EngineCore::EngineCoreEvents::UIEvent::HideUIEvent(file + ".prefab");
    stage.WaitUntilGone(file);
    Open();
    EXPECT_EQ(stage.Text(file, "RawImage_case:Text"), "The Midnight Baker") << "the current case";
    EXPECT_TRUE(Shows("Panel_down:Panel_0"));
}

TEST_F(CaseFile, OpensUnlockedChaptersFromThePicker) {
    Open();
    auto look = [&] {
        stage.Tap(file, "RawImage_case:Button_list");
        stage.Run(0.5f);
    };
    auto turn = [&](float by) {
        stage.Press({568, 340});
        stage.Move({568 + by, 340}, 0.3f);
        stage.Release();
        stage.Run(1);
    };
    look();
    EXPECT_EQ(stage.Text(file, "Panel_caselist:Text_number"),
              Platform::Join("1 / ", ConfChapter::Array().size()));
    turn(-300);
    EXPECT_EQ(stage.Text(file, "Panel_caselist:Text_name"), "The Midnight Baker");
    EXPECT_EQ(stage.Text(file, "Panel_caselist:Text_number"),
              Platform::Join("2 / ", ConfChapter::Array().size()));
    stage.Tap(file, "Panel_caselist:Button_send");
    stage.Run(0.5f);
    EXPECT_TRUE(Shows("Panel_caselist")) << "the chapter is locked";
    stage.Tap(file, "Panel_caselist:cabinet:Button_close");
    stage.Run(0.5f);

    ReceiveStatus(1, done);
    ReceiveStatus(2, open);
    EXPECT_EQ(stage.Text(file, "RawImage_case:Text"), "The Midnight Baker");
    look();
    EXPECT_EQ(stage.Text(file, "Panel_caselist:Text_number"),
              Platform::Join("2 / ", ConfChapter::Array().size()));
    turn(300);
    stage.Tap(file, "Panel_caselist:Button_send");
    stage.WaitFor(file);
    EXPECT_EQ(stage.Text(file, "RawImage_case:Text"), "Eleven Minutes of Dark");
}

}  // namespace
