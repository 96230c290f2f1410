#pragma once
#include <memory>
#include <string>
#include <vector>

#include "config/tables/StoryTables.h"
#include "game/common/ItemWrapper.h"
#include "platform/Value.h"

class TaskInfo;

namespace QuarinGame {

enum class TaskSyncStatus { LOCAL, SYNCED };

enum class TaskCompleteMode {
    CompleteByLevel = 1,
    CompletedByItem,
    CompletedByDialog,
    CompletedByEvents,
    CompletedBySceneID,
};
enum class TaskRewardMode { ITEM, TITLE };

enum class RewardItemType { COIN, EXP, VIT, CASH, ITEM };
struct RewardItemDataWrap {
    RewardItemType ItemType = RewardItemType::COIN;
    int32_t ItemNum = 0;
    int32_t ItemID = 0;  // of a prop
};

// The server alone decides when a task is offered. This tells what it goes by.
class TaskTriggerCondition {
public:
    explicit TaskTriggerCondition(const Platform::Value& data) : TaskTriggerData(data.Text()) {}
    virtual ~TaskTriggerCondition() = default;
    virtual TaskTriggerMode TriggerMode() const = 0;
    virtual bool IsPassCondition() const { return true; }  // as far as the client can tell

    const std::string TaskTriggerData;
};

// One of the things to do for a task, and how far the player is with it.
class TaskCompleteCondition {
public:
    explicit TaskCompleteCondition(const Platform::Value& data) : TaskCompleteData(data.Integer()) {}
    virtual ~TaskCompleteCondition() = default;
    virtual TaskCompleteMode CompleteMode() const = 0;
    virtual void SetCompleteProgressData(const TaskInfo& record) = 0;
    bool IsComplete() const { return TaskCompleteConditionProgress >= 1; }

    const int64_t TaskCompleteData;  // the level, or the id of the dialogue, event or scene
    float TaskCompleteConditionProgress = 0;
};

// Props, or exhibits: the server calls those complete all at once, so until then only their counts move.
class TaskCompleteItems final : public TaskCompleteCondition {
public:
    explicit TaskCompleteItems(const Platform::Value& data);
    static constexpr auto ownMode = TaskCompleteMode::CompletedByItem;
    TaskCompleteMode CompleteMode() const override { return ownMode; }
    void SetCompleteProgressData(const TaskInfo& record) override;
    const std::vector<ItemWrapper>& Items() const { return m_items; }

private:
    ItemWrapper* Find(int64_t itemId);
    std::vector<ItemWrapper> m_items;
};

class TaskRewardBase {
public:
    explicit TaskRewardBase(const Platform::Value& data) : RewardData(data) {}
    virtual ~TaskRewardBase() = default;
    virtual TaskRewardMode RewardMode() const = 0;

    const Platform::Value RewardData;  // a RewardItemDataWrap, or the title's id
};

// A step of the story that the player has been given. The server says how it stands.
class TaskBase final : public Platform::Object {
public:
    explicit TaskBase(const ConfTask& row) : m_row(row) {}

    int64_t TaskConfID() const;
    const ConfTask& TaskData() const { return m_row; }
    std::string Finding() const;  // the language key of what it brings to light; none: nothing to tell
    void SyncTaskInfo(const TaskInfo& record);

    int64_t TaskUUID = -1;  // the server's id of this player's task
    TaskStatus TaskCurrentStatus = TaskStatus::NONE;
    TaskSyncStatus SyncStatus = TaskSyncStatus::LOCAL;

    std::vector<std::unique_ptr<TaskTriggerCondition>> TriggerConditionList;
    std::vector<std::unique_ptr<TaskCompleteCondition>> CompleteConditionList;
    std::vector<std::unique_ptr<TaskRewardBase>> RewardList;

private:
    const ConfTask& m_row;
};

// What one trigger, condition or reward is made from.
struct TaskCreaterParams {
    int Condition;  // its mode
    Platform::Value Data;
};

namespace TaskFactory {
// Throws when a mode has no class.
Platform::Ref<TaskBase> CreateTask(const ConfTask& row, const std::vector<TaskCreaterParams>& triggers,
                                   const std::vector<TaskCreaterParams>& conditions,
                                   const std::vector<TaskCreaterParams>& rewards);
}  // namespace TaskFactory

}  // namespace QuarinGame
