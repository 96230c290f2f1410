#pragma once
#include "config/db/Record.h"

namespace QuarinGame {

// Buildings of the city map. The player can unlock a building for coin and cash after reaching unlockLevel
// and getting the reward of unlockTask. Free buildings are then unlocked at once. accessibles is 0 if the
// building has no content yet and stays locked.
//
// lockResource is the node that receives taps, and stateName a picture of the building. Once it is unlocked,
// its models unlockResource get the materials unlockMaterial. Not used: anchors, propId, propNum.
struct ConfBuilding : Record<ConfBuilding> {
    int64_t id, propId, unlockTask;
    int32_t accessibles, propNum, coin, cash, unlockLevel;
    std::string anchors, descs, lockResource, stateName, name;
    std::vector<std::string> unlockMaterial, unlockResource;

    enum Status : int32_t { locked, unlocked, canUnlock };  // the state of the building for a player

    TABLE(conf_Building, id, anchors, descs, accessibles, propNum, propId, coin, cash, unlockTask,
          unlockLevel, unlockMaterial, unlockResource, lockResource, stateName, name)
};

// Incidents in the city. The player pays vitConsume energy ("vit") and sends an officer to each phase, which
// gives a score. From passMark on the incident is won, and from perfectMark on it gives the better drops.
struct ConfEvent : Record<ConfEvent> {
    int64_t id, perfectDropId, normalDropId;
    int32_t cashGain, coinGain, expGain, vitGain, perfectMark, passMark, vitConsume, type;
    std::string conclusionFail, conclusion, sceneInfo, descInfo, descs, name;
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

// Types of incidents. ConfEvent::type is the id. Only the name and the icon are used.
struct ConfEventAttribute : Record<ConfEventAttribute> {
    int64_t id, type;
    int32_t memoryPower, attentionPower, willPower, outsightPower;
    std::string name, icon;
    TABLE(conf_EventAttribute, id, name, icon, memoryPower, attentionPower, willPower, outsightPower, type)
};

}  // namespace QuarinGame
