#include "game/story/TaskSystem.h"

#include <algorithm>

#include "client/GameHooks.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/session/GlobalInfo.h"
#include "client/session/HttpPingModule.h"
#include "config/tables/StoryTables.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/PlayerEvents.h"
#include "events/game/StoryEvents.h"
#include "game/city/BigWorldManager.h"
#include "net/Replies.h"
#include "platform/Log.h"

namespace QuarinGame {

using namespace GameEvents;
using namespace EngineCore::Replies;
using Platform::Bind;
using Platform::Ref;
using Platform::Weak;

// A task is in progress until its conditions are met. Then it is completed, and the player can claim its
// reward ("commit"). Once the server has given that, the task is rewarded. Until then, it is a current task.
// In names such as IsCompleteTask() and OnCompletedTask, though, a "complete" task is a rewarded one.
//
// Each task has two ids: taskUUID identifies the player's task on the server (playertaskid in messages), and
// taskConfigID is the key of its row in ConfTask (taskid in messages).

// PlayerInfo creates its TaskSystem by the first of these hooks.
static const AtStart setHooks([] {
    GameHooks::PlayerSystems::CreateTasks = Bind(
        nullptr, [](PlayerInfo& player) -> Ref<PlayerSystem> { return Platform::Make<TaskSystem>(player); });
    GameHooks::Story::IsTaskComplete = Bind([](int64_t taskConfigID, const SafeAction<bool>& callback) {
        if (auto tasks = TaskSystem::Mine()) tasks->IsCompleteTaskByConfigID(taskConfigID, callback);
    });
});

// Makes the main screen refresh its list of tasks. It does that for any count but 0.
static void RefreshMainScreen() { TaskEvents::OnSyncedTaskList(/*taskCount=*/1); }

// m_taskDict finds tasks by taskUUID, and m_taskIndexDict by taskConfigID.
void TaskSet::AddTask(int64_t taskUUID, const Ref<TaskBase>& task) {
    if (m_taskDict.emplace(taskUUID, task).second) m_taskIndexDict[task->TaskConfID()] = task;
}
void TaskSet::RemoveTask(int64_t taskUUID) {
    auto entry = m_taskDict.find(taskUUID);
    if (entry == m_taskDict.end()) return;
    auto index = m_taskIndexDict.find(entry->second->TaskConfID());
    if (index != m_taskIndexDict.end() && index->second == entry->second) m_taskIndexDict.erase(index);
    m_taskDict.erase(entry);
}
Weak<TaskBase> TaskSet::GetTaskById(int64_t taskUUID) const {
    auto entry = m_taskDict.find(taskUUID);
    return entry == m_taskDict.end() ? nullptr : entry->second.Get();
}
Weak<TaskBase> TaskSet::GetTaskByTaskConfigID(int64_t taskConfigID) const {
    auto entry = m_taskIndexDict.find(taskConfigID);
    return entry == m_taskIndexDict.end() ? nullptr : entry->second.Get();
}

TaskSystem::TaskSystem(PlayerInfo& player) : m_playerInfo(player) {
    Listen<&TaskSystem::OnSyncPlayerTaskList>(this);
    Listen<&TaskSystem::OnAcceptNewTasks>(this);
    Listen<&TaskSystem::OnSyncTask>(this);
    Listen<&TaskSystem::OnCommitTask>(this);
    Listen<&TaskSystem::OnTaskStatusChanged>(this);
    Listen<&TaskSystem::OnSyncCompletedTaskList>(this);
    NetWorkEvents::OnReconnected += Bind<&TaskSystem::OnReconnected>(this);
}
void TaskSystem::Dispose() {
    NetWorkEvents::OnReconnected -= Bind<&TaskSystem::OnReconnected>(this);
    StopListening<&TaskSystem::OnSyncPlayerTaskList>(this);
    StopListening<&TaskSystem::OnAcceptNewTasks>(this);
    StopListening<&TaskSystem::OnSyncTask>(this);
    StopListening<&TaskSystem::OnCommitTask>(this);
    StopListening<&TaskSystem::OnTaskStatusChanged>(this);
    StopListening<&TaskSystem::OnSyncCompletedTaskList>(this);
}

Weak<TaskSystem> TaskSystem::Mine() {
    auto player = GlobalInfo::MY_PLAYER_INFO();
    return player ? dynamic_cast<TaskSystem*>(player->PlayerTaskSystem().Get()) : nullptr;
}

void TaskSystem::RetrievePlayerTaskList() {
    // A current task that is missing from the reply has been rewarded. That only holds for tasks that the
    // player has now: the reply may lack newer ones.
    m_tasksAtRequest = m_currentTaskList;
    NetWorkEvents::SendMsg(std::make_shared<CSTaskIdListRequest>());
}
// Requests the list again if a message about tasks may be lost. Replies to pings can contain some, too.
void TaskSystem::OnReconnected(const std::set<int32_t>& lostRequestTypes) {
    if (HasAny<CSPingRequest, CSTaskIdListRequest, CSTaskListRequest, CSTaskCommitRequest>(lostRequestTypes))
        RetrievePlayerTaskList();
}
// Removes the tasks that were current at the request for the list but are missing from the reply.
void TaskSystem::RemoveTasksNotIn(const std::vector<int64_t>& currentUUIDs) {
    for (auto& task : std::exchange(m_tasksAtRequest, {})) {
        if (std::count(currentUUIDs.begin(), currentUUIDs.end(), task->TaskUUID) || !IsCurrent(task))
            continue;
        task->TaskCurrentStatus = TaskStatus::REWARDED;
        std::erase(m_currentTaskList, task);
        TaskEvents::OnReceiveTask(task);  // tells the tutorial that the reward was claimed or given
        RefreshMainScreen();
    }
}

void TaskSystem::SyncTaskDetailInfo(int32_t occasion, const std::vector<int64_t>& taskUUIDs) {
    auto request = std::make_shared<CSTaskListRequest>();
    request->set_type(occasion);  // afterTalkOrComic or otherOccasion; the server ignores it
    request->mutable_taskids()->Add(taskUUIDs.begin(), taskUUIDs.end());
    NetWorkEvents::SendMsg(request);
}

bool TaskSystem::IsCompleteTask(int64_t taskUUID) const {
    auto task = m_playerTaskSet.GetTaskById(taskUUID);
    return task && task->TaskCurrentStatus == TaskStatus::REWARDED;
}

void TaskSystem::IsCompleteTaskByConfigID(int64_t taskConfigID, const SafeAction<bool>& callback) {
    m_queryIsCompletedTaskID = taskConfigID;
    QueryIsTaskCompletedCallback = callback;
    NetWorkEvents::SendMsg(std::make_shared<CSGetAllRewardedTasksRequest>());
}
void TaskSystem::OnSyncCompletedTaskList(const std::shared_ptr<const SCGetAllRewardedTasksResponse>& reply) {
    // The reply has the taskConfigIDs of all rewarded tasks.
    m_playerTaskSet.CompletedTaskIDSet.insert(reply->tasks().begin(), reply->tasks().end());
    // Cleared before the call, because the callback may start the next query.
    auto callback = std::exchange(QueryIsTaskCompletedCallback, {});
    callback(m_playerTaskSet.CompletedTaskIDSet.contains(m_queryIsCompletedTaskID));
}

// Null if the task's row in ConfTask is missing or invalid. The error is only logged, so that the caller can
// go on with the other tasks of the message.
Weak<TaskBase> TaskSystem::GetOrCreateTask(int64_t taskUUID, int64_t taskConfigID) {
    if (auto existing = m_playerTaskSet.GetTaskById(taskUUID)) return existing;
    Platform::Guarded("create task", [&] {
        if (auto task = CreateNormalTaskInstance(taskConfigID)) {
            task->TaskUUID = taskUUID;
            m_playerTaskSet.AddTask(taskUUID, task);
        }
    });
    return m_playerTaskSet.GetTaskById(taskUUID);
}

bool TaskSystem::IsCurrent(const Weak<TaskBase>& task) const {
    return std::find(m_currentTaskList.begin(), m_currentTaskList.end(), task) != m_currentTaskList.end();
}

void TaskSystem::OnSyncPlayerTaskList(const std::shared_ptr<const SCTaskIdListResponse>& reply) {
    std::vector<int64_t> ids;
    for (auto& info : reply->taskidinfos()) {
        GetOrCreateTask(info.playertaskid(), info.taskid());
        ids.push_back(info.playertaskid());
    }
    RemoveTasksNotIn(ids);
    SyncTaskDetailInfo(otherOccasion, ids);
}

void TaskSystem::OnSyncTask(const std::shared_ptr<const SCTaskListResponse>& reply) {
    for (auto& info : reply->taskinfos()) {
        auto task = m_playerTaskSet.GetTaskById(info.playertaskid());
        if (!task) continue;
        task->SyncTaskInfo(info);
        auto status = task->TaskCurrentStatus;
        if ((status == TaskStatus::PROGRESSING || status == TaskStatus::COMPLETED) && !IsCurrent(task))
            m_currentTaskList.emplace_back(task);
    }
    if (!m_currentTaskList.empty())
        TaskEvents::OnSyncedTaskList(static_cast<int32_t>(m_currentTaskList.size()));
}

void TaskSystem::OnAcceptNewTasks(const std::shared_ptr<const SCAcceptTaskNotice>& notice) {
    for (auto& info : notice->accepttasks()) {
        auto task = GetOrCreateTask(info.playertaskid(), info.taskid());
        if (!task) continue;
        task->TaskCurrentStatus = static_cast<TaskStatus>(info.status());
        task->SyncStatus = TaskSyncStatus::SYNCED;  // The status is from the server.
        if (IsCurrent(task)) {
            DebugUtil::LogWarning("accept new task duplicate task", info.playertaskid());
            continue;
        }
        m_currentTaskList.emplace_back(task);
        TaskEvents::OnAcceptNewTask(info.playertaskid());
        RefreshMainScreen();
    }
}

void TaskSystem::OnTaskStatusChanged(const std::shared_ptr<const SCTaskStatusChangeNotice>& notice) {
    auto task = m_playerTaskSet.GetTaskById(notice->playertaskid());
    if (!task) return;
    task->TaskCurrentStatus = static_cast<TaskStatus>(notice->status());
    if (task->TaskCurrentStatus == TaskStatus::REWARDED) {
        std::erase(m_currentTaskList, task);
        TaskEvents::OnReceiveTask(task);
    }
    // The main screen ignores a count of 0. After the last task, it refreshes at OnCompletedTask instead.
    TaskEvents::OnSyncedTaskList(static_cast<int32_t>(m_currentTaskList.size()));
}

// The reply to claiming a task's reward.
void TaskSystem::OnCommitTask(const std::shared_ptr<const SCTaskCommitResponse>& reply) {
    int64_t taskUUID = reply->taskid();  // not a taskConfigID in this message; 0 after some errors
    auto task = m_playerTaskSet.GetTaskById(taskUUID);
    if (!task && taskUUID != 0) DebugUtil::LogError("commit task :", taskUUID, " not found");
    TaskEvents::OnReceiveTask(task);  // null if the task is unknown
    if (MsgStatusCodeUtil::OnError(reply->result())) {
        // The main screen hid the task when the player claimed the reward, and must show it again.
        RefreshMainScreen();
        // The server may have an older state of the task, for example from a restored backup.
        return RetrievePlayerTaskList();
    }

    // Opens the level-up window if the player has reached a new level. Nothing has to continue after it.
    PlayerEvents::OnExpChanged(/*continuation=*/{}, reply->exp());
    if (task) {
        task->TaskCurrentStatus = TaskStatus::REWARDED;
        task->SyncStatus = TaskSyncStatus::SYNCED;
        std::erase(m_currentTaskList, task);
    }
    PlayerEvents::RequestLatestPlayerInfo();
    m_playerInfo.SyncPlayerBag();
    // Requests the list of buildings, because the task may have unlocked one.
    BigWorldManager::Instance().EnterBigWorld();
    TaskEvents::OnCompletedTask(reply->result(), task);
    // The reply to the ping contains the next task.
    HttpPingModule::Instance()->SendPing();
}

Ref<TaskBase> TaskSystem::CreateNormalTaskInstance(int64_t taskConfigID) {
    if (auto* row = ConfTask::Get(taskConfigID))
        return TaskFactory::CreateTask(*row, ParseTaskTriggerConditions(*row),
                                       ParseTaskCompleteConditions(*row), ParseTaskRewardInfo(*row));
    DebugUtil::LogError("create task error, no task config :", taskConfigID);
    return {};
}

// The trigger is what the player needs before the server offers the task: triggerKey is its kind, such as a
// level or another task, and triggerValue the number or id.
std::vector<TaskCreaterParams> TaskSystem::ParseTaskTriggerConditions(const ConfTask& row) {
    return {{row.triggerKey, row.triggerValue}};
}

std::vector<TaskCreaterParams> TaskSystem::ParseTaskCompleteConditions(const ConfTask& row) {
    using enum TaskCompleteMode;
    std::vector<TaskCreaterParams> parsed;
    auto add = [&parsed](TaskCompleteMode mode, int64_t value) {
        if (value > 0) parsed.push_back({static_cast<int>(mode), value});
    };
    add(CompleteByLevel, row.conditionLevel);
    add(CompletedBySceneID, row.conditionSceneId);
    add(CompletedByDialog, row.conditionDialogueId);
    add(CompletedByEvents, row.conditionEventId);

    // A task can require props, which must be in the player's bag. Otherwise it can require exhibits, which
    // the player must find in searches.
    auto required = row.WantedProps();
    if (required.empty()) required = row.WantedExhibits();
    if (required.empty()) return parsed;
    auto items = std::make_shared<std::vector<ItemWrapper>>();
    for (auto [item, count] : required) items->push_back({item, count});
    parsed.push_back({static_cast<int>(CompletedByItem), items});
    return parsed;
}

std::vector<TaskCreaterParams> TaskSystem::ParseTaskRewardInfo(const ConfTask& row) {
    using enum RewardItemType;
    std::vector<TaskCreaterParams> parsed;
    if (row.rewardTitleId) parsed.push_back({static_cast<int>(TaskRewardMode::TITLE), row.rewardTitleId});
    auto add = [&parsed](RewardItemType type, int32_t count, int64_t prop = 0) {
        parsed.push_back(
            {static_cast<int>(TaskRewardMode::ITEM), std::make_shared<RewardItemDataWrap>(RewardItemDataWrap{
                                                         type, count, static_cast<int32_t>(prop)})});
    };
    for (auto [type, count] : {std::pair(VIT /*energy*/, row.rewardVit), std::pair(COIN, row.rewardCoin),
                               std::pair(CASH, row.rewardCash), std::pair(EXP, row.rewardExp)})
        if (count) add(type, count);

    for (auto [prop, count] : row.Rewards()) add(ITEM /*a prop*/, count, prop);
    return parsed;
}

}  // namespace QuarinGame
