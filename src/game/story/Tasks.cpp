#include "game/story/Tasks.h"

#include <algorithm>
#include <map>

#include "client/player/PlayerInfo.h"
#include "client/session/GlobalInfo.h"
#include "platform/Log.h"
#include "platform/system/Format.h"

namespace QuarinGame {

using Platform::Value;
using enum TaskTriggerMode;
using enum TaskCompleteMode;

namespace {

// A condition under which the server gives a task to the player: the getter (a function of PlayerInfo, like
// Level) returns at least the number in TaskTriggerData. Without a getter, only the server can check it.
template <TaskTriggerMode mode, auto getter = nullptr>
class TaskTriggerBy final : public TaskTriggerCondition {
public:
    using TaskTriggerCondition::TaskTriggerCondition;
    static constexpr auto handledMode = mode;
    TaskTriggerMode TriggerMode() const override { return mode; }
    bool IsPassCondition() const override {
        if constexpr (std::is_null_pointer_v<decltype(getter)>) {
            return true;
        } else {
            auto player = GlobalInfo::MY_PLAYER_INFO();
            return player && ((*player).*getter)() >= Platform::ParseIntegerOrZero(TaskTriggerData);
        }
    }
};
using TaskTriggerByLevel = TaskTriggerBy<TriggerByLevel, &PlayerInfo::Level>;
using TaskTriggerByCompleteTask = TaskTriggerBy<TriggerByCompleteTask>;
using TaskTriggerByTitle = TaskTriggerBy<TriggerByTitle>;
using TaskTriggerByReachCoin = TaskTriggerBy<TriggerByCoin, &PlayerInfo::Coin>;
using TaskTriggerByReachCash = TaskTriggerBy<TriggerByCash, &PlayerInfo::Cash>;
using TaskTriggerByGotOfficer = TaskTriggerBy<TriggerByGotOfficer>;
using TaskTriggerByOfficerReachLevel = TaskTriggerBy<TriggerByOfficerReachLevel>;

class TaskCompleteByLevel final : public TaskCompleteCondition {  // The player must reach a level.
public:
    using TaskCompleteCondition::TaskCompleteCondition;
    static constexpr auto handledMode = CompleteByLevel;
    TaskCompleteMode CompleteMode() const override { return handledMode; }
    void SetCompleteProgressData(const TaskInfo& info) override {
        TaskCompleteConditionProgress = info.level() >= TaskCompleteData ? 1 : 0;
    }
};

// The player must finish a dialogue, an incident ("event") or a scene. progress is the field of TaskInfo that
// tells whether they have: 0 or 1.
template <TaskCompleteMode mode, auto progress>
class TaskCompleteByPlaying final : public TaskCompleteCondition {
public:
    using TaskCompleteCondition::TaskCompleteCondition;
    static constexpr auto handledMode = mode;
    TaskCompleteMode CompleteMode() const override { return mode; }
    void SetCompleteProgressData(const TaskInfo& info) override {
        TaskCompleteConditionProgress = static_cast<float>((info.*progress)());
    }
};
using TaskCompleteByDialogID = TaskCompleteByPlaying<CompletedByDialog, &TaskInfo::dialogueprogress>;
using TaskCompleteByEventID = TaskCompleteByPlaying<CompletedByEvents, &TaskInfo::eventprogress>;
using TaskCompleteByScene = TaskCompleteByPlaying<CompletedBySceneID, &TaskInfo::sceneprogress>;

template <TaskRewardMode mode>
class TaskReward final : public TaskRewardBase {
public:
    using TaskRewardBase::TaskRewardBase;
    static constexpr auto handledMode = mode;
    TaskRewardMode RewardMode() const override { return mode; }
};
using TaskRewardItem = TaskReward<TaskRewardMode::ITEM>;
using TaskRewardTitle = TaskReward<TaskRewardMode::TITLE>;

// Modes that no class handles, with their names for the error text.
const std::map<int, std::string> unhandledTriggers{{static_cast<int>(TriggerByAchieve), "TriggerByAchieve"},
                                                   {static_cast<int>(TriggerByPlayer), "TriggerByPlayer"}};

// Creates an object for each element of params: of the class whose handledMode is the element's mode. Throws
// if there is no such class. kind and unhandledNames are for the error text; kind is a word like "trigger".
template <class... Classes, class Base>
void CreateByMode(std::vector<std::unique_ptr<Base>>& created, const std::vector<TaskCreaterParams>& params,
                  const char* kind, const std::map<int, std::string>& unhandledNames = {}) {
    for (auto& [mode, data] : params) {
        auto countBefore = created.size();
        // Runs once for each of the Classes.
        ((mode == static_cast<int>(Classes::handledMode)
              ? void(created.push_back(std::make_unique<Classes>(data)))
              : void()),
         ...);
        if (created.size() > countBefore) continue;
        auto name = unhandledNames.find(mode);
        throw std::runtime_error(Platform::Join(
            kind, " mode :", name == unhandledNames.end() ? std::to_string(mode) : name->second,
            " not implement"));
    }
}

}  // namespace

TaskCompleteItems::TaskCompleteItems(const Value& data) : TaskCompleteCondition(data) {
    if (auto items = data.Shared<std::vector<ItemWrapper>>()) m_items = *items;
}

ItemWrapper* TaskCompleteItems::Find(int64_t itemId) {
    auto match = std::find_if(m_items.begin(), m_items.end(),
                              [itemId](const ItemWrapper& item) { return item.ItemID == itemId; });
    return match == m_items.end() ? nullptr : &*match;
}

void TaskCompleteItems::SetCompleteProgressData(const TaskInfo& info) {
    int completeCount = 0;
    for (auto& prop : info.propprogresss())
        if (auto* item = Find(prop.propid())) {
            item->CurrentItemNum = prop.count();
            completeCount += prop.count() >= item->ItemNum;
        }
    if (!m_items.empty())
        TaskCompleteConditionProgress =
            static_cast<float>(completeCount) / static_cast<float>(m_items.size());
    // Exhibits are objects to find in search scenes. Their counts don't change the progress: the task's
    // status tells when all are found.
    for (auto& exhibit : info.exhibitprogress())
        if (auto* item = Find(exhibit.exhibitid())) item->CurrentItemNum = exhibit.count();
}

int64_t TaskBase::TaskConfID() const { return m_row.id; }

void TaskBase::SyncTaskInfo(const TaskInfo& info) {
    TaskCurrentStatus = static_cast<TaskStatus>(info.status());
    for (auto& condition : CompleteConditionList)
        if (TaskCurrentStatus == TaskStatus::PROGRESSING)
            condition->SetCompleteProgressData(info);
        else if (TaskCurrentStatus == TaskStatus::COMPLETED || TaskCurrentStatus == TaskStatus::REWARDED)
            condition->TaskCompleteConditionProgress = 1;
    SyncStatus = TaskSyncStatus::SYNCED;
}

Platform::Ref<TaskBase> TaskFactory::CreateTask(const ConfTask& row,
                                                const std::vector<TaskCreaterParams>& triggers,
                                                const std::vector<TaskCreaterParams>& conditions,
                                                const std::vector<TaskCreaterParams>& rewards) {
    auto task = Platform::Make<TaskBase>(row);
    CreateByMode<TaskTriggerByLevel, TaskTriggerByCompleteTask, TaskTriggerByTitle, TaskTriggerByReachCoin,
                 TaskTriggerByReachCash, TaskTriggerByGotOfficer, TaskTriggerByOfficerReachLevel>(
        task->TriggerConditionList, triggers, "trigger", unhandledTriggers);
    CreateByMode<TaskCompleteByLevel, TaskCompleteItems, TaskCompleteByDialogID, TaskCompleteByEventID,
                 TaskCompleteByScene>(task->CompleteConditionList, conditions, "completed");
    CreateByMode<TaskRewardItem, TaskRewardTitle>(task->RewardList, rewards, "reward");
    return task;
}

}  // namespace QuarinGame
