#include "Tasks.h"

#include <algorithm>

#include "Achievements.h"
#include "Activities.h"
#include "Buildings.h"
#include "Chapters.h"
#include "Handlers.h"
#include "Titles.h"
#include "config/tables/StoryTables.h"
#include "protocol/MessageCatalogue.h"

// Tasks are the steps of the story's cases. A player gets a task when its trigger is reached, and claims its
// reward when its conditions are met. A task can want exhibits (objects to find in searches), props (items in
// the player's bag), or a won incident (a game in which the player sends out officers).
//
// In the tables and messages, an incident is an "event". In messages, taskid is the row in the tables, and
// playertaskid the id of the player's own instance.
namespace Server {

namespace {

// Messages contain the status as an integer.
enum Status {
    Progressing = static_cast<int>(TaskStatus::PROGRESSING),
    Completed = static_cast<int>(TaskStatus::COMPLETED),
    Rewarded = static_cast<int>(TaskStatus::REWARDED)
};

TaskInfo* Find(Player& player, int64_t taskId) {
    for (auto& task : *player.state.mutable_tasks())
        if (task.taskid() == taskId) return &task;
    return nullptr;
}

bool IsTriggered(Player& player, const ConfTask& row) {
    // triggerValue is an amount, a level or an id. For TriggerByOfficerReachLevel it is "LEVEL", which
    // one of the officers must reach, or "ID,LEVEL" for a certain officer.
    auto values = ParseNumbers(row.triggerValue);
    int64_t value = values.empty() ? 0 : values.front(), officerLevel = values.empty() ? 0 : values.back();
    auto& state = player.state;
    switch (static_cast<TaskTriggerMode>(row.triggerKey)) {
        using enum TaskTriggerMode;
        case TriggerByLevel:
            return state.level() >= value;
        case TriggerByCompleteTask:
            // The reward must be claimed, too. 0 is no task, for which IsTaskRewardClaimed() returns true.
            return value > 0 && IsTaskRewardClaimed(player, value);
        case TriggerByTitle:
            return std::any_of(state.titles().begin(), state.titles().end(),
                               [&](auto& title) { return title.titleid() == value; });
        case TriggerByCoin:
            return state.coin() >= value;
        case TriggerByCash:
            return state.cash() >= value;
        case TriggerByGotOfficer:
            return std::any_of(state.officers().begin(), state.officers().end(),
                               [&](auto& officer) { return officer.officerid() == value; });
        case TriggerByOfficerReachLevel:
            return std::any_of(state.officers().begin(), state.officers().end(), [&](auto& officer) {
                return officer.level() >= officerLevel && (values.size() < 2 || officer.officerid() == value);
            });
        default:
            return false;
    }
}

int32_t CountFound(const TaskInfo& task, int64_t exhibit) {
    for (auto& progress : task.exhibitprogress())
        if (progress.exhibitid() == exhibit) return progress.count();
    return 0;
}

bool IsConditionMet(Player& player, const TaskInfo& task, const ConfTask& row) {
    if (player.state.level() < row.conditionLevel) return false;
    // Jigsaws and comics ("cartoons") are scenes, too.
    bool needsScene = row.conditionSceneId > 0 || row.conditionJigsaw > 0 || row.conditionCartoon > 0;
    if (needsScene && !task.sceneprogress()) return false;
    if (row.conditionDialogueId > 0 && !task.dialogueprogress()) return false;
    if (row.conditionEventId > 0 && !task.eventprogress()) return false;
    auto props = row.WantedProps();
    for (auto [prop, count] : props)
        if (player.PropCount(prop) < count) return false;
    if (props.empty())  // As in the client, a task that wants props ignores its wanted exhibits.
        for (auto [exhibit, count] : row.WantedExhibits())
            if (CountFound(task, exhibit) < count) return false;
    return true;
}

// Also notifies the client.
void SetStatus(Player& player, TaskInfo& task, Status status) {
    task.set_status(status);
    SCTaskStatusChangeNotice notice;
    notice.set_playertaskid(task.playertaskid());
    notice.set_taskid(task.taskid());
    notice.set_status(status);
    player.Push(notice);
    if (status == Completed) PushChaptersWithTask(player, task.taskid());
}

// Gives the player each task whose trigger is reached. Returns whether there were any.
bool GiveNewTasks(Player& player) {
    SCAcceptTaskNotice notice;
    for (auto& row : ConfTask::Array()) {
        if (Find(player, row->id) || !IsTriggered(player, *row) || IsInUnpublishedChapter(row->id)) continue;
        auto* task = player.state.add_tasks();
        task->set_taskid(row->id);
        task->set_playertaskid(InstanceId(row->id));
        task->set_status(Progressing);
        auto* info = notice.add_accepttasks();
        info->set_taskid(row->id);
        info->set_playertaskid(task->playertaskid());
        info->set_status(Progressing);
    }
    if (notice.accepttasks_size()) player.Push(notice);
    return notice.accepttasks_size() > 0;
}

void CompleteTasks(Player& player) {
    for (auto& task : *player.state.mutable_tasks()) {
        auto row = task.status() == Progressing ? ConfTask::Get(task.taskid()) : nullptr;
        if (row && IsConditionMet(player, task, *row)) SetStatus(player, task, Completed);
    }
}

void ListIds(Player& player, const CSTaskIdListRequest&, SCTaskIdListResponse& reply) {
    for (auto& task : player.state.tasks()) {
        if (task.status() == Rewarded) continue;
        auto* info = reply.add_taskidinfos();
        info->set_playertaskid(task.playertaskid());
        info->set_taskid(task.taskid());
    }
    // Cancel pending notifications about tasks: the client requests the details of these tasks next, and
    // would log a warning for each task that it receives twice.
    auto* pushes = player.state.mutable_pushes();
    pushes->erase(std::remove_if(pushes->begin(), pushes->end(),
                                 [](auto& push) {
                                     return push.msgid() == EngineCore::MessageDefine::SCAcceptTaskNotice ||
                                            push.msgid() ==
                                                EngineCore::MessageDefine::SCTaskStatusChangeNotice;
                                 }),
                  pushes->end());
}

void List(Player& player, const CSTaskListRequest& request, SCTaskListResponse& reply) {
    auto& requested = request.taskids();  // playertaskids, despite the name; if empty, list all tasks
    for (auto& task : player.state.tasks()) {
        if (!requested.empty() &&
            std::find(requested.begin(), requested.end(), task.playertaskid()) == requested.end())
            continue;
        auto* info = reply.add_taskinfos();
        *info = task;
        info->set_level(player.state.level());
        if (auto row = ConfTask::Get(task.taskid()))
            for (auto [prop, count] : row->WantedProps()) {
                auto* progress = info->add_propprogresss();
                progress->set_propid(prop);
                progress->set_count(player.PropCount(prop));
            }
    }
}

void ClaimReward(Player& player, const CSTaskCommitRequest& request, SCTaskCommitResponse& reply) {
    for (auto& task : *player.state.mutable_tasks()) {
        if (task.playertaskid() != request.playertaskid()) continue;
        Demand(task.status() == Completed, NotAllowed);
        auto row = ConfTask::Get(task.taskid());
        Demand(bool(row), NotAllowed);

        Goods goods{row->rewardCoin, row->rewardCash, row->rewardVit, row->rewardExp, {}};
        for (auto [prop, count] : row->Rewards()) goods.props[prop] += count;
        reply.set_taskid(task.playertaskid());  // The client expects the instance's id in this field.
        Write(goods.props, *reply.mutable_proprewards());
        WriteAmounts(goods, reply);
        reply.set_titleid(row->rewardTitleId);
        SetStatus(player, task, Rewarded);
        player.Gain(goods);
        GiveTitleWithMail(player, row->rewardTitleId);
        AddProgress(player, AchievementGoal::TaskRewarded);
        return;
    }
    throw Refusal{NotAllowed};
}

void ListRewarded(Player& player, const CSGetAllRewardedTasksRequest&, SCGetAllRewardedTasksResponse& reply) {
    for (auto& task : player.state.tasks())
        if (task.status() == Rewarded) reply.add_tasks(task.taskid());
}

// The client asks this when the player taps a task, which can only be started if its buildings are unlocked.
void CheckBuildings(Player& player, const CSCanTaskRequest& request, SCCanTaskResponse& reply) {
    auto row = ConfTask::Get(request.taskid());
    reply.set_taskid(request.taskid());
    reply.set_cantask(row && std::all_of(row->building.begin(), row->building.end(),
                                         [&](int64_t building) { return IsUnlocked(player, building); }));
}

void FinishDialogue(Player& player, const CSChatFinishRequest& request, SCChatFinishResponse&) {
    auto row = ConfChat::Get(request.chatid());
    OnDialogueFinished(player, request.chatid());
    auto& finished = *player.state.mutable_finisheddialogues();
    if (!row || std::find(finished.begin(), finished.end(), row->id) != finished.end()) return;
    finished.Add(row->id);
    // The rewards of a dialogue are exhibits. They count as found.
    OnExhibitsFound(player, {row->rewards.begin(), row->rewards.end()});
}

const Handlers registration{ListIds, List, ClaimReward, ListRewarded, CheckBuildings, FinishDialogue};

bool RequiresScene(const ConfTask& row, int64_t scene) {
    return scene == row.conditionSceneId || scene == row.conditionJigsaw || scene == row.conditionCartoon;
}

template <class Condition>
bool EverHadTask(Player& player, Condition condition) {
    auto& tasks = player.state.tasks();  // includes rewarded ones
    return std::any_of(tasks.begin(), tasks.end(), [&](auto& task) {
        auto row = ConfTask::Get(task.taskid());
        return row && condition(*row);
    });
}

template <class Visit>
void ForEachTaskInProgress(Player& player, Visit visit) {
    for (auto& task : *player.state.mutable_tasks())
        if (task.status() == Progressing)
            if (auto row = ConfTask::Get(task.taskid())) visit(task, *row);
}

}  // namespace

void OnSceneFinished(Player& player, int64_t scene) {
    ForEachTaskInProgress(player, [&](TaskInfo& task, const ConfTask& row) {
        if (RequiresScene(row, scene)) task.set_sceneprogress(1);
    });
}

void OnDialogueFinished(Player& player, int64_t dialogue) {
    ForEachTaskInProgress(player, [&](TaskInfo& task, const ConfTask& row) {
        if (dialogue == row.conditionDialogueId) task.set_dialogueprogress(1);
    });
}

void OnIncidentWon(Player& player, int64_t incident) {
    ForEachTaskInProgress(player, [&](TaskInfo& task, const ConfTask& row) {
        if (incident == row.conditionEventId) task.set_eventprogress(1);
    });
}

void OnExhibitsFound(Player& player, const google::protobuf::RepeatedField<int64_t>& exhibits) {
    ForEachTaskInProgress(player, [&](TaskInfo& task, const ConfTask& row) {
        for (auto [exhibit, count] : row.WantedExhibits()) {
            auto found = static_cast<int32_t>(std::count(exhibits.begin(), exhibits.end(), exhibit));
            if (!found) continue;
            auto& entries = *task.mutable_exhibitprogress();
            auto progress = std::find_if(entries.begin(), entries.end(),
                                         [&](auto& entry) { return entry.exhibitid() == exhibit; });
            if (progress == entries.end()) {
                entries.Add()->set_exhibitid(exhibit);
                progress = entries.end() - 1;
            }
            progress->set_count(progress->count() + found);
        }
    });
}

bool EverHadTaskForScene(Player& player, int64_t scene) {
    return EverHadTask(player, [&](const ConfTask& row) { return RequiresScene(row, scene); });
}
bool EverHadTaskForIncident(Player& player, int64_t incident) {
    return EverHadTask(player, [&](const ConfTask& row) { return row.conditionEventId == incident; });
}

bool HasOpenTaskForScene(Player& player, int64_t scene) {
    bool isRequired = false;
    ForEachTaskInProgress(player, [&](TaskInfo& task, const ConfTask& row) {
        isRequired |= RequiresScene(row, scene) && !task.sceneprogress();
    });
    return isRequired;
}

std::set<int64_t> ExhibitsWantedByTasks(Player& player, int64_t scene) {
    std::set<int64_t> wanted;
    ForEachTaskInProgress(player, [&](TaskInfo&, const ConfTask& row) {
        if (!RequiresScene(row, scene)) return;
        for (auto [exhibit, count] : row.WantedExhibits()) wanted.insert(exhibit);
    });
    return wanted;
}

// For a debug command: completes the task even if its conditions aren't met.
void Complete(Player& player, int64_t taskId) {
    if (auto* task = Find(player, taskId); task && task->status() == Progressing)
        SetStatus(player, *task, Completed);
}

// In the tables, 0 means that no task is required. So these two functions return true for it.
bool IsTaskBegun(Player& player, int64_t taskId) { return taskId <= 0 || Find(player, taskId); }
bool IsTaskRewardClaimed(Player& player, int64_t taskId) {
    auto* task = Find(player, taskId);
    return taskId <= 0 || (task && task->status() == Rewarded);
}

bool IsTaskCompleted(Player& player, int64_t taskId) {  // false for 0
    auto* task = Find(player, taskId);
    return task && task->status() >= Completed;
}

void UpdateProgress(Player& player) {
    // The conditions of a new task may already be met.
    do CompleteTasks(player);
    while (GiveNewTasks(player));
    UnlockBuildingsWithoutPrice(player);
    UpdateChapters(player);
    AnnounceActivities(player);
    UpdateAchievements(player);
}

}  // namespace Server
