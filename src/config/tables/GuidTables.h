#pragma once
#include "config/db/Record.h"

namespace QuarinGame {

// Values of ConfGuidNew::type. Only two are used: Guid_Cartoon for the comic that new players see, and
// Guid_Click for all other guides.
enum GuidEnum : int32_t { Guid_Talk = 1, Guid_Click, Guid_Drag, Guid_DragScene, Guid_Cartoon };

// Guides ("Guid") of the tutorial. A guide starts when its preconditions (preFuncId) hold, and then runs its
// steps (funcIds). initFuncIds are steps that run as soon as the guide is created. With funcFinsh, the guide
// is complete when all its steps have ended; otherwise one of the steps completes it. When all guides of a
// group are complete, the group ends: its guides never run again.
//
// Each part of the comic is a guide, too: typeValue is its first page, and nextId the guide of the next part.
// isSkip isn't used.
struct ConfGuidNew : Record<ConfGuidNew> {
    int64_t id, nextId;
    int32_t groupId, type;
    std::string typeValue;
    bool funcFinsh, isSkip;
    std::vector<int64_t> initFuncIds, preFuncId, funcIds;
    TABLE(conf_GuidNew, id, groupId, type, typeValue, nextId, funcFinsh, isSkip, initFuncIds, preFuncId,
          funcIds)
};

// The steps and preconditions of the guides. funcName selects the code, funcParams are its parameters, and
// nextFuncID has the steps that follow.
struct ConfGuidNewFunction : Record<ConfGuidNewFunction> {
    int64_t id;
    std::string funcName;
    std::vector<int64_t> nextFuncID;
    std::vector<std::string> funcParams;
    TABLE(conf_GuidNewFunction, id, funcName, funcParams, nextFuncID)
};

// These two tables aren't used: ConfGuidNew has the guides.
struct ConfGuid : Record<ConfGuid> {
    int64_t id, nextId;
    int32_t triggerMethod, eventPassType, type;
    std::string uiName, typeValue;
    bool isMain, canBreak, isSkip;
    std::vector<int64_t> artIDs;
    std::vector<int32_t> maskType;
    std::vector<std::string> maskName, btnName, hideUINode;
    TABLE(conf_Guid, id, isMain, triggerMethod, uiName, maskType, maskName, btnName, eventPassType, type,
          typeValue, nextId, artIDs, canBreak, isSkip, hideUINode)
};

struct ConfGuidArt : Record<ConfGuidArt> {
    int64_t id;
    std::string artAnchor, artPath;
    std::vector<float> artShift, artScale;
    TABLE(conf_GuidArt, id, artAnchor, artPath, artShift, artScale)
};

}  // namespace QuarinGame
