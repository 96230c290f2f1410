#include "Chapters.h"

#include <algorithm>

#include "Activities.h"
#include "Handlers.h"
#include "Tasks.h"
#include "config/tables/ServiceTables.h"
#include "config/tables/StoryTables.h"

namespace Server {

namespace {

// Chapters are the cases of the story. In the messages, chapterid is the row in the tables, and
// playerchapterid is InstanceId(chapterid), which is the same for all players.

// The status of a chapter or a task in messages, which contain it as an integer. The status of a person, clue
// or scene is 1 if it is unlocked, else 0.
enum Status {
    Locked = static_cast<int>(ChapterStatus::LOCK),
    Open = static_cast<int>(ChapterStatus::UNLOCK),
    Done = static_cast<int>(ChapterStatus::DONE)
};

bool IsPublished(const ConfChapter& chapter) { return chapter.id <= ValueOf(ServiceSetting::OPEN_CHAPTERS); }

Status StatusOf(Player& player, int64_t chapter) {
    auto found = player.state.chapters().find(chapter);
    return found == player.state.chapters().end() ? Locked : static_cast<Status>(found->second);
}

void SetStatus(Player& player, int64_t chapter, Status status) {
    (*player.state.mutable_chapters())[chapter] = status;
    SCChapterStatusChangeNotice notice;
    notice.set_playerchapterid(InstanceId(chapter));
    notice.set_chapterid(chapter);
    notice.set_newstatus(status);
    player.Push(notice);
}

// Leaves out locked chapters, which the client adds itself. If they were in the list, the client would take
// the story as finished whenever no chapter is open.
void List(Player& player, const CSChapterListRequest&, SCChapterListResponse& reply) {
    for (auto& row : ConfChapter::Array()) {
        auto status = StatusOf(player, row->id);
        if (!IsPublished(*row) || status == Locked) continue;
        auto* chapter = reply.add_chapters();
        chapter->set_chapterid(row->id);
        chapter->set_playerchapterid(InstanceId(row->id));
        chapter->set_status(status);
    }
}

// The task that unlocks the person, scene or clue at this index of a chapter's list. 0 if none is needed:
// IsTaskBegun(0) and IsTaskRewardClaimed(0) are true. Persons and scenes are unlocked when the task begins,
// clues when its reward is claimed.
int64_t UnlockingTask(const std::vector<int64_t>& tasks, size_t index) {
    return index < tasks.size() ? tasks[index] : 0;
}

// The last dialogue that the player has unlocked. Each comes with a new part of the person's description.
int64_t DialogueOf(Player& player, const ConfNpc& npc) {
    if (npc.dialogueId4 > 0 && IsTaskRewardClaimed(player, npc.branchDescsUnlockTaskId))
        return npc.dialogueId4;
    if (npc.dialogueId3 > 0 && IsTaskRewardClaimed(player, npc.caseDescsUnlockTaskId)) return npc.dialogueId3;
    if (npc.dialogueId2 > 0 && IsTaskRewardClaimed(player, npc.backgroundUnlockTaskId))
        return npc.dialogueId2;
    return npc.dialogueId;
}

void WriteDetails(Player& player, const ConfChapter* row, SCChapterDetailResponse& reply) {
    reply.set_playerchapterid(InstanceId(row->id));
    reply.set_chapterid(row->id);
    reply.set_status(StatusOf(player, row->id));
    for (size_t i = 0; i < row->actorIds.size(); ++i) {
        auto npc = ConfNpc::Get(row->actorIds[i]);
        if (!npc) continue;
        auto* person = reply.add_npcs();
        person->set_npcid(npc->id);
        person->set_status(IsTaskBegun(player, UnlockingTask(row->actorUnlockTaskIds, i)));
        person->set_dialogueid(DialogueOf(player, *npc));
    }
    for (size_t i = 0; i < row->clueIds.size(); ++i) {
        auto* clue = reply.add_clues();
        clue->set_clueid(row->clueIds[i]);
        clue->set_status(IsTaskRewardClaimed(player, UnlockingTask(row->clueUnlockTaskIds, i)));
    }
    for (size_t i = 0; i < row->scenceIds.size(); ++i) {
        auto* scene = reply.add_scenes();
        scene->set_sceneid(row->scenceIds[i]);
        scene->set_status(IsTaskBegun(player, UnlockingTask(row->sceneUnlockTaskIds, i)));
    }
    for (int64_t id : row->taskIds)
        if (IsTaskBegun(player, id)) {
            auto* task = reply.add_tasks();
            task->set_taskid(id);
            task->set_status(IsTaskCompleted(player, id) ? Done : Open);
        }
}

void GetDetails(Player& player, const CSChapterDetailRequest& request, SCChapterDetailResponse& reply) {
    auto& rows = ConfChapter::Array();
    auto found = std::find_if(rows.begin(), rows.end(),
                              [&](auto* row) { return InstanceId(row->id) == request.playerchapterid(); });
    Demand(found != rows.end() && StatusOf(player, (*found)->id) != Locked, SCENE_LOCKED);
    WriteDetails(player, *found, reply);
}

const Handlers registration{List, GetDetails};

bool GivesAccess(Player& player, const ConfChapter& chapter, int64_t scene) {
    if (StatusOf(player, chapter.id) == Locked) return false;
    if (scene == chapter.startSceneId) return true;
    for (size_t i = 0; i < chapter.scenceIds.size(); ++i)
        if (scene == chapter.scenceIds[i] &&
            IsTaskBegun(player, UnlockingTask(chapter.sceneUnlockTaskIds, i)))
            return true;
    // The last scene opens when all clues are unlocked.
    return scene == chapter.endSceneId &&
           std::all_of(chapter.clueUnlockTaskIds.begin(), chapter.clueUnlockTaskIds.end(),
                       [&](int64_t task) { return IsTaskRewardClaimed(player, task); });
}

}  // namespace

bool CanEnter(Player& player, int64_t scene) {
    auto& chapters = ConfChapter::Array();
    // Debug commands give a master key, which opens all scenes.
    return player.state.hasmasterkey() || EverHadTaskForScene(player, scene) ||
           HasActivityIn(player, scene) ||
           std::ranges::any_of(chapters, [&](auto* row) { return GivesAccess(player, *row, scene); });
}

bool IsInUnpublishedChapter(int64_t task) {
    auto& chapters = ConfChapter::Array();
    return std::any_of(chapters.begin(), chapters.end(), [&](auto* row) {
        return !IsPublished(*row) &&
               std::find(row->taskIds.begin(), row->taskIds.end(), task) != row->taskIds.end();
    });
}

void PushChaptersWithTask(Player& player, int64_t task) {
    auto contains = [task](auto& tasks) {
        return std::find(tasks.begin(), tasks.end(), task) != tasks.end();
    };
    for (auto* row : ConfChapter::Array()) {
        // Scenes can also be unlocked by side tasks, which aren't in taskIds.
        if (!contains(row->taskIds) && !contains(row->sceneUnlockTaskIds)) continue;
        SCChapterDetailResponse notice;
        WriteDetails(player, row, notice);
        player.Push(notice);
    }
}

void UpdateChapters(Player& player) {
    bool isFirst = true;
    for (auto& row : ConfChapter::Array()) {
        if (!IsPublished(*row)) continue;
        if (isFirst && StatusOf(player, row->id) == Locked) SetStatus(player, row->id, Open);
        isFirst = false;
        bool isSolved = !row->taskIds.empty() &&
                        std::all_of(row->taskIds.begin(), row->taskIds.end(),
                                    [&](int64_t task) { return IsTaskRewardClaimed(player, task); });
        if (StatusOf(player, row->id) == Open && isSolved) SetStatus(player, row->id, Done);
        // The next chapter may have been published after the player finished this one.
        if (StatusOf(player, row->id) != Done) continue;
        auto next = ConfChapter::Get(row->nextChapterId);
        if (next && IsPublished(*next) && StatusOf(player, next->id) == Locked)
            SetStatus(player, next->id, Open);
    }
}

}  // namespace Server
