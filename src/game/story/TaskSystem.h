#pragma once
#include <map>
#include <set>
#include <vector>

#include "client/player/PlayerInfo.h"
#include "events/SafeAction.h"
#include "game/story/Tasks.h"

class SCAcceptTaskNotice;
class SCGetAllRewardedTasksResponse;
class SCTaskCommitResponse;
class SCTaskIdListResponse;
class SCTaskListResponse;
class SCTaskStatusChangeNotice;

namespace QuarinGame {

// Every task of the session. A task has two ids: the server's for this player, and that of its row.
class TaskSet {
public:
    void AddTask(int64_t taskUUID, const Platform::Ref<TaskBase>& task);  // one that is known stays
    void RemoveTask(int64_t taskUUID);
    Platform::Weak<TaskBase> GetTaskById(int64_t taskUUID) const;
    Platform::Weak<TaskBase> GetTaskByTaskConfigID(int64_t taskConfigID) const;  // the newest of several

    std::set<int64_t> CompletedTaskIDSet;  // rows whose reward was taken, as far as the server was asked

private:
    std::map<int64_t, Platform::Ref<TaskBase>> m_taskDict;
    std::map<int64_t, Platform::Weak<TaskBase>> m_taskIndexDict;
};

// The player's tasks as the server reports them. Who wants to hear of changes listens to
// GameEvents::TaskEvents.
class TaskSystem final : public PlayerSystem {
public:
    explicit TaskSystem(PlayerInfo& player);
    static Platform::Weak<TaskSystem> Mine();  // none before the login
    void Dispose() override;

    void RetrievePlayerTaskList();  // tasks that it no longer names are done
    // How they stand; without ids all of them. The type goes to the server as it is: 1 after a dialogue or a
    // comic, else 0.
    void SyncTaskDetailInfo(int32_t taskType, const std::vector<int64_t>& taskUUIDs = {});

    bool IsCompleteTask(int64_t taskUUID) const;  // its reward was taken
    // The server answers later. A new question takes the place of one that still waits.
    void IsCompleteTaskByConfigID(int64_t taskConfigID, const SafeAction<bool>& answer);

    const TaskSet& PlayerTaskSet() const { return m_playerTaskSet; }
    // What the player has to do, or to take the reward for. The main screen puts it in order. Walk a copy
    // when you raise events: they may change it.
    std::vector<Platform::Ref<TaskBase>>& CurrentTaskList() { return m_currentTaskList; }

    static Platform::Ref<TaskBase> CreateNormalTaskInstance(int64_t taskConfigID);  // none without a row
    static std::vector<TaskCreaterParams> ParseTaskTriggerConditions(const ConfTask& row);
    static std::vector<TaskCreaterParams> ParseTaskCompleteConditions(const ConfTask& row);
    static std::vector<TaskCreaterParams> ParseTaskRewardInfo(const ConfTask& row);

private:
    void OnSyncPlayerTaskList(const std::shared_ptr<const SCTaskIdListResponse>& reply);
    void OnSyncTask(const std::shared_ptr<const SCTaskListResponse>& reply);
    void OnAcceptNewTasks(const std::shared_ptr<const SCAcceptTaskNotice>& news);
    void OnTaskStatusChanged(const std::shared_ptr<const SCTaskStatusChangeNotice>& news);
    void OnCommitTask(const std::shared_ptr<const SCTaskCommitResponse>& reply);
    void OnSyncCompletedTaskList(const std::shared_ptr<const SCGetAllRewardedTasksResponse>& reply);

    Platform::Weak<TaskBase> Learn(int64_t taskUUID, int64_t taskConfigID);
    void OnReconnected(const std::set<int32_t>& lostRequests);
    void DropDoneTasks(const std::vector<int64_t>& openUUIDs);
    bool IsCurrent(const Platform::Weak<TaskBase>& task) const;

    PlayerInfo& m_playerInfo;
    TaskSet m_playerTaskSet;
    std::vector<Platform::Ref<TaskBase>> m_currentTaskList;
    std::vector<Platform::Ref<TaskBase>> m_doubtful;  // listed here when the server was asked for its list
    int64_t m_queryIsCompletedTaskID = -1;
    SafeAction<bool> QueryIsTaskCompletedCallback;
};

}  // namespace QuarinGame
