#pragma once
#include "config/db/Record.h"

namespace QuarinGame {

// The buildings of the city map. lockResource: the node that a tap reports; accessibles: 0 for the future's.
struct ConfBuilding : Record<ConfBuilding> {
    int64_t id, propId, unlockTask;
    int32_t accessibles, propNum, coin, cash, unlockLevel;
    std::string anchors, descs, lockResource, stateName, name;
    std::vector<std::string> unlockMaterial, unlockResource;

    enum Status : int32_t { locked, unlocked, canUnlock };  // how it stands with a player

    TABLE(conf_Building, id, anchors, descs, accessibles, propNum, propId, coin, cash, unlockTask,
          unlockLevel, unlockMaterial, unlockResource, lockResource, stateName, name)
};

// Incidents, to whose phases the player sends officers.
struct ConfEvent : Record<ConfEvent> {
    int64_t id, perfectDropId, normalDropId;
    int32_t cashGain, coinGain, expGain, vitGain, perfectMark, passMark, vitConsume, type;
    std::string conclusionFail, conclusion, sceneInfo, descInfo, descs, name;
    std::vector<int64_t> phases;
    TABLE(conf_Event, id, conclusionFail, conclusion, perfectDropId, normalDropId, cashGain, coinGain,
          expGain, vitGain, phases, perfectMark, passMark, vitConsume, type, sceneInfo, descInfo, descs, name)
};

// One officer each. Whose features match the keyWords does well.
struct ConfEventPhase : Record<ConfEventPhase> {
    int64_t id;
    int32_t normalBuff, perfectBuff;
    std::string normalDialogue, successDialogue, normaFeedback, successFeedback, descs, name;
    std::vector<int32_t> keyWords;
    TABLE(conf_EventPhase, id, normalDialogue, successDialogue, normaFeedback, successFeedback, descs,
          normalBuff, perfectBuff, keyWords, name)
};

// The kinds of incidents.
struct ConfEventAttribute : Record<ConfEventAttribute> {
    int64_t id, type;
    int32_t memoryPower, attentionPower, willPower, outsightPower;
    std::string name, icon;
    TABLE(conf_EventAttribute, id, name, icon, memoryPower, attentionPower, willPower, outsightPower, type)
};

}  // namespace QuarinGame
