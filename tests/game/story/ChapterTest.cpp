// The player's cases, as the server tells of them.
#include <gmock/gmock.h>

#include "config/tables/ServiceTables.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/StoryEvents.h"
#include "game/story/ChapterSystem.h"
#include "net/Replies.h"
#include "support/ErrorLines.h"
#include "support/TablesFile.h"

using namespace QuarinGame;
using namespace GameEvents;
using Platform::Bind;
using testing::ElementsAre;

namespace {

constexpr int locked = 0, open = 1, done = 2;

template <class Message>
void Receive(const Message& message) {
    EngineCore::MessageHandler::Call(Message::descriptor()->options().GetExtension(::messageId),
                                     std::make_shared<const Message>(message));
}
// The player's own number of a chapter is its id and 100.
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

// A game of five chapters.
struct Chapters : testing::Test {
    TablesFile tables;
    std::vector<int64_t> asked;  // for their details
    std::vector<std::string> told;
    Platform::Ref<ChapterSystem> chapters;

    Chapters() {
        for (int64_t id = 1; id <= 5; ++id) tables.Add(ConfChapter{.id = id, .taskIds = {id + 1000}});
        tables.Add(ConfServiceConfig{.id = 22, .fieldValue = "5"});
        SQLiteHelper::Initialize(tables.Path());
        NetWorkEvents::SendAsyncMsg = Bind(nullptr, [this](const NetWorkEvents::Request& request) {
            if (auto detail = std::dynamic_pointer_cast<const CSChapterDetailRequest>(request))
                asked.push_back(detail->playerchapterid());
        });
        for (auto [event, name] : {std::pair(&ChapterEvents::OnUnlockChapter, "unlocked"),
                                   {&ChapterEvents::OnDoneChapter, "done"},
                                   {&ChapterEvents::OnChapterInfoUpdated, "updated"}})
            *event += Bind(nullptr, [this, name](const Platform::Weak<ChapterInfo>& chapter) {
                told.push_back(name + std::to_string(chapter->m_chapterID));
            });
        chapters = Platform::Make<ChapterSystem>();
    }
    int64_t Current() const {
        auto current = chapters->CurrentChapterInfo();
        return current ? current->m_chapterID : 0;
    }
};

TEST_F(Chapters, TheStoryIsWhereTheServerSays) {
    struct {
        std::vector<int> statuses;
        int64_t current;
        std::vector<int64_t> asked;
    } cases[] = {{{}, 0, {}},
                 {{open}, 1, {101}},
                 {{open, open}, 2, {101, 102}},
                 {{done, done, done}, 3, {103}},
                 {{done, done, done, done, done}, 5, {105}}};
    for (auto& c : cases) {
        chapters->Dispose();
        chapters = Platform::Make<ChapterSystem>();
        asked.clear();
        ReceiveChapters(c.statuses);
        EXPECT_EQ(Current(), c.current);
        EXPECT_EQ(asked, c.asked);
        EXPECT_EQ(chapters->PlayerChapterSet().size(), 5u);
    }
}

TEST_F(Chapters, OpenAndCloseAsTheServerTells) {
    ReceiveChapters({open});
    asked.clear();
    ReceiveStatus(1, done);
    ReceiveStatus(2, open);
    EXPECT_THAT(told, ElementsAre("done1", "updated1", "unlocked2", "updated2"));
    EXPECT_EQ(Current(), 2);
    EXPECT_THAT(asked, ElementsAre(102));

    ReceiveStatus(2, open);
    ReceiveStatus(9, open);
    EXPECT_EQ(told.size(), 5u) << "nothing opened, and there is no ninth one";
    TaskEvents::OnAcceptNewTask(1002);
    EXPECT_THAT(asked, ElementsAre(102, 102)) << "a new task brings people and scenes";

    chapters->Dispose();
    ReceiveStatus(3, open);
    TaskEvents::OnAcceptNewTask(1003);
    EXPECT_EQ(told.size(), 5u);
    EXPECT_EQ(asked.size(), 2u);
}

TEST_F(Chapters, ASecondListLeavesTheStoryWhereItIs) {
    ReceiveChapters({done, open});
    ExpectErrorLine("chapter uuid 101 exist");
    ReceiveChapters({open, open});
    EXPECT_EQ(Current(), 2);
    EXPECT_EQ(chapters->PlayerChapterSet().size(), 5u);
}

TEST_F(Chapters, ADoneOneIsAskedForWhenSomebodyLooks) {
    ReceiveChapters({done, open});
    asked.clear();
    auto chapter = chapters->GetChapterLatestInfo(1);
    EXPECT_THAT(asked, ElementsAre(101));

    SCChapterDetailResponse detail;
    detail.set_playerchapterid(101);
    detail.add_clues()->set_clueid("soot");
    Receive(detail);
    EXPECT_TRUE(chapter->ClueInfoList().empty()) << "it names no chapter";
    detail.set_chapterid(1);
    Receive(detail);
    EXPECT_EQ(chapter->ClueInfoList().size(), 1);
    chapters->GetChapterLatestInfo(1);
    EXPECT_EQ(asked.size(), 1u);
    EXPECT_FALSE(chapters->GetChapterLatestInfo(9));
    EXPECT_EQ(chapters->FindChapterByTaskID(1003)->m_chapterID, 3);
    EXPECT_FALSE(chapters->FindChapterByTaskID(7));
}

}  // namespace
