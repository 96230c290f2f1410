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

template <TaskTriggerMode mode, auto amount = nullptr>
class TaskTriggerBy final : public TaskTriggerCondition {
public:
    using TaskTriggerCondition::TaskTriggerCondition;
    static constexpr auto ownMode = mode;
    TaskTriggerMode TriggerMode() const override { return mode; }
    bool IsPassCondition() const override {
        if constexpr (std::is_null_pointer_v<decltype(amount)>) {
            return true;
        } else {
            auto player = GlobalInfo::MY_PLAYER_INFO();
            return player && ((*player).*amount)() >= Platform::ParseIntegerOrZero(TaskTriggerData);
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

class TaskCompleteByLevel final : public TaskCompleteCondition {
public:
    using TaskCompleteCondition::TaskCompleteCondition;
    static constexpr auto ownMode = CompleteByLevel;
    TaskCompleteMode CompleteMode() const override { return ownMode; }
    void SetCompleteProgressData(const TaskInfo& record) override {
        TaskCompleteConditionProgress = record.level() >= TaskCompleteData ? 1 : 0;
    }
};

// Finish a dialogue, an incident or a scene. The server sends the progress.
template <TaskCompleteMode mode, auto progress>
class TaskCompleteByPlaying final : public TaskCompleteCondition {
public:
    using TaskCompleteCondition::TaskCompleteCondition;
    static constexpr auto ownMode = mode;
    TaskCompleteMode CompleteMode() const override { return mode; }
    void SetCompleteProgressData(const TaskInfo& record) override {
        TaskCompleteConditionProgress = static_cast<float>((record.*progress)());
    }
};
using TaskCompleteByDialogID = TaskCompleteByPlaying<CompletedByDialog, &TaskInfo::dialogueprogress>;
using TaskCompleteByEventID = TaskCompleteByPlaying<CompletedByEvents, &TaskInfo::eventprogress>;
using TaskCompleteByScene = TaskCompleteByPlaying<CompletedBySceneID, &TaskInfo::sceneprogress>;

template <TaskRewardMode mode>
class TaskReward final : public TaskRewardBase {
public:
    using TaskRewardBase::TaskRewardBase;
    static constexpr auto ownMode = mode;
    TaskRewardMode RewardMode() const override { return mode; }
};
using TaskRewardItem = TaskReward<TaskRewardMode::ITEM>;
using TaskRewardTitle = TaskReward<TaskRewardMode::TITLE>;

// Modes without a class, and their names for the error text.
const std::map<int, std::string> unusedTriggers{{static_cast<int>(TriggerByAchieve), "TriggerByAchieve"},
                                                {static_cast<int>(TriggerByPlayer), "TriggerByPlayer"}};

template <class... Classes, class Family>
void MakeAll(std::vector<std::unique_ptr<Family>>& made, const std::vector<TaskCreaterParams>& wanted,
             const char* family, const std::map<int, std::string>& unused = {}) {
    for (auto& [mode, data] : wanted) {
        auto before = made.size();
        ((mode == static_cast<int>(Classes::ownMode) ? void(made.push_back(std::make_unique<Classes>(data)))
                                                     : void()),
         ...);
        if (made.size() > before) continue;
        auto name = unused.find(mode);
        throw std::runtime_error(Platform::Join(
            family, " mode :", name == unused.end() ? std::to_string(mode) : name->second, " not implement"));
    }
}

}  // namespace

TaskCompleteItems::TaskCompleteItems(const Value& data) : TaskCompleteCondition(data) {
    if (auto items = data.Shared<std::vector<ItemWrapper>>()) m_items = *items;
}

ItemWrapper* TaskCompleteItems::Find(int64_t itemId) {
    auto found = std::find_if(m_items.begin(), m_items.end(),
                              [itemId](const ItemWrapper& item) { return item.ItemID == itemId; });
    return found == m_items.end() ? nullptr : &*found;
}

void TaskCompleteItems::SetCompleteProgressData(const TaskInfo& record) {
    int enough = 0;
    for (auto& prop : record.propprogresss())
        if (auto* item = Find(prop.propid())) {
            item->CurrentItemNum = prop.count();
            enough += prop.count() >= item->ItemNum;
        }
    if (!m_items.empty())
        TaskCompleteConditionProgress = static_cast<float>(enough) / static_cast<float>(m_items.size());
    for (auto& exhibit : record.exhibitprogress())
        if (auto* item = Find(exhibit.exhibitid())) item->CurrentItemNum = exhibit.count();
}

int64_t TaskBase::TaskConfID() const { return m_row.id; }

void TaskBase::SyncTaskInfo(const TaskInfo& record) {
    TaskCurrentStatus = static_cast<TaskStatus>(record.status());
    for (auto& condition : CompleteConditionList)
        if (TaskCurrentStatus == TaskStatus::PROGRESSING)
            condition->SetCompleteProgressData(record);
        else if (TaskCurrentStatus == TaskStatus::COMPLETED || TaskCurrentStatus == TaskStatus::REWARDED)
            condition->TaskCompleteConditionProgress = 1;
    SyncStatus = TaskSyncStatus::SYNCED;
}

Platform::Ref<TaskBase> TaskFactory::CreateTask(const ConfTask& row,
                                                const std::vector<TaskCreaterParams>& triggers,
                                                const std::vector<TaskCreaterParams>& conditions,
                                                const std::vector<TaskCreaterParams>& rewards) {
    auto task = Platform::Make<TaskBase>(row);
    MakeAll<TaskTriggerByLevel, TaskTriggerByCompleteTask, TaskTriggerByTitle, TaskTriggerByReachCoin,
            TaskTriggerByReachCash, TaskTriggerByGotOfficer, TaskTriggerByOfficerReachLevel>(
        task->TriggerConditionList, triggers, "trigger", unusedTriggers);
    MakeAll<TaskCompleteByLevel, TaskCompleteItems, TaskCompleteByDialogID, TaskCompleteByEventID,
            TaskCompleteByScene>(task->CompleteConditionList, conditions, "completed");
    MakeAll<TaskRewardItem, TaskRewardTitle>(task->RewardList, rewards, "reward");
    return task;
}

}  // namespace QuarinGame
