// A task asks the player to do something, such as to reach a level or to find items, and gives a reward for
// it. Each task has a row in the table ConfTask. Most tests take the place of the game server: they send its
// messages to the client with Receive().
#include <gmock/gmock.h>

#include "client/GameHooks.h"
#include "client/player/GuidNewManager.h"
#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/services/LocalizeModule.h"
#include "client/session/GlobalInfo.h"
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

Platform::Ref<TaskBase> CreateTask(const ConfTask& row) {
    return TaskFactory::CreateTask(row, TaskSystem::ParseTaskTriggerConditions(row),
                                   TaskSystem::ParseTaskCompleteConditions(row),
                                   TaskSystem::ParseTaskRewardInfo(row));
}
// A task without conditions and rewards.
ConfTask EmptyRow() {
    ConfTask row{};
    row.triggerKey = 1;  // a valid trigger, without which no task can be created
    return row;
}

TEST(Tasks, ParseTheirConditions) {
    auto row = EmptyRow();
    row.conditionLevel = 5;
    row.conditionSceneId = 10001;
    row.conditionDialogueId = -1;  // not a condition
    row.conditionPropIds = "1,2,3";
    row.conditionPropNums = "4";
    row.conditionExhibits = "10001";
    row.conditionExhibitsNum = "1";
    auto task = CreateTask(row);
    std::vector<TaskCompleteMode> modes;
    for (auto& condition : task->CompleteConditionList) modes.push_back(condition->CompleteMode());
    using enum TaskCompleteMode;
    ASSERT_THAT(modes, ElementsAre(CompleteByLevel, CompletedBySceneID, CompletedByItem));
    EXPECT_EQ(task->CompleteConditionList[1]->TaskCompleteData, 10001);
}

// A condition can have a single count for all ids. Exhibits only matter if there are no props with counts.
TEST(Tasks, ParseTheItemsToCollect) {
    struct Case {
        std::string props, propCounts, exhibits, exhibitCounts;
        std::vector<std::pair<int64_t, int32_t>> items;  // ids and counts
    };
    for (auto& c : {Case{"1,2,3", "4", "10001", "1", {{1, 4}, {2, 4}, {3, 4}}},
                    Case{"1,2", "4,5,6,7", "", "", {{1, 4}, {2, 5}}},
                    Case{"7", " ", "10001,10002", "2", {{10001, 2}, {10002, 2}}}}) {
        auto row = EmptyRow();
        row.conditionPropIds = c.props;
        row.conditionPropNums = c.propCounts;
        row.conditionExhibits = c.exhibits;
        row.conditionExhibitsNum = c.exhibitCounts;
        auto task = CreateTask(row);
        std::vector<std::pair<int64_t, int32_t>> items;
        for (auto& item : dynamic_cast<TaskCompleteItems&>(*task->CompleteConditionList[0]).Items())
            items.emplace_back(item.ItemID, item.ItemNum);
        EXPECT_EQ(items, c.items) << c.props;
    }
}

TEST(Tasks, ParseTheirRewards) {
    auto row = EmptyRow();
    row.rewardTitleId = 2;
    row.rewardVit = -5;
    row.rewardExp = 40;
    row.rewardPropIds = "1,11";
    // In a reward, each prop needs a count of its own. Prop 11 has none, so the player doesn't get it.
    row.rewardPropNums = "3";
    ExpectErrorLine("item ids length 2, item nums length 1");
    std::vector<std::tuple<RewardItemType, int32_t, int32_t>> items;
    auto task = CreateTask(row);
    for (auto& reward : task->RewardList)
        if (auto item = reward->RewardData.Shared<RewardItemDataWrap>())
            items.emplace_back(item->ItemType, item->ItemNum, item->ItemID);
    using enum RewardItemType;
    EXPECT_THAT(items, ElementsAre(std::tuple(VIT, -5, 0), std::tuple(EXP, 40, 0), std::tuple(ITEM, 3, 1)));
    EXPECT_EQ(task->RewardList[0]->RewardMode(), TaskRewardMode::TITLE);
    EXPECT_EQ(task->RewardList[0]->RewardData.Integer(), 2);
}

TEST(Tasks, ThrowForUnknownTriggers) {
    // 7 has a name, but isn't implemented. 11 doesn't exist.
    for (auto [key, name] : {std::pair(7, "TriggerByPlayer"), std::pair(11, "11")}) {
        auto row = EmptyRow();
        row.triggerKey = key;
        try {
            CreateTask(row);
            ADD_FAILURE() << "must throw for trigger " << key;
        } catch (const std::runtime_error& error) {
            EXPECT_EQ(error.what(), "trigger mode :" + std::string(name) + " not implement");
        }
    }
}

TEST(Tasks, TakeTheirProgressFromTheServer) {
    auto row = EmptyRow();
    row.conditionLevel = 10;
    row.conditionDialogueId = 101;
    row.conditionPropIds = "1,2,3";
    row.conditionPropNums = "2";
    auto task = CreateTask(row);
    auto progress = [&] {
        std::vector<float> all;
        for (auto& condition : task->CompleteConditionList)
            all.push_back(condition->TaskCompleteConditionProgress);
        return all;
    };
    TaskInfo info;
    info.set_level(10);
    for (auto [prop, count] : {std::pair(1, 2), std::pair(2, 5), std::pair(3, 1), std::pair(99, 9)}) {
        auto* propProgress = info.add_propprogresss();
        propProgress->set_propid(prop);
        propProgress->set_count(count);
    }
    task->SyncTaskInfo(info);
    EXPECT_THAT(progress(), ElementsAre(0, 0, 0)) << "must stay at 0 until the task is in progress";
    info.set_status(static_cast<int>(TaskStatus::PROGRESSING));
    task->SyncTaskInfo(info);
    EXPECT_THAT(progress(), ElementsAre(1, 0, testing::FloatEq(2 / 3.0f)))
        << "must have reached the level, finished no dialogue, and collected two of three props";
    info.set_level(9);
    task->SyncTaskInfo(info);
    EXPECT_EQ(progress()[0], 0);
    info.set_status(static_cast<int>(TaskStatus::COMPLETED));
    task->SyncTaskInfo(info);
    EXPECT_THAT(progress(), ElementsAre(1, 1, 1));
}

// Keys of ConfTask. The main story begins with the first four, in this order.
constexpr int64_t desk = 1001, comic = 1021, keeper = 1002, breakfast = 1003, croissants = 1101,
                  apprentice = 1102, snacks = 1103, gulls = 1104, spareLighthouse = 1118;
// The statuses of a task. After it is completed, the player can claim its reward.
constexpr int inProgress = 1, completed = 2, rewarded = 3;

// A client with a logged-in player who has no tasks yet. It gets no replies but those of the test.
struct TaskList : testing::Test {
    ClientStage stage;
    // Names of sent requests, and raised events, in order. The events are:
    //   "accepted 1"   the player has got task 1
    //   "claimed 1"    the player has claimed the reward of task 1, or has tried to
    //   "granted 1"    the server has accepted this claim, and has given the reward
    //   "refresh 1"    the main screen must refresh its list; it would ignore "refresh 0"
    //   "exp 40"       the player has gained experience
    //   "player"       the client requests the player's data
    std::vector<std::string> events;
    Platform::Weak<TaskSystem> tasks;

    TaskList() {
        stage.WaitFor("UI_login_1");
        stage.WaitSeconds(1);
        EngineCore::FrameMgr::Instance().HideAllFrames();
        stage.WaitSeconds(1);
        NetWorkEvents::SendMsg = Bind([this](const NetWorkEvents::Request& request) {
            events.emplace_back(request->GetDescriptor()->name());
        });
        NetWorkEvents::SendAsyncMsg = NetWorkEvents::SendMsg;
        GlobalInfo::MY_PLAYER_ID = 7;
        PlayerInfoManager::Instance().AddPlayerInfo(Platform::Make<PlayerInfo>(7));
        GlobalInfo::MY_PLAYER_INFO()->InitPlayerTaskSystem();
        tasks = TaskSystem::Mine();

        TaskEvents::OnAcceptNewTask += Bind([this](int64_t id) { Record("accepted", id); });
        TaskEvents::OnSyncedTaskList += Bind([this](int32_t count) { Record("refresh", count); });
        TaskEvents::OnReceiveTask += Bind(
            [this](const Platform::Weak<TaskBase>& task) { Record("claimed", task ? task->TaskUUID : 0); });
        TaskEvents::OnCompletedTask += Bind([this](int32_t, const Platform::Weak<TaskBase>& task) {
            Record("granted", task ? task->TaskUUID : 0);
        });
        PlayerEvents::OnExpChanged = Bind([this](const SafeAction<>&, int32_t exp) {
            Record("exp", exp);
            return false;  // The player hasn't reached a new level.
        });
        PlayerEvents::RequestLatestPlayerInfo = Bind([this] { events.emplace_back("player"); });
    }
    void Record(const std::string& name, int64_t value) {
        events.push_back(name + " " + std::to_string(value));
    }
    std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }

    // The player gets a task. id: identifies the player's task, configID: its key in ConfTask
    static void ReceiveTask(int64_t id, int64_t configID, int32_t status = inProgress) {
        SCAcceptTaskNotice notice;
        auto* task = notice.add_accepttasks();
        task->set_playertaskid(id);
        task->set_taskid(configID);
        task->set_status(status);
        Receive(notice);
    }
    static void ReceiveStatus(int64_t id, int32_t status) {
        SCTaskStatusChangeNotice notice;
        notice.set_playertaskid(id);
        notice.set_status(status);
        Receive(notice);
    }
    std::vector<int64_t> CurrentTasks() {
        std::vector<int64_t> ids;
        for (auto& task : tasks->CurrentTaskList()) ids.push_back(task->TaskUUID);
        return ids;
    }
};

TEST_F(TaskList, LoadsTasksAndSkipsThoseWithoutARow) {
    SCTaskIdListResponse ids;
    for (auto [id, configID] : {std::pair(1, desk), std::pair(2, int64_t(999999)), std::pair(3, keeper)}) {
        auto* info = ids.add_taskidinfos();
        info->set_playertaskid(id);
        info->set_taskid(configID);
    }
    TakeEvents();
    ExpectErrorLine("no task config :999999");
    Receive(ids);
    EXPECT_THAT(TakeEvents(), ElementsAre("CSTaskListRequest"));

    SCTaskListResponse states;
    for (auto [id, status] : {std::pair(1, completed), std::pair(2, inProgress), std::pair(3, rewarded)}) {
        auto* info = states.add_taskinfos();
        info->set_playertaskid(id);
        info->set_status(status);
    }
    Receive(states);
    EXPECT_THAT(TakeEvents(), ElementsAre("refresh 1"));
    EXPECT_THAT(CurrentTasks(), ElementsAre(1));
    EXPECT_TRUE(tasks->IsCompleteTask(3));
    EXPECT_FALSE(tasks->IsCompleteTask(1)) << "must be false until the reward was claimed";
    EXPECT_EQ(tasks->PlayerTaskSet().GetTaskByTaskConfigID(keeper)->TaskUUID, 3);
}

TEST_F(TaskList, AppliesNoticesUntilItIsDisposed) {
    TakeEvents();
    ReceiveTask(1, desk);
    ReceiveTask(2, croissants);
    EXPECT_THAT(TakeEvents(), ElementsAre("accepted 1", "refresh 1", "accepted 2", "refresh 1"));
    ReceiveTask(1, desk, completed);
    EXPECT_THAT(TakeEvents(), IsEmpty()) << "must raise no event for a task that the player has already";
    EXPECT_EQ(tasks->CurrentTaskList()[0]->TaskCurrentStatus, TaskStatus::COMPLETED);
    ReceiveStatus(99, rewarded);
    EXPECT_THAT(TakeEvents(), IsEmpty()) << "must ignore an unknown task";
    ReceiveStatus(1, rewarded);
    EXPECT_THAT(TakeEvents(), ElementsAre("claimed 1", "refresh 1"));
    EXPECT_THAT(CurrentTasks(), ElementsAre(2));
    tasks->Dispose();
    ReceiveStatus(2, rewarded);
    EXPECT_THAT(CurrentTasks(), ElementsAre(2)) << "must ignore notices after Dispose()";
}

// If the connection is lost while the player claims a reward, the client may get neither the reply nor the
// notice.
TEST_F(TaskList, RemovesTasksThatTheServerNoLongerLists) {
    ReceiveTask(1, desk, completed);
    ReceiveTask(2, croissants);
    // The connection was lost during a ping. The reply to the ping may have contained news about tasks, so
    // the client now requests the list of tasks.
    NetWorkEvents::OnReconnected({EngineCore::MessageDefine::CSPingRequest});
    ReceiveTask(3, keeper);  // arrives before the list that was requested earlier
    TakeEvents();
    SCTaskIdListResponse list;  // without task 1
    list.add_taskidinfos()->set_playertaskid(2);
    list.mutable_taskidinfos(0)->set_taskid(croissants);
    Receive(list);
    EXPECT_THAT(TakeEvents(), ElementsAre("claimed 1", "refresh 1", "CSTaskListRequest"));
    EXPECT_THAT(CurrentTasks(), ElementsAre(2, 3));
    EXPECT_TRUE(tasks->IsCompleteTask(1));
}

TEST_F(TaskList, RemovesARewardedTaskOnlyIfTheServerAccepts) {
    ReceiveTask(1, desk, completed);
    TakeEvents();
    SCTaskCommitResponse reply;
    reply.set_taskid(1);  // the id of the player's task, not a key of ConfTask
    reply.set_exp(40);
    reply.set_result(2);  // any error code; this one has the following text
    ExpectErrorLine("not enough coins");
    Receive(reply);
    EXPECT_THAT(TakeEvents(), ElementsAre("claimed 1", "refresh 1", "CSTaskIdListRequest"))
        << "must ask for the server's state of the task, or the player could never go on with it";
    EXPECT_THAT(CurrentTasks(), ElementsAre(1));

    reply.set_result(0);
    Receive(reply);
    EXPECT_THAT(TakeEvents(), ElementsAre("claimed 1", "exp 40", "player", "CSPlayerPropRequest", "granted 1",
                                          "CSPingRequest"));
    EXPECT_THAT(CurrentTasks(), IsEmpty());
    EXPECT_TRUE(tasks->IsCompleteTask(1));
}

TEST_F(TaskList, AnswersOnlyTheLastQuery) {
    std::vector<std::pair<int64_t, bool>> answers;  // key of the task, and whether it is rewarded
    auto query = [&](int64_t configID) {
        tasks->IsCompleteTaskByConfigID(configID, Bind([&answers, configID](bool isRewarded) {
                                            answers.emplace_back(configID, isRewarded);
                                        }));
    };
    SCGetAllRewardedTasksResponse reply;
    reply.add_tasks(desk);  // the only rewarded task
    query(keeper);
    query(desk);
    Receive(reply);
    Receive(reply);  // There is one reply for each query.
    EXPECT_THAT(answers, ElementsAre(std::pair(desk, true)));
    query(keeper);
    Receive(reply);
    EXPECT_EQ(answers.back(), std::pair(keeper, false));
}

// The list of tasks on the main screen.
struct TaskPanel : TaskList {
    const std::string mainScreen = "UI_mainpanel_1", listPath = "ScrollView:Viewport:Content";
    std::vector<int64_t> openedSearches;  // hidden-object scenes whose start panel was opened

    TaskPanel() {
        GuidNewManager::Instance().SyncProgress(131071);  // a bit for each part of the tutorial: all done
        GameHooks::Story::OpenSearchStart = Bind(
            [this](int64_t scene, const Platform::Weak<ChapterInfo>&) { openedSearches.push_back(scene); });
        ReceiveTask(1, gulls);
        ReceiveTask(2, snacks, completed);
        ReceiveTask(3, breakfast);
        ReceiveTask(4, desk);
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent(mainScreen + ".prefab");
        stage.WaitFor(mainScreen);
        stage.WaitSeconds(1);
        TakeEvents();
    }
    // Rows of the list, from the top. The two tasks of the story are in the order of their arrival.
    enum Row { BreakfastRow, DeskRow, SnacksRow, GullsRow };
    // The path of a row's widget in the main screen.
    std::string PathOf(Row row) { return listPath + "[" + std::to_string(row) + "]"; }
    // The reply to the request whether the player can start a task. If so, the main screen starts it.
    static void ReceivePermission(int64_t configID, bool canStart) {
        SCCanTaskResponse reply;
        reply.set_taskid(configID);
        reply.set_cantask(canStart);
        Receive(reply);
    }
};

TEST_F(TaskPanel, ListsTheStoryFirstThenUnclaimedRewards) {
    std::vector<std::string> names;
    for (auto row : {BreakfastRow, DeskRow, SnacksRow, GullsRow})
        names.push_back(stage.Text(mainScreen, PathOf(row) + ":Text"));
    EXPECT_THAT(
        names,
        ElementsAre(LocalizeModule::GetString("task.breakfast"), LocalizeModule::GetString("task.desk"),
                    LocalizeModule::GetString("task.snacks"), LocalizeModule::GetString("task.gulls")));
    EXPECT_TRUE(stage.Find(mainScreen, PathOf(SnacksRow) + ":Button_gift")->IsActive());
    EXPECT_FALSE(stage.Find(mainScreen, PathOf(GullsRow) + ":Button_gift")->IsActive());
}

TEST_F(TaskPanel, StartsATaskWhenTheServerAllowsIt) {
    stage.Tap(mainScreen, PathOf(DeskRow) + ":RawImage");
    EXPECT_THAT(TakeEvents(), ElementsAre("CSCanTaskRequest"));
    EXPECT_THAT(openedSearches, IsEmpty());
    ReceivePermission(desk, /*canStart=*/true);
    constexpr int64_t sceneOfDesk = 10141, sceneWithCroissants = 10104;
    EXPECT_THAT(openedSearches, ElementsAre(sceneOfDesk));

    ReceiveTask(5, croissants);
    ReceivePermission(croissants, /*canStart=*/true);
    EXPECT_THAT(openedSearches, ElementsAre(sceneOfDesk, sceneWithCroissants))
        << "must open the scene in which the items of the task can be found";
    ReceivePermission(breakfast, /*canStart=*/false);
    EXPECT_EQ(openedSearches.size(), 2) << "must open nothing without permission";
}

TEST_F(TaskPanel, OpensTheRewardIfTheTaskIsCompletedBeforeTheReply) {
    stage.Tap(mainScreen, PathOf(DeskRow) + ":RawImage");
    ReceiveStatus(4, completed);  // the task in this row
    ReceivePermission(desk, /*canStart=*/true);
    EXPECT_THAT(openedSearches, IsEmpty());
    EXPECT_TRUE(stage.Find(mainScreen, "Panel_TaskReward")->IsActive());
}

TEST_F(TaskPanel, ListsTheItemsThatATaskNeedsUntilThePlayerHasThem) {
    const std::string panel = "Panel_Taskdetail", items = panel + ":page:Scroll View:Viewport";
    ReceiveTask(5, spareLighthouse);
    TakeEvents();
    stage.Tap(mainScreen, listPath + "[task.spare_lighthouse]:RawImage");
    EXPECT_THAT(TakeEvents(), ElementsAre("CSTaskListRequest", "CSCanTaskRequest"));
    ReceivePermission(spareLighthouse, /*canStart=*/true);

    SCTaskListResponse states;
    auto* info = states.add_taskinfos();
    info->set_playertaskid(5);
    info->set_status(inProgress);
    constexpr int64_t lantern = 6, whistle = 202;
    for (auto [prop, count] : {std::pair(lantern, 3), std::pair(whistle, 1)}) {
        auto* progress = info->add_propprogresss();
        progress->set_propid(prop);
        progress->set_count(count);
    }
    Receive(states);
    stage.WaitSeconds(1);
    EXPECT_EQ(stage.Text(mainScreen, items + "[0]:Text"),
              "<color=#ff5a5a>3</color><color=#ffffff> / 5</color>");
    EXPECT_EQ(stage.Text(mainScreen, items + "[1]:Text"),
              "<color=#5aff81>1</color><color=#ffffff> / 1</color>");
    for (auto& text : InEachLanguage("task.spare_lighthouse.info")) {
        stage.Find(mainScreen, panel + ":page:Text_detail")->Get<Platform::Text>()->SetText(text);
        EXPECT_THAT(FindTextOverflows(), IsEmpty());
    }

    ReceiveStatus(5, completed);
    stage.WaitSeconds(1);
    EXPECT_FALSE(stage.Find(mainScreen, panel)->IsActive());
    EXPECT_TRUE(stage.Find(mainScreen, listPath + "[task.spare_lighthouse]:Button_gift")->IsActive());
}

// The task requires a level, so there is no scene to open.
TEST_F(TaskPanel, OpensNothingForALevelTask) {
    ReceiveTask(5, apprentice);
    ReceivePermission(apprentice, /*canStart=*/true);
    stage.WaitSeconds(1);
    EXPECT_THAT(stage.Windows(), ElementsAre(mainScreen));
}

TEST_F(TaskPanel, NamesTheLockedBuildingThatATaskNeeds) {
    ReceivePermission(breakfast, /*canStart=*/false);
    stage.WaitFor("UI_popup_0");
    EXPECT_EQ(stage.Text("UI_popup_0", "Panel_use:content"),
              LocalizeModule::GetString("task_unlock_tips", {LocalizeModule::GetString("building.cafe")}));
}

TEST_F(TaskPanel, ARewardTellsWhatTheTaskHasRevealedAndTheTextFits) {
    const std::string note = "Panel_TaskReward:page:note:Text";
    stage.Tap(mainScreen, PathOf(SnacksRow) + ":Button_gift");
    stage.WaitSeconds(0.5f);
    EXPECT_EQ(stage.Text(mainScreen, note), LocalizeModule::GetString("task.snacks.found"));
    for (auto* task : ConfTask::Array())
        for (auto& text : InEachLanguage(task->name + ".found")) {
            stage.Find(mainScreen, note)->Get<Platform::Text>()->SetText(text);
            EXPECT_THAT(FindTextOverflows(), IsEmpty());
        }
}

TEST_F(TaskPanel, ARewardOfAllKindsFitsIntoItsPanel) {
    // The temporary table hides the original one.
    SQLiteHelper::ExecuteQuery("create temp table conf_Task as select * from main.conf_Task")->Read();
    SQLiteHelper::ExecuteQuery(
        "update temp.conf_Task set rewardVit = 5, rewardCoin = 5, rewardCash = 5, "
        "rewardExp = 5, rewardPropIds = '1,2,3,4', rewardPropNums = '1,1,1,1'")
        ->Read();
    ReceiveTask(5, croissants, completed);  // becomes the first row
    stage.WaitSeconds(0.5f);
    stage.Tap(mainScreen, listPath + "[0]:Button_gift");
    stage.WaitSeconds(0.5f);
    auto rightEdge = [this](const std::string& widget) {
        constexpr size_t upperRight = 2;
        return stage.Find(mainScreen, "Panel_TaskReward:page" + widget)
            ->GetRect()
            ->WorldCorners()[upperRight]
            .x;
    };
    EXPECT_LT(rightEdge(":Panel_1:Scroll View:Viewport[3]"), rightEdge(""));
}

TEST(TasksWithRealServer, GiveTheirRewardAndTheNextTask) {
    ClientStage stage;
    stage.EnterCity();
    stage.WaitFor("UI_dailyattendance");
    EngineCore::EngineCoreEvents::UIEvent::HideUIEvent("UI_dailyattendance.prefab");
    stage.WaitUntilGone("UI_dailyattendance");
    const std::string mainScreen = "UI_mainpanel_1", row = "ScrollView:Viewport:Content[0]";
    auto finish = std::make_shared<GmFinishTask>();  // a request for tests
    finish->set_taskid(desk);                        // the first task of a new player
    NetWorkEvents::SendMsg(finish);
    ASSERT_TRUE(stage.Until([&] { return stage.Find(mainScreen, row + ":Button_gift")->IsActive(); }));
    auto name = stage.Text(mainScreen, row + ":Text");
    auto coins = GlobalInfo::MY_PLAYER_INFO()->Coin();
    const int coinReward = ConfTask::Get(desk)->rewardCoin;

    stage.Tap(mainScreen, row + ":Button_gift");
    stage.WaitSeconds(1);
    EXPECT_EQ(stage.Text(mainScreen, "Panel_1:Image_1:Image_:Text"), std::to_string(coinReward));
    EXPECT_EQ(stage.Text(mainScreen, "Panel_1:Scroll View:Viewport[0]:Text"), "x2") << "must show the props";
    EXPECT_FALSE(stage.Find(mainScreen, "Panel_1:Image_3")->IsActive())
        << "must hide an unused place for a reward";
    stage.Tap(mainScreen, "Panel_TaskReward:page:Button");
    EXPECT_TRUE(stage.Until([&] { return GlobalInfo::MY_PLAYER_INFO()->Coin() == coins + coinReward; }));
    EXPECT_TRUE(stage.Until([&] {
        auto& current = TaskSystem::Mine()->CurrentTaskList();
        return !current.empty() && current[0]->TaskConfID() == comic &&
               stage.Text(mainScreen, row + ":Text") != name;
    }));
}

}  // namespace
