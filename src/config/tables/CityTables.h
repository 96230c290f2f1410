#pragma once
#include "config/db/Record.h"

namespace QuarinGame {

// Buildings of the city map. The player can unlock a building for coin and cash once they have reached
// unlockLevel and claimed the reward of the task unlockTask. A building without a price is then unlocked
// automatically. Not used: anchors, propId, propNum.
struct ConfBuilding : Record<ConfBuilding> {
    int64_t id, propId, unlockTask;
    int32_t accessibles;  // 0: always locked, because the building has no content yet; else 1
    int32_t propNum, coin, cash, unlockLevel;
    std::string anchors;
    std::string descs;         // the description that the player reads before unlocking the building
    std::string lockResource;  // the building's node in the scene, which receives taps
    std::string stateName;     // a picture of the building
    std::string name;
    // When the building is unlocked, its model unlockResource[i] gets the material unlockMaterial[i].
    std::vector<std::string> unlockMaterial, unlockResource;

    enum Status : int32_t { locked, unlocked, canUnlock };  // the state of the building for a player

    TABLE(conf_Building, id, anchors, descs, accessibles, propNum, propId, coin, cash, unlockTask,
          unlockLevel, unlockMaterial, unlockResource, lockResource, stateName, name)
};

// Incidents in the city. An incident costs vitConsume energy ("vit"). The player sends an officer to each
// phase, and gets a score for it. If the total score reaches passMark, the incident is won: the player gets
// the gains, and random props from the drop table normalDropId, or perfectDropId if the score reaches
// perfectMark.
struct ConfEvent : Record<ConfEvent> {
    int64_t id, perfectDropId, normalDropId;
    int32_t cashGain, coinGain, expGain, vitGain, perfectMark, passMark, vitConsume;
    int32_t type;                            // a row of conf_EventAttribute
    std::string conclusionFail, conclusion;  // texts at the end, for a lost and a won incident
    std::string sceneInfo;                   // a picture of the incident
    std::string descInfo;                    // not used
    std::string descs;                       // the description that the player reads before the start
    std::string name;
    std::vector<int64_t> phases;
    TABLE(conf_Event, id, conclusionFail, conclusion, perfectDropId, normalDropId, cashGain, coinGain,
          expGain, vitGain, phases, perfectMark, passMark, vitConsume, type, sceneInfo, descInfo, descs, name)
};

// A phase of an incident. Officers whose features match the keyWords (ids of conf_KeyWords) score more. The
// success texts are for the full score, the "normal" and "norma" ones for a lower score. Not used:
// normalBuff, perfectBuff.
struct ConfEventPhase : Record<ConfEventPhase> {
    int64_t id;
    int32_t normalBuff, perfectBuff;
    std::string normalDialogue, successDialogue, normaFeedback, successFeedback, descs, name;
    std::vector<int32_t> keyWords;
    TABLE(conf_EventPhase, id, normalDialogue, successDialogue, normaFeedback, successFeedback, descs,
          normalBuff, perfectBuff, keyWords, name)
};

// Types of incidents. ConfEvent::type refers to the id, not to the column `type` of this table. Only the name
// and the icon are used.
struct ConfEventAttribute : Record<ConfEventAttribute> {
    int64_t id, type;
    int32_t memoryPower, attentionPower, willPower, outsightPower;
    std::string name, icon;
    TABLE(conf_EventAttribute, id, name, icon, memoryPower, attentionPower, willPower, outsightPower, type)
};

}  // namespace QuarinGame
