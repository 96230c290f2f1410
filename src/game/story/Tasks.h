#pragma once
#include <memory>
#include <string>
#include <vector>

#include "config/tables/StoryTables.h"
#include "game/common/ItemWrapper.h"
#include "platform/Value.h"

class TaskInfo;  // the server's message with the state of a task

namespace QuarinGame {

// A task is a step of the story. Its row in ConfTask has a trigger (what the player needs to get the task),
// conditions for completing it, and rewards. The mode of each tells its kind, such as "reach a level".
// TaskTriggerMode and TaskStatus are defined beside ConfTask, in StoryTables.h.

enum class TaskSyncStatus { LOCAL, SYNCED };  // SYNCED once the server has sent the task's status

enum class TaskCompleteMode {
    CompleteByLevel = 1,  // reach a level
    CompletedByItem,      // collect props for the bag, or find exhibits in searches
    CompletedByDialog,    // finish a dialogue
    CompletedByEvents,    // win an incident, a side game
    CompletedBySceneID,   // play a search, a jigsaw or a comic
};
enum class TaskRewardMode { ITEM, TITLE };
enum class RewardItemType { COIN, EXP, VIT /*energy*/, CASH /*diamonds*/, ITEM /*a prop*/ };
// A reward of TaskRewardMode::ITEM: anything that can be counted, not only props.
struct RewardItemDataWrap {
    RewardItemType ItemType = RewardItemType::COIN;
    int32_t ItemNum = 0;
    int32_t ItemID = 0;  // id of the prop; 0 for other types
};

class TaskTriggerCondition {
public:
    explicit TaskTriggerCondition(const Platform::Value& data) : TaskTriggerData(data.Text()) {}
    virtual ~TaskTriggerCondition() = default;
    virtual TaskTriggerMode TriggerMode() const = 0;
    // Whether the player can get the task. Also true if only the server can check that.
    virtual bool IsPassCondition() const { return true; }

    const std::string TaskTriggerData;  // ConfTask::triggerValue; its meaning depends on the mode
};

// One of the conditions for completing a task, with the player's progress.
class TaskCompleteCondition {
public:
    explicit TaskCompleteCondition(const Platform::Value& data) : TaskCompleteData(data.Integer()) {}
    virtual ~TaskCompleteCondition() = default;
    virtual TaskCompleteMode CompleteMode() const = 0;
    virtual void SetCompleteProgressData(const TaskInfo& info) = 0;  // takes the progress from the server
    bool IsComplete() const { return TaskCompleteConditionProgress >= 1; }

    // The required level, or the id of the dialogue, incident or scene. Not used for items.
    const int64_t TaskCompleteData;
    float TaskCompleteConditionProgress = 0;  // from 0 to 1, which means complete
};

// For exhibits, the progress stays 0 until the server reports the task as completed.
class TaskCompleteItems final : public TaskCompleteCondition {
public:
    explicit TaskCompleteItems(const Platform::Value& data);
    // CreateTask() chooses the class by this mode.
    static constexpr auto handledMode = TaskCompleteMode::CompletedByItem;
    TaskCompleteMode CompleteMode() const override { return handledMode; }
    void SetCompleteProgressData(const TaskInfo& info) override;
    const std::vector<ItemWrapper>& Items() const { return m_items; }

private:
    ItemWrapper* Find(int64_t itemId);
    std::vector<ItemWrapper> m_items;
};

// One of the rewards of a task.
class TaskRewardBase {
public:
    explicit TaskRewardBase(const Platform::Value& data) : RewardData(data) {}
    virtual ~TaskRewardBase() = default;
    virtual TaskRewardMode RewardMode() const = 0;

    const Platform::Value RewardData;  // a RewardItemDataWrap, or the id of a title
};

class TaskBase final : public Platform::Object {
public:
    explicit TaskBase(const ConfTask& row) : m_row(row) {}

    int64_t TaskConfID() const;
    const ConfTask& TaskData() const { return m_row; }
    // Key of the translated text that tells what the player has found out by completing the task.
    std::string FindingsTextKey() const { return m_row.name + ".found"; }
    void SyncTaskInfo(const TaskInfo& info);  // takes the status and the progress from the server

    int64_t TaskUUID = -1;  // identifies this player's task on the server
    TaskStatus TaskCurrentStatus = TaskStatus::NONE;
    TaskSyncStatus SyncStatus = TaskSyncStatus::LOCAL;

    std::vector<std::unique_ptr<TaskTriggerCondition>> TriggerConditionList;
    std::vector<std::unique_ptr<TaskCompleteCondition>> CompleteConditionList;
    std::vector<std::unique_ptr<TaskRewardBase>> RewardList;

private:
    const ConfTask& m_row;
};

// The parameters for creating one trigger, condition or reward of a task.
struct TaskCreaterParams {
    int Condition;         // its mode: a TaskTriggerMode, TaskCompleteMode or TaskRewardMode
    Platform::Value Data;  // for the constructor of its class
};

namespace TaskFactory {
// Throws std::runtime_error if a mode isn't implemented.
Platform::Ref<TaskBase> CreateTask(const ConfTask& row, const std::vector<TaskCreaterParams>& triggers,
                                   const std::vector<TaskCreaterParams>& conditions,
                                   const std::vector<TaskCreaterParams>& rewards);
}  // namespace TaskFactory

}  // namespace QuarinGame
