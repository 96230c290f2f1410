#pragma once
#include "config/db/Record.h"

namespace QuarinGame {

// The tutorial consists of guides, which are spelled "Guid" in the names.

// Values of ConfGuidNew::type. Only two are used: Guid_Cartoon for the comic that new players see, and
// Guid_Click for all other guides.
enum GuidEnum : int32_t { Guid_Talk = 1, Guid_Click, Guid_Drag, Guid_DragScene, Guid_Cartoon };

// The guides. A guide starts when all its preconditions hold. When all guides of a group are complete, the
// group ends: its guides never run again. Each part of the comic is a guide, too. Not used: isSkip.
struct ConfGuidNew : Record<ConfGuidNew> {
    int64_t id;
    int64_t nextId;   // for a part of the comic: the next part
    int32_t groupId;  // 0 to 16. The end of any other group finishes the whole tutorial.
    int32_t type;
    std::string typeValue;  // for a part of the comic: its first page
    // True: the guide is complete when all its steps have ended. False: one of the steps completes it.
    bool funcFinsh;
    bool isSkip;
    std::vector<int64_t> initFuncIds;  // steps that run as soon as the guide is created
    std::vector<int64_t> preFuncId;    // the preconditions
    std::vector<int64_t> funcIds;      // the first steps, which all begin when the guide starts
    TABLE(conf_GuidNew, id, groupId, type, typeValue, nextId, funcFinsh, isSkip, initFuncIds, preFuncId,
          funcIds)
};

// The steps and preconditions of the guides. funcName selects the code, and funcParams are its parameters.
// When a step ends, all steps in its nextFuncID begin.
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
