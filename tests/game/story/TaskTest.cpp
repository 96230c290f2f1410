// The player's tasks. Most tests send the replies themselves, without a server.
#include <gmock/gmock.h>

#include "client/GameHooks.h"
#include "client/player/GuidNewManager.h"
#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/session/GlobalInfo.h"
#include "config/db/SQLiteHelper.h"
#include "config/tables/StoryTables.h"
#include "events/UIEvent.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/PlayerEvents.h"
#include "events/game/StoryEvents.h"
#include "game/story/TaskSystem.h"
#include "main/TextOverflows.h"
#include "platform/canvas/Text.h"
#include "protocol/MessageCatalogue.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "support/Receive.h"
#include "support/Texts.h"
#include "ui/windows/FrameMgr.h"

using namespace QuarinGame;
using namespace GameEvents;
using Platform::Bind;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

Platform::Ref<TaskBase> TaskOf(const ConfTask& row) {
    return TaskFactory::CreateTask(row, TaskSystem::ParseTaskTriggerConditions(row),
                                   TaskSystem::ParseTaskCompleteConditions(row),
                                   TaskSystem::ParseTaskRewardInfo(row));
}
ConfTask Row() {
    ConfTask row{};
    row.triggerKey = 1;
    return row;
}

TEST(Tasks, ParseTheirConditions) {
    auto row = Row();
    row.conditionLevel = 5;
    row.conditionSceneId = 10001;
    row.conditionDialogueId = -1;
    row.conditionPropIds = "1,2,3";
    row.conditionPropNums = "4";
    row.conditionExhibits = "10001";
    row.conditionExhibitsNum = "1";
    auto task = TaskOf(row);
    std::vector<TaskCompleteMode> modes;
    for (auto& condition : task->CompleteConditionList) modes.push_back(condition->CompleteMode());
    using enum TaskCompleteMode;
    ASSERT_THAT(modes, ElementsAre(CompleteByLevel, CompletedBySceneID, CompletedByItem));
    EXPECT_EQ(task->CompleteConditionList[1]->TaskCompleteData, 10001);

    struct Case {
        std::string props, propCounts, exhibits, exhibitCounts;
        std::vector<std::pair<int64_t, int32_t>> asked;
    };
    for (auto& c : {Case{"1,2,3", "4", "10001", "1", {{1, 4}, {2, 4}, {3, 4}}},
                    Case{"1,2", "4,5,6,7", "", "", {{1, 4}, {2, 5}}},
                    Case{"7", " ", "10001,10002", "2", {{10001, 2}, {10002, 2}}}}) {
        auto items = Row();
        items.conditionPropIds = c.props;
        items.conditionPropNums = c.propCounts;
        items.conditionExhibits = c.exhibits;
        items.conditionExhibitsNum = c.exhibitCounts;
        auto asking = TaskOf(items);
        std::vector<std::pair<int64_t, int32_t>> asked;
        for (auto& item : dynamic_cast<TaskCompleteItems&>(*asking->CompleteConditionList[0]).Items())
            asked.emplace_back(item.ItemID, item.ItemNum);
        EXPECT_EQ(asked, c.asked) << c.props;
    }
}

TEST(Tasks, ParseTheirRewards) {
    auto row = Row();
    row.rewardTitleId = 2;
    row.rewardVit = -5;
    row.rewardExp = 40;
    row.rewardPropIds = "1,11";
    row.rewardPropNums = "3";
    ExpectErrorLine("item ids length 2, item nums length 1");
    std::vector<std::tuple<RewardItemType, int32_t, int32_t>> items;
    auto task = TaskOf(row);
    for (auto& reward : task->RewardList)
        if (auto item = reward->RewardData.Shared<RewardItemDataWrap>())
            items.emplace_back(item->ItemType, item->ItemNum, item->ItemID);
    using enum RewardItemType;
    EXPECT_THAT(items, ElementsAre(std::tuple(VIT, -5, 0), std::tuple(EXP, 40, 0), std::tuple(ITEM, 3, 1)));
    EXPECT_EQ(task->RewardList[0]->RewardMode(), TaskRewardMode::TITLE);
    EXPECT_EQ(task->RewardList[0]->RewardData.Integer(), 2);
}

TEST(Tasks, ThrowForUnknownTriggers) {
    for (auto [key, name] : {std::pair(7, "TriggerByPlayer"), std::pair(11, "11")}) {
        auto row = Row();
        row.triggerKey = key;
        try {
            TaskOf(row);
            ADD_FAILURE() << key;
        } catch (const std::runtime_error& error) {
            EXPECT_EQ(error.what(), "trigger mode :" + std::string(name) + " not implement");
        }
    }
}

TEST(Tasks, TakeTheirProgressFromTheServer) {
    auto row = Row();
    row.conditionLevel = 10;
    row.conditionDialogueId = 101;
    row.conditionPropIds = "1,2,3";
    row.conditionPropNums = "2";
    auto task = TaskOf(row);
    auto progress = [&] {
        std::vector<float> all;
        for (auto& condition : task->CompleteConditionList)
            all.push_back(condition->TaskCompleteConditionProgress);
        return all;
    };
    TaskInfo record;
    record.set_level(10);
    for (auto [prop, count] : {std::pair(1, 2), std::pair(2, 5), std::pair(3, 1), std::pair(99, 9)}) {
        auto* held = record.add_propprogresss();
        held->set_propid(prop);
        held->set_count(count);
    }
    task->SyncTaskInfo(record);
    EXPECT_THAT(progress(), ElementsAre(0, 0, 0)) << "the task isn't in progress";
    record.set_status(1);
    task->SyncTaskInfo(record);
    EXPECT_THAT(progress(), ElementsAre(1, 0, testing::FloatEq(2 / 3.0f)));
    record.set_level(9);
    task->SyncTaskInfo(record);
    EXPECT_EQ(progress()[0], 0);
    record.set_status(2);
    task->SyncTaskInfo(record);
    EXPECT_THAT(progress(), ElementsAre(1, 1, 1));
}

// Keys of ConfTask.
constexpr int64_t desk = 1001, beginning = 1021, keeper = 1002, breakfast = 1003, croissants = 1101,
                  apprentice = 1102, snacks = 1103, gulls = 1104;

struct TaskList : testing::Test {
    ClientStage stage;
    std::vector<std::string> events;  // names of requests and events, in order
    Platform::Weak<TaskSystem> tasks;

    TaskList() {
        stage.WaitFor("UI_login_1");
        stage.Run(1);
        EngineCore::FrameMgr::Instance().HideAllFrames();
        stage.Run(1);
        NetWorkEvents::SendMsg = Bind(nullptr, [this](const NetWorkEvents::Request& request) {
            events.emplace_back(request->GetDescriptor()->name());
        });
        NetWorkEvents::SendAsyncMsg = NetWorkEvents::SendMsg;
        GlobalInfo::MY_PLAYER_ID = 7;
        PlayerInfoManager::Instance().AddPlayerInfo(Platform::Make<PlayerInfo>(7));
        GlobalInfo::MY_PLAYER_INFO()->InitPlayerTaskSystem();
        tasks = TaskSystem::Mine();

        TaskEvents::OnAcceptNewTask += Bind(nullptr, [this](int64_t id) { Note("accepted", id); });
        TaskEvents::OnSyncedTaskList += Bind(nullptr, [this](int32_t count) { Note("list", count); });
        TaskEvents::OnReceiveTask += Bind(nullptr, [this](const Platform::Weak<TaskBase>& task) {
            Note("received", task ? task->TaskUUID : 0);
        });
        TaskEvents::OnCompletedTask += Bind(nullptr, [this](int32_t, const Platform::Weak<TaskBase>& task) {
            Note("completed", task ? task->TaskUUID : 0);
        });
        PlayerEvents::OnExpChanged = Bind(nullptr, [this](const SafeAction<>&, int32_t exp) {
            Note("exp", exp);
            return false;
        });
        PlayerEvents::RequestLatestPlayerInfo = Bind(nullptr, [this] { events.emplace_back("player"); });
    }
    void Note(const std::string& what, int64_t value) {
        events.push_back(what + " " + std::to_string(value));
    }
    std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }

    static void Accept(int64_t id, int64_t row, int32_t status = 1) {
        SCAcceptTaskNotice news;
        auto* given = news.add_accepttasks();
        given->set_playertaskid(id);
        given->set_taskid(row);
        given->set_status(status);
        Receive(news);
    }
    static void Change(int64_t id, int32_t status) {
        SCTaskStatusChangeNotice news;
        news.set_playertaskid(id);
        news.set_status(status);
        Receive(news);
    }
    std::vector<int64_t> Current() {
        std::vector<int64_t> ids;
        for (auto& task : tasks->CurrentTaskList()) ids.push_back(task->TaskUUID);
        return ids;
    }
};

TEST_F(TaskList, SkipsTasksWithoutARow) {
    SCTaskIdListResponse ids;
    for (auto [id, row] : {std::pair(1, desk), std::pair(2, int64_t(999999)), std::pair(3, keeper)}) {
        auto* info = ids.add_taskidinfos();
        info->set_playertaskid(id);
        info->set_taskid(row);
    }
    TakeEvents();
    ExpectErrorLine("no task config :999999");
    Receive(ids);
    EXPECT_THAT(TakeEvents(), ElementsAre("CSTaskListRequest"));

    SCTaskListResponse states;
    for (auto [id, status] : {std::pair(1, 2), std::pair(2, 1), std::pair(3, 3)}) {
        auto* info = states.add_taskinfos();
        info->set_playertaskid(id);
        info->set_status(status);
    }
    Receive(states);
    EXPECT_THAT(TakeEvents(), ElementsAre("list 1"));
    EXPECT_THAT(Current(), ElementsAre(1));
    EXPECT_TRUE(tasks->IsCompleteTask(3));
    EXPECT_FALSE(tasks->IsCompleteTask(1));
    EXPECT_EQ(tasks->PlayerTaskSet().GetTaskByTaskConfigID(keeper)->TaskUUID, 3);
}

TEST_F(TaskList, AppliesNotices) {
    TakeEvents();
    Accept(1, desk);
    Accept(2, croissants);
    EXPECT_THAT(TakeEvents(), ElementsAre("accepted 1", "list 1", "accepted 2", "list 1"));
    Accept(1, desk, 2);
    EXPECT_THAT(TakeEvents(), IsEmpty()) << "it is a duplicate";
    EXPECT_EQ(tasks->CurrentTaskList()[0]->TaskCurrentStatus, TaskStatus::COMPLETED);
    Change(99, 3);
    EXPECT_THAT(TakeEvents(), IsEmpty()) << "the task is unknown";
    Change(1, 3);
    EXPECT_THAT(TakeEvents(), ElementsAre("received 1", "list 1"));
    EXPECT_THAT(Current(), ElementsAre(2));
    tasks->Dispose();
    Change(2, 3);
    EXPECT_THAT(Current(), ElementsAre(2));
}

// Both the reply to a commit and its notice can be lost with the connection.
TEST_F(TaskList, RemovesTasksThatTheServerNoLongerLists) {
    Accept(1, desk, 2);
    Accept(2, croissants);
    NetWorkEvents::OnReconnected({EngineCore::MessageDefine::CSPingRequest});
    Accept(3, keeper);  // arrives before the list that was requested earlier
    TakeEvents();
    SCTaskIdListResponse list;
    list.add_taskidinfos()->set_playertaskid(2);
    list.mutable_taskidinfos(0)->set_taskid(croissants);
    Receive(list);
    EXPECT_THAT(TakeEvents(), ElementsAre("received 1", "list 1", "CSTaskListRequest"));
    EXPECT_THAT(Current(), ElementsAre(2, 3));
    EXPECT_TRUE(tasks->IsCompleteTask(1));
}

TEST_F(TaskList, ClaimsARewardWhenTheServerAccepts) {
    Accept(1, desk, 2);
    TakeEvents();
    SCTaskCommitResponse reply;
    reply.set_taskid(1);
    reply.set_exp(40);
    reply.set_result(2);
    ExpectErrorLine("not enough coins");
    Receive(reply);
    EXPECT_THAT(TakeEvents(), ElementsAre("received 1", "list 1"));
    EXPECT_THAT(Current(), ElementsAre(1));

    reply.set_result(0);
    Receive(reply);
    EXPECT_THAT(TakeEvents(), ElementsAre("received 1", "exp 40", "player", "CSPlayerPropRequest",
                                          "completed 1", "CSPingRequest"));
    EXPECT_THAT(Current(), IsEmpty());
    EXPECT_TRUE(tasks->IsCompleteTask(1));
}

TEST_F(TaskList, AnswersOnlyTheLastQuery) {
    std::vector<std::string> answers;
    auto ask = [&](int64_t task) {
        tasks->IsCompleteTaskByConfigID(
            task, Bind(nullptr, [&answers, task](bool isDone) {
                answers.push_back(std::to_string(task) + (isDone ? " done" : " open"));
            }));
    };
    SCGetAllRewardedTasksResponse rewarded;
    rewarded.add_tasks(desk);
    ask(keeper);
    ask(desk);
    Receive(rewarded);
    Receive(rewarded);
    EXPECT_THAT(answers, ElementsAre("1001 done"));
    ask(keeper);
    Receive(rewarded);
    EXPECT_EQ(answers.back(), "1002 open");
}

struct TaskPanel : TaskList {
    const std::string home = "UI_mainpanel_1", rows = "ScrollView:Viewport:Content";
    std::vector<int64_t> searches;

    TaskPanel() {
        GuidNewManager::Instance().SyncProgress(131071);
        GameHooks::Story::OpenSearchStart =
            Bind(nullptr,
                 [this](int64_t scene, const Platform::Weak<ChapterInfo>&) { searches.push_back(scene); });
        Accept(1, gulls);
        Accept(2, snacks, 2);
        Accept(3, breakfast);
        Accept(4, desk);
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent(home + ".prefab");
        stage.WaitFor(home);
        stage.Run(1);
        TakeEvents();
    }
    std::string Row(int index) { return rows + "[" + std::to_string(index) + "]"; }
    static void Answer(int64_t task, bool can) {
        SCCanTaskResponse reply;
        reply.set_taskid(task);
        reply.set_cantask(can);
        Receive(reply);
    }
};

TEST_F(TaskPanel, ListsTheStoryFirstThenUnclaimedRewards) {
    std::vector<std::string> names;
    for (int i = 0; i < 4; ++i) names.push_back(stage.Text(home, Row(i) + ":Text"));
    EXPECT_THAT(names, ElementsAre("Evidence for Breakfast", "A Desk of Your Own", "The Biscuit Problem",
                                   "Ask the Gulls"));
    EXPECT_TRUE(stage.Find(home, Row(2) + ":Button_gift")->IsActive());
    EXPECT_FALSE(stage.Find(home, Row(3) + ":Button_gift")->IsActive());
}

TEST_F(TaskPanel, StartsATaskWhenTheServerAllowsIt) {
    stage.Tap(home, Row(1) + ":RawImage");
    EXPECT_THAT(TakeEvents(), ElementsAre("CSCanTaskRequest"));
    EXPECT_THAT(searches, IsEmpty());
    Answer(desk, true);
    EXPECT_THAT(searches, ElementsAre(10141));

    Accept(5, croissants);
    Answer(croissants, true);
    EXPECT_THAT(searches, ElementsAre(10141, 10104)) << "the items are in a scene";
    Answer(breakfast, false);
    EXPECT_EQ(searches.size(), 2);
}

TEST_F(TaskPanel, OpensTheRewardOfATaskCompletedMeanwhile) {
    stage.Tap(home, Row(1) + ":RawImage");
    Change(4, 2);
    Answer(desk, true);
    EXPECT_THAT(searches, IsEmpty());
    EXPECT_TRUE(stage.Find(home, "Panel_TaskReward")->IsActive());
}

TEST_F(TaskPanel, ListsTheItemsOfATaskWithoutAScene) {
    constexpr int64_t band = 1111;
    SQLiteHelper::ExecuteQuery("create temp table conf_Task as select * from main.conf_Task")->Read();
    SQLiteHelper::ExecuteQuery("update temp.conf_Task set conditionSceneId = 0")->Read();
    Accept(5, band);
    Answer(band, true);
    stage.Run(1);
    EXPECT_EQ(stage.Text(home, "Panel_Taskdetail:page:title:Text_title"), "A Band in Pawn");
    EXPECT_EQ(stage.Text(home, "Panel_Taskdetail:page:Scroll View:Viewport[0]:Text"),
              "<color=#ff5a5a>0</color><color=#ffffff> / 1</color>");
}

TEST_F(TaskPanel, StartsNothingForALevelTask) {
    Accept(5, apprentice);
    Answer(apprentice, true);
    stage.Run(1);
    EXPECT_THAT(stage.Windows(), ElementsAre(home));
}

TEST_F(TaskPanel, NamesTheLockedBuildingOfATask) {
    Answer(breakfast, false);
    stage.WaitFor("UI_popup_0");
    EXPECT_EQ(stage.Text("UI_popup_0", "Panel_use:content"),
              "The Crumb & Anchor is not open to you yet. Open it, and this job can begin.");
}

TEST_F(TaskPanel, ARewardShowsWhatTheTaskFound) {
    const std::string note = "Panel_TaskReward:page:note:Text";
    stage.Tap(home, Row(2) + ":Button_gift");
    stage.Run(0.5f);
    EXPECT_THAT(stage.Text(home, note), testing::StartsWith("The night shift ate the biscuits"));
    for (auto* task : ConfTask::Array())
        for (auto& text : InEachLanguage(task->name + ".found")) {
            stage.Find(home, note)->Get<Platform::Text>()->SetText(text);
            EXPECT_THAT(FindTextOverflows(), IsEmpty());
        }
}

// With the real game server.
TEST(TaskRoad, GivesTheRewardAndTheNextTask) {
    ClientStage stage;
    stage.EnterCity();
    stage.WaitFor("UI_dailyattendance");
    EngineCore::EngineCoreEvents::UIEvent::HideUIEvent("UI_dailyattendance.prefab");
    stage.WaitUntilGone("UI_dailyattendance");
    const std::string home = "UI_mainpanel_1", row = "ScrollView:Viewport:Content[0]";
    auto finish = std::make_shared<GmFinishTask>();
    finish->set_taskid(desk);
    NetWorkEvents::SendMsg(finish);
    ASSERT_TRUE(stage.Until([&] { return stage.Find(home, row + ":Button_gift")->IsActive(); }));
    auto name = stage.Text(home, row + ":Text");
    auto coins = GlobalInfo::MY_PLAYER_INFO()->Coin();

    stage.Tap(home, row + ":Button_gift");
    stage.Run(1);
    EXPECT_EQ(stage.Text(home, "Panel_1:Image_1:Image_:Text"), "100");
    EXPECT_EQ(stage.Text(home, "Panel_1:Scroll View:Viewport[0]:Text"), "x2");
    EXPECT_FALSE(stage.Find(home, "Panel_1:Image_3")->IsActive());
    stage.Tap(home, "Panel_TaskReward:page:Button");
    EXPECT_TRUE(stage.Until([&] { return GlobalInfo::MY_PLAYER_INFO()->Coin() == coins + 100; }));
    EXPECT_TRUE(stage.Until([&] {
        auto& current = TaskSystem::Mine()->CurrentTaskList();
        return !current.empty() && current[0]->TaskConfID() == beginning &&
               stage.Text(home, row + ":Text") != name;
    }));
}

}  // namespace
