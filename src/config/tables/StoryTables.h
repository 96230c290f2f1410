#pragma once
#include "config/data/NumberTexts.h"
#include "config/db/Record.h"

namespace QuarinGame {

// The story consists of cases, which most names call "chapters". The games in it are called scenes: searches
// for hidden items ("exhibits"), jigsaws, comics, and intros, which are comics that introduce a case.

// The player's progress in a case.
enum class ChapterStatus { LOCK, UNLOCK, DONE };

// The cases. startSceneId is the intro, and endSceneId the last search, which the player can start once all
// clues are found. `document` tells the story of a solved case. The task actorUnlockTaskIds[i] unlocks the
// person actorIds[i]; scenes and clues work in the same way. Not used: building, remarks, descs.
struct ConfChapter : Record<ConfChapter> {
    int64_t id, building, endSceneId, startSceneId, nextChapterId;
    std::string document, cover, remarks, descs, name;
    std::vector<int64_t> taskIds, clueUnlockTaskIds, actorUnlockTaskIds, actorIds, sceneUnlockTaskIds,
        scenceIds;
    std::vector<std::string> clueIds;
    TABLE(conf_Chapter, id, building, taskIds, document, clueUnlockTaskIds, clueIds, actorUnlockTaskIds,
          actorIds, endSceneId, startSceneId, sceneUnlockTaskIds, scenceIds, cover, nextChapterId, remarks,
          descs, name)
};

// The id of a clue is the file name of its picture. Without the extension it is the key of its text.
inline std::string ClueNameKey(const std::string& clueId) { return clueId.substr(0, clueId.find('.')); }

// Values of ConfTask::triggerKey: what the player needs before the server offers a task. triggerValue is the
// level or the amount that is needed, except where a comment says otherwise.
enum class TaskTriggerMode {
    TriggerByLevel = 1,
    TriggerByCompleteTask,  // the id of that task
    TriggerByAchieve,       // not in use
    TriggerByTitle,         // the id of a title that the player has
    TriggerByCoin,
    TriggerByCash,
    TriggerByPlayer,             // not in use
    TriggerByGotOfficer = 9,     // the id of an officer
    TriggerByOfficerReachLevel,  // the level of at least one officer, or "id,level" of a certain one
};

// The player's progress in a task. NONE: the server hasn't sent it yet. TOTAL: the number of values.
enum class TaskStatus { NONE, PROGRESSING, COMPLETED, REWARDED, TOTAL };

// Tasks, the steps of a case. The condition columns say what the player must do to complete a task. Texts
// with several ids or counts separate them by commas. rewardVit is energy. Not used: breviary, keyClueIcon,
// nextTaskId, rewardType, levelLimit, remarks.
struct ConfTask : Record<ConfTask> {
    int64_t id, nextTaskId, rewardTitleId;
    int64_t conditionCartoon, conditionJigsaw;      // must be 0: comics and jigsaws are in conditionSceneId
    int64_t conditionSceneId;                       // the search, comic or jigsaw to play
    int64_t conditionEventId, conditionDialogueId;  // incident (game with officers) to win, dialogue to have
    int32_t rewardVit, rewardExp, rewardCash, rewardCoin, rewardType, conditionLevel, triggerKey, type;
    std::string breviary, backgroundIcon, keyClueIcon, rewardPropNums, rewardPropIds, conditionExhibitsNum,
        conditionExhibits, conditionPropNums, conditionPropIds, triggerValue, levelLimit, remarks, descs,
        name;
    std::vector<int64_t> building;  // must be unlocked before the player can start the task

    // Values of type, which only decides the icon and the place in the list. Main tasks continue the story.
    // Branch and pool tasks are two groups of side tasks, which differ in nothing else.
    enum Kind : int32_t { mainTask = 1, branchTask, poolTask };

    std::vector<ItemCount> Rewards() const;         // only the props, which are items for the player's bag
    std::vector<ItemCount> WantedProps() const;     // what the player needs in the bag
    std::vector<ItemCount> WantedExhibits() const;  // to find in searches; only used if no props are wanted

    TABLE(conf_Task, id, breviary, backgroundIcon, building, keyClueIcon, nextTaskId, rewardTitleId,
          rewardPropNums, rewardPropIds, rewardVit, rewardExp, rewardCash, rewardCoin, rewardType,
          conditionCartoon, conditionJigsaw, conditionExhibitsNum, conditionExhibits, conditionSceneId,
          conditionEventId, conditionDialogueId, conditionPropNums, conditionPropIds, conditionLevel,
          triggerValue, triggerKey, levelLimit, type, remarks, descs, name)
};

// Dialogues. At the end of one, the exhibits in `rewards` count as found. sceanid: the background.
struct ConfChat : Record<ConfChat> {
    int64_t id;
    std::string sceanid, description;
    std::vector<int64_t> rewards;
    TABLE(conf_Chat, id, rewards, sceanid, description)
};

// The lines of the dialogues, in their order. iconPosition: the speaker is on the left (0) or right (1). If a
// line is a question, jumpcontens has the answers that the player can give, and jumpids the next line for
// each: 0 ends the dialogue, and -1 continues below the question, like a plain line. propids are props that
// are shown with the line.
struct ConfChatItem : Record<ConfChatItem> {
    int64_t id, chatId;
    int32_t jumptype, iconPosition;
    std::string content, name, icon, description;
    std::vector<int64_t> jumpids, propids;
    std::vector<std::string> jumpcontens;

    // Values of jumptype: a line without answers, or one whose answers are pictures or texts.
    enum JumpType : int32_t { Plain, AskWithPictures, AskWithTexts };

    TABLE(conf_ChatItem, id, jumpcontens, jumpids, jumptype, propids, content, name, iconPosition, icon,
          description, chatId)
};

// The people in the cases. The first dialogue with a person is dialogueId. Three tasks each unlock a
// paragraph about the person and the next dialogue: background and dialogueId2, caseDescs and dialogueId3,
// branchDescs and dialogueId4. Not used: unlockTaskId, sex, weight, eyeColor, shoeSize, shape, remarks.
struct ConfNpc : Record<ConfNpc> {
    int64_t id, dialogueId4, branchDescsUnlockTaskId, dialogueId3, caseDescsUnlockTaskId, dialogueId2,
        backgroundUnlockTaskId, dialogueId, unlockTaskId;
    int32_t sex, age;
    std::string weight, horoscope, icon, branchDescs, caseDescs, background, otherFeatures, race, profession,
        eyeColor, shoeSize, shape, height, name, identity, remarks;
    TABLE(conf_Npc, id, weight, horoscope, icon, dialogueId4, branchDescsUnlockTaskId, branchDescs,
          dialogueId3, caseDescsUnlockTaskId, caseDescs, dialogueId2, backgroundUnlockTaskId, background,
          dialogueId, otherFeatures, race, profession, eyeColor, shoeSize, shape, height, sex, age, name,
          unlockTaskId, identity, remarks)
};

}  // namespace QuarinGame
