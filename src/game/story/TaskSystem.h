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

// A task is in progress, then completed, and rewarded once the player has claimed its reward ("commit").
// Until then it is a current task. It has two ids: taskUUID identifies this player's task on the server, and
// taskConfigID is the key of its row in ConfTask. In messages they are called playertaskid and taskid.

// Finds tasks by either id. Contains the current ones, and those that were rewarded since the login.
class TaskSet {
public:
    void AddTask(int64_t taskUUID, const Platform::Ref<TaskBase>& task);  // Does nothing if the id exists.
    void RemoveTask(int64_t taskUUID);
    Platform::Weak<TaskBase> GetTaskById(int64_t taskUUID) const;
    // If the player had the task several times, returns the latest one.
    Platform::Weak<TaskBase> GetTaskByTaskConfigID(int64_t taskConfigID) const;

    // taskConfigIDs of all rewarded tasks, also older ones. Filled by TaskSystem::IsCompleteTaskByConfigID().
    std::set<int64_t> CompletedTaskIDSet;

private:
    std::map<int64_t, Platform::Ref<TaskBase>> m_taskDict;        // keys are taskUUIDs
    std::map<int64_t, Platform::Weak<TaskBase>> m_taskIndexDict;  // keys are taskConfigIDs
};

// The player's tasks, as the server reports them. Raises GameEvents::TaskEvents when they change.
class TaskSystem final : public PlayerSystem {
public:
    explicit TaskSystem(PlayerInfo& player);
    static Platform::Weak<TaskSystem> Mine();  // of the logged-in player; null without one
    void Dispose() override;

    // Requests the ids of all current tasks. Tasks that are missing from the reply count as rewarded.
    void RetrievePlayerTaskList();
    // Requests the progress of the given tasks, or of all if there are no ids. The message also has a field
    // for the occasion, one of the constants below, which the server ignores.
    void SyncTaskDetailInfo(int32_t occasion, const std::vector<int64_t>& taskUUIDs = {});
    static constexpr int32_t otherOccasion = 0, afterTalkOrComic = 1;

    bool IsCompleteTask(int64_t taskUUID) const;  // whether the task is rewarded, not only completed
    // The same for any task, even from before the login: asks the server, and passes the answer to the
    // callback. A second call before the reply replaces the first, whose callback is then never called.
    void IsCompleteTaskByConfigID(int64_t taskConfigID, const SafeAction<bool>& callback);

    const TaskSet& PlayerTaskSet() const { return m_playerTaskSet; }
    // Not const, because the main screen sorts this list. Copy it before a loop that raises events: their
    // listeners can change it.
    std::vector<Platform::Ref<TaskBase>>& CurrentTaskList() { return m_currentTaskList; }

    // Creates a task from its row in ConfTask; null if there is no such row.
    static Platform::Ref<TaskBase> CreateNormalTaskInstance(int64_t taskConfigID);
    // CreateNormalTaskInstance() passes the results of these to TaskFactory::CreateTask().
    static std::vector<TaskCreaterParams> ParseTaskTriggerConditions(const ConfTask& row);
    static std::vector<TaskCreaterParams> ParseTaskCompleteConditions(const ConfTask& row);
    static std::vector<TaskCreaterParams> ParseTaskRewardInfo(const ConfTask& row);

private:
    void OnSyncPlayerTaskList(const std::shared_ptr<const SCTaskIdListResponse>& reply);
    void OnSyncTask(const std::shared_ptr<const SCTaskListResponse>& reply);
    void OnAcceptNewTasks(const std::shared_ptr<const SCAcceptTaskNotice>& notice);
    void OnTaskStatusChanged(const std::shared_ptr<const SCTaskStatusChangeNotice>& notice);
    void OnCommitTask(const std::shared_ptr<const SCTaskCommitResponse>& reply);
    void OnSyncCompletedTaskList(const std::shared_ptr<const SCGetAllRewardedTasksResponse>& reply);

    Platform::Weak<TaskBase> GetOrCreateTask(int64_t taskUUID, int64_t taskConfigID);
    void OnReconnected(const std::set<int32_t>& lostRequestTypes);
    void RemoveTasksNotIn(const std::vector<int64_t>& currentUUIDs);
    bool IsCurrent(const Platform::Weak<TaskBase>& task) const;

    PlayerInfo& m_playerInfo;
    TaskSet m_playerTaskSet;
    std::vector<Platform::Ref<TaskBase>> m_currentTaskList;
    // The current tasks at the last call of RetrievePlayerTaskList(), to be compared with the reply.
    std::vector<Platform::Ref<TaskBase>> m_tasksAtRequest;
    // Arguments of the last call of IsCompleteTaskByConfigID().
    int64_t m_queryIsCompletedTaskID = -1;
    SafeAction<bool> QueryIsTaskCompletedCallback;
};

}  // namespace QuarinGame
