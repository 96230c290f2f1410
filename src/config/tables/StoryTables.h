#pragma once
#include "config/db/Record.h"

namespace QuarinGame {

// The cases.
struct ConfChapter : Record<ConfChapter> {
    int64_t id, building, endSceneId, startSceneId, nextChapterId;
    std::string document, cover, remarks, descs, name;
    std::vector<int64_t> taskIds, clueUnlockTaskIds, actorUnlockTaskIds, actorIds, sceneUnlockTaskIds,
        scenceIds;
    std::vector<std::string> clueIds;
    TABLE("Chapter", id, building, taskIds, document, clueUnlockTaskIds, clueIds, actorUnlockTaskIds,
          actorIds, endSceneId, startSceneId, sceneUnlockTaskIds, scenceIds, cover, nextChapterId, remarks,
          descs, name)
};

// The steps that lead through a case. Ids and counts in texts are separated by commas.
struct ConfTask : Record<ConfTask> {
    int64_t id, nextTaskId, rewardTitleId, conditionCartoon, conditionJigsaw, conditionSceneId,
        conditionEventId, conditionDialogueId;
    int32_t rewardVit, rewardExp, rewardCash, rewardCoin, rewardType, conditionLevel, triggerKey, type;
    std::string breviary, backgroundIcon, keyClueIcon, rewardPropNums, rewardPropIds, conditionExhibitsNum,
        conditionExhibits, conditionPropNums, conditionPropIds, triggerValue, levelLimit, remarks, descs,
        name;
    std::vector<int64_t> building;
    TABLE("Task", id, breviary, backgroundIcon, building, keyClueIcon, nextTaskId, rewardTitleId,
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
    TABLE("Chat", id, rewards, sceanid, description)
};

// The lines of the dialogues, in the order in which they are spoken.
struct ConfChatItem : Record<ConfChatItem> {
    int64_t id, chatId;
    int32_t jumptype, iconPosition;
    std::string content, name, icon, description;
    std::vector<int64_t> jumpids, propids;
    std::vector<std::string> jumpcontens;
    TABLE("ChatItem", id, jumpcontens, jumpids, jumptype, propids, content, name, iconPosition, icon,
          description, chatId)
};

// The people of the cases.
struct ConfNpc : Record<ConfNpc> {
    int64_t id, dialogueId4, branchDescsUnlockTaskId, dialogueId3, caseDescsUnlockTaskId, dialogueId2,
        backgroundUnlockTaskId, dialogueId, unlockTaskId;
    int32_t sex, age;
    std::string weight, horoscope, icon, branchDescs, caseDescs, background, otherFeatures, race, profession,
        eyeColor, shoeSize, shape, height, name, identity, remarks;
    TABLE("Npc", id, weight, horoscope, icon, dialogueId4, branchDescsUnlockTaskId, branchDescs, dialogueId3,
          caseDescsUnlockTaskId, caseDescs, dialogueId2, backgroundUnlockTaskId, background, dialogueId,
          otherFeatures, race, profession, eyeColor, shoeSize, shape, height, sex, age, name, unlockTaskId,
          identity, remarks)
};

}  // namespace QuarinGame
