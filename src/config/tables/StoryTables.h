#pragma once
#include "config/data/NumberTexts.h"
#include "config/db/Record.h"

namespace QuarinGame {

// How far the player is with a case.
enum class ChapterStatus { LOCK, UNLOCK, DONE };

// The cases. startSceneId is the intro, endSceneId the room that can be searched again once all clues are
// found; building isn't in use.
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

// A clue goes by its picture, and its text by the same name.
inline std::string ClueNameKey(const std::string& clueId) { return clueId.substr(0, clueId.find('.')); }

// triggerKey: what makes the server offer a task, once it has come to the triggerValue.
enum class TaskTriggerMode {
    TriggerByLevel = 1,
    TriggerByCompleteTask,  // the id of that task
    TriggerByAchieve,       // not in use
    TriggerByTitle,         // the id of a title that the player has
    TriggerByCoin,
    TriggerByCash,
    TriggerByPlayer,             // not in use
    TriggerByGotOfficer = 9,     // the id of an officer
    TriggerByOfficerReachLevel,  // a level that any officer has, or "id,level" of a certain one
};

// How far the player is with a task.
enum class TaskStatus { NONE, PROGRESSING, COMPLETED, REWARDED, TOTAL };

// The steps that lead through a case. Ids and counts in texts are separated by commas.
struct ConfTask : Record<ConfTask> {
    int64_t id, nextTaskId, rewardTitleId, conditionCartoon, conditionJigsaw, conditionSceneId,
        conditionEventId, conditionDialogueId;
    int32_t rewardVit, rewardExp, rewardCash, rewardCoin, rewardType, conditionLevel, triggerKey, type;
    std::string breviary, backgroundIcon, keyClueIcon, rewardPropNums, rewardPropIds, conditionExhibitsNum,
        conditionExhibits, conditionPropNums, conditionPropIds, triggerValue, levelLimit, remarks, descs,
        name;
    std::vector<int64_t> building;

    enum Kind : int32_t { mainTask = 1, branchTask, poolTask };  // type: its mark, and its place in the list

    std::vector<ItemCount> Rewards() const;  // the props; the other rewards are numbers of their own
    std::vector<ItemCount> WantedProps() const;
    std::vector<ItemCount> WantedExhibits() const;  // which count where no props are wanted

    TABLE(conf_Task, id, breviary, backgroundIcon, building, keyClueIcon, nextTaskId, rewardTitleId,
          rewardPropNums, rewardPropIds, rewardVit, rewardExp, rewardCash, rewardCoin, rewardType,
          conditionCartoon, conditionJigsaw, conditionExhibitsNum, conditionExhibits, conditionSceneId,
          conditionEventId, conditionDialogueId, conditionPropNums, conditionPropIds, conditionLevel,
          triggerValue, triggerKey, levelLimit, type, remarks, descs, name)
};

// Dialogues. rewards are exhibits, sceanid is the scene behind the talk.
struct ConfChat : Record<ConfChat> {
    int64_t id;
    std::string sceanid, description;
    std::vector<int64_t> rewards;
    TABLE(conf_Chat, id, rewards, sceanid, description)
};

// The lines of the dialogues, in the order in which they are spoken. Who speaks stands on the left, or with
// iconPosition 1 on the right. jumpids: the line to which each answer leads.
struct ConfChatItem : Record<ConfChatItem> {
    int64_t id, chatId;
    int32_t jumptype, iconPosition;
    std::string content, name, icon, description;
    std::vector<int64_t> jumpids, propids;
    std::vector<std::string> jumpcontens;

    enum JumpType : int32_t { Plain, AskWithPictures, AskWithTexts };  // jumptype: what the answers are

    TABLE(conf_ChatItem, id, jumpcontens, jumpids, jumptype, propids, content, name, iconPosition, icon,
          description, chatId)
};

// The people of the cases.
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
