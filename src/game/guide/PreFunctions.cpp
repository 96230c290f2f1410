// Preconditions ("PreFunc") of guides ("GuidNew"), the parts of the tutorial. A table lists the conditions of
// each guide, with parameters for OnInit(). OnCheck() runs each time the guide tries to start, and calls
// onHolds() if the condition holds, in some classes after a delay. "Frame" in names means a window.
#include <algorithm>

#include "client/player/GuidNewManager.h"
#include "config/tables/GuidTables.h"
#include "engine/kernel/TimeModule.h"
#include "events/game/LoadingEvents.h"
#include "game/common/GameEntryCommonManager.h"
#include "game/common/GuidNewNodeManager.h"
#include "game/guide/GuidNewFunctionFactory.h"
#include "game/guide/GuidNewGroups.h"
#include "game/guide/GuidNewModule.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using EngineCore::TimeModule;
using Platform::Bind;

namespace {

// Holds once the comic for new players can begin. GuidNewNodeManager has shared state of the tutorial.
class GuidNewPreFuncStartCartoon final : public GuidNewPreFunctionBase {
    void OnCheck(const SafeAction<>& onHolds) override {
        if (GuidNewNodeManager::Instance().getCanCartoon()) onHolds();
    }
};
REGISTER_GUID_CONDITION("StartCartoon", GuidNewPreFuncStartCartoon)

// Holds if another guide is complete, or if the table names no guide.
class GuidNewPreFuncId final : public GuidNewPreFunctionBase {
    void OnInit(const GuidParams& param) override {
        if (param.Count() != 1) return;
        m_guide = ConfGuidNew::Get(param.Integer(0));
        if (!m_guide) throw std::invalid_argument("there is no guide " + param.Text(0));
    }
    void OnCheck(const SafeAction<>& onHolds) override {
        // The saved progress only has whole groups of guides. GetGuidNewStatus() also knows single guides
        // that were completed in this session.
        if (!m_guide || GuidNewManager::Instance().GetProgressByIndex(m_guide->groupId) ||
            GuidNewGroups::Instance().GetGuidNewStatus(m_guide->id))
            onHolds();
    }
    const ConfGuidNew* m_guide = nullptr;
};
REGISTER_GUID_CONDITION("PreFuncId", GuidNewPreFuncId)

// Holds once the main screen has slid in.
class GuidNewPreFuncMainUIMoveOver final : public GuidNewPreFunctionBase {
    void OnInit(const GuidParams& param) override {
        if (param.Count() == 1) m_delayTime = param.Number(0);
    }
    void OnCheck(const SafeAction<>& onHolds) override {
        if (GameEntryCommonManager::Instance().TweenerOver())
            TimeModule::Instance().SetTimeout(onHolds, m_delayTime);
    }
    float m_delayTime = 0;  // seconds
};
REGISTER_GUID_CONDITION("MainUIMoveOver", GuidNewPreFuncMainUIMoveOver)

// Holds if all windows that the table names are open.
class GuidNewPreFuncFrameOpen final : public GuidNewPreFunctionBase {
    void OnInit(const GuidParams& param) override {
        m_delayTime = param.Number(0);
        for (size_t i = 1; i < param.Count(); ++i) m_windows.push_back(param.Text(i));
    }
    void OnCheck(const SafeAction<>& onHolds) override {
        bool areOpen = std::all_of(m_windows.begin(), m_windows.end(),
                                   [](auto& name) { return GuidNewModule::Instance()->IsFrameOpen(name); });
        if (areOpen) TimeModule::Instance().SetTimeout(onHolds, m_delayTime);
    }
    float m_delayTime = 0;  // seconds
    std::vector<std::string> m_windows;
};
REGISTER_GUID_CONDITION("FrameOpen", GuidNewPreFuncFrameOpen)

// Holds if a window is open, and then also makes it hide controls ("nodes") that the tutorial doesn't need.
class GuidNewPreFuncHideOpen final : public GuidNewPreFunctionBase {
    void OnInit(const GuidParams& param) override {
        resName = param.Text(0);
        if (param.Count() > 1) hideType = static_cast<int>(param.Integer(1));
    }
    void OnCheck(const SafeAction<>& onHolds) override {
        auto frame = GuidNewModule::Instance()->GetFrameByResName(resName);
        if (!frame) return;
        frame->LogicHandler()->OnGuidShow(hideType);
        onHolds();
    }
    std::string resName;
    int hideType = 0;  // tells the window what to hide; each window has its own values
};
REGISTER_GUID_CONDITION("PreHideNode", GuidNewPreFuncHideOpen)

// Holds at the first check after each loading screen. At login, that is before the main screen opens, so a
// guide that needs the main screen must wait for it with this delay or with a step.
class GuidNewPreFuncProgressComplete final : public GuidNewPreFunctionBase {
    void OnInit(const GuidParams& param) override {
        timeDelay = param.Number(0);
        GameEvents::UIEvents::UI_Loading_Event::OnLoadingOver +=
            Bind<&GuidNewPreFuncProgressComplete::OnLoadingOver>(this);
    }
    void OnLoadingOver() { loadCompltete = true; }
    void OnCheck(const SafeAction<>& onHolds) override {
        if (std::exchange(loadCompltete, false)) TimeModule::Instance().SetTimeout(onHolds, timeDelay);
    }
    bool loadCompltete = false;
    float timeDelay = 0;  // seconds
};
REGISTER_GUID_CONDITION("PreProgressComplete", GuidNewPreFuncProgressComplete)

}  // namespace
}  // namespace QuarinGame
