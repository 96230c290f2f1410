#include "game/guide/GuidNewBase.h"

#include <algorithm>

#include "client/player/GuidNewManager.h"
#include "client/services/Analytics.h"
#include "config/tables/GuidTables.h"
#include "events/UIEvent.h"
#include "events/game/GuidEvents.h"
#include "game/city/BigWorldManager.h"
#include "game/guide/GuidNewFunctionFactory.h"
#include "game/guide/GuidNewGroups.h"
#include "game/guide/GuidNewModule.h"
#include "game/guide/GuidTools.h"
#include "platform/Clock.h"
#include "platform/Log.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using namespace GameEvents;

// A guide ("guid" in names) is a part of the tutorial. Its states:
//   idle      until all its preconditions ("preFunc") hold
//   running   Its steps ("func") show the player what to do. Each completed step starts its child steps.
//   complete  The player has done all this, but other guides of the same group aren't complete yet.
//   ended     All guides of the group are complete. The group is saved as done, and never starts again.
// If the player is lost, or a step of the group fails, the guide becomes idle again for a new attempt.

namespace {

// Hides the dark mask, which has a hole where the player should tap, and the hand that points there.
void HideMask() { UI_Guid_Event::OnClearMaskEffect(/*destroy=*/false); }

// A guide that consists of some pages of the newcomer comic. Opens the comic at the first of them if it is
// closed. An open comic continues with the pages of the next guide by itself.
class GuidNewStartCartoon final : public GuidNewBase {
    void AfterStart() override {
        if (GuidNewModule::Instance()->IsFrameOpen(UIDefine::UI_COMICS_GUID)) return;
        LogEvent(UBSEventKeyName::Login_carton, {}, UBSParams{{UBSParamKeyName::ContentID, Id()}});
        UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_COMICS_GUID, .Param = Id()});
    }
    void BeforeEnd() override {
        constexpr int64_t lastComicGuide = 10002;
        if (Id() != lastComicGuide) return;
        LogEvent(UBSEventKeyName::carton_finish, /*value=*/1);  // always 1 for this event
        UIEvent::HideUIWithParamEvent(
            {.UIName = UIDefine::UI_COMICS_GUID, .DestroyFrame = true, .DestoryFrameDelayTime = 2});
        // Loads the city map with the camera at the police station, and then opens the main screen.
        BigWorldManager::Instance().LoadBigWorld(/*openUIName=*/"", /*needShowMainUI=*/true, PoliceBuildID);
        UIEvent::HideUIEvent(UIDefine::UI_GUEST_LOGIN);
    }
};

}  // namespace

Ref<GuidNewBase> GuidNewFunctionFactory::CreateGuidById(int64_t id) {
    auto* row = ConfGuidNew::Get(id);
    if (!row) return {};
    Ref<GuidNewBase> guide;
    if (row->type == Guid_Click) guide = Make<GuidNewBase>();  // any guide without comic pages
    if (row->type == Guid_Cartoon) guide = Make<GuidNewStartCartoon>();
    if (!guide) DebugUtil::LogError("guid ", id, " has the unknown type ", row->type);
    return guide && guide->SetGuidID(id) ? guide : nullptr;
}

bool GuidNewBase::SetGuidID(int64_t guidID) {
    using namespace GuidNewFunctionFactory;
    m_currentConf = ConfGuidNew::Get(guidID);
    for (int64_t id : m_currentConf->preFuncId) m_preFunc.push_back(CreatePreFunctionById(id));
    if (std::any_of(m_preFunc.begin(), m_preFunc.end(), [](auto& condition) { return !condition; })) {
        DebugUtil::LogError("guid ", m_currentConf->id, " is left out: a precondition is invalid");
        return false;
    }
    // Each of these steps also creates its child steps.
    auto createSteps = [this](const std::vector<int64_t>& ids) {
        std::vector<Ref<GuidNewFunctionBase>> steps;
        for (int64_t id : ids)
            if (auto step = CreateFunctionById(id, *this)) steps.push_back(step);
        return steps;
    };
    m_initFunc = createSteps(m_currentConf->initFuncIds);
    m_func = createSteps(m_currentConf->funcIds);
    // These steps run even while the guide is idle. No guide in the tables has any so far.
    for (auto& step : m_initFunc) step->OnRun(m_attempt);
    return true;
}

int64_t GuidNewBase::Id() const { return m_currentConf->id; }
int32_t GuidNewBase::GroupID() const { return m_currentConf->groupId; }

void GuidNewBase::OnTryStart() {
    if (m_isRunning || m_isComplete) return;
    if (m_preFunc.empty()) return OnStart();
    // Preconditions may call back later, when the next try has begun. So each try has a counter of its own.
    auto pendingPreconditions = std::make_shared<size_t>(m_preFunc.size());
    // Each precondition needs a callback of its own: some start a timer with it, and TimeModule refuses a
    // second timer with the same callback.
    for (auto& condition : m_preFunc)
        condition->OnCheck(Bind(this, [this, pendingPreconditions] {
            if (--*pendingPreconditions == 0) OnStart();
        }));
}

void GuidNewBase::OnStart() {
    if (m_isRunning || m_isComplete) return;
    DebugUtil::Log("start guid :", m_currentConf->id);
    m_isRunning = true;
    // A step runs only once in each attempt. If one of these steps fails, m_attempt increases during the
    // loop. With the new number, the remaining steps would be skipped when the guide starts again.
    const int attempt = m_attempt;
    for (auto& step : m_func) step->OnRun(attempt);
    AfterStart();
}

// Called when a step has completed. If funcFinsh is false, one of the steps completes the guide instead.
void GuidNewBase::CheckOnFinish() {
    if (!m_isRunning || !m_currentConf->funcFinsh) return;
    bool areAllStepsComplete =
        std::all_of(m_func.begin(), m_func.end(), [](auto& step) { return step->CheckNodeFuncFinish(); });
    if (areAllStepsComplete) CheckGroupComplete();
}

// Completes this guide. If it was the last one of its group, all guides of the group end.
void GuidNewBase::CheckGroupComplete() {
    m_isComplete = true;
    auto& groups = GuidNewGroups::Instance();
    if (groups.OnCheckGroupComplete(GroupID()))
        groups.OnGroupComplete(GroupID());  // calls OnEnd() of each guide
    else
        OnComplete();
}

// The guide is complete, but others of its group aren't. Lets guides start that have waited for this one.
void GuidNewBase::OnComplete() {
    m_isRunning = false;
    HideMask();
    UI_Guid_Event::OnGuidNewComplete(m_currentConf->id);
    GuidNewGroups::Instance().OnTryStart();
    DebugUtil::Log("end guid :", m_currentConf->id);  // Despite this text, it only ends in OnEnd().
}

// Called when a step has failed, for example because the player has lost a search.
void GuidNewBase::OnNotComplete() { GuidNewGroups::Instance().OnResetGuidByGroupID(GroupID()); }

void GuidNewBase::OnReset() {
    AllowBlockedTaps();
    HideMask();
    DebugUtil::Log("reset group :", GroupID());  // Despite this text, it resets only this guide.
    ++m_attempt;
    m_lastHint.reset();
    m_isRunning = m_isComplete = false;
}

void GuidNewBase::EnableTaps(const SafeAction<bool>& event, bool enable) {
    event(enable);
    if (enable)
        m_tapBlockers.erase(&event);
    else
        m_tapBlockers.insert(&event);
}
void GuidNewBase::AllowBlockedTaps() {
    for (auto* event : std::exchange(m_tapBlockers, {})) (*event)(true);
}

// Steps call this while the player sees a hint on what to do: a hole in the mask, or a talk bubble. If the
// last hint was some seconds ago, the player is lost, for example after closing a window.
void GuidNewBase::PostponeRestart() { m_lastHint = Clock::UnscaledTime(); }
// Steps call this in each frame while the player only has to wait. It changes nothing before the first hint.
void GuidNewBase::PostponeRestartAfterHint() {
    if (m_lastHint) PostponeRestart();
}

// Called in each frame.
void GuidNewBase::RestartIfHintIsMissing() {
    if (!m_isRunning || !m_lastHint) return;
    if (!GuidTools::IsMainScreenShown()) return PostponeRestart();  // Other screens need no hints.
    // This overlay blocks taps while the player waits for the server, so steps can't show their hints yet.
    if (FrameMgr::Instance().IsOpenOrLoading(UIDefine::UI_SYNC_LOADING)) return PostponeRestart();
    bool isCoveredByWindow = !GuidTools::IsGuidedScreenUncovered();
    double maxSecondsWithoutHint = isCoveredByWindow ? 10 : 5;  // The player may be reading that window.
    if (Clock::UnscaledTime() - *m_lastHint < maxSecondsWithoutHint) return;
    StopAndReset();
    OnTryStart();
}

void GuidNewBase::StopAndReset() {
    if (!m_isRunning) return;
    for (auto& first : m_func) first->ForEach([](GuidNewFunctionBase& step) { step.StopWaiting(); });
    UI_Guid_Event::OnMaskTalkVisible(/*visible=*/false);  // hides the talk bubble
    OnReset();
}

// Called when the whole group is complete, or when the player has read the comic pages of this guide.
void GuidNewBase::OnEnd() {
    if (std::exchange(m_isEnded, true)) return;
    m_isComplete = true;
    BeforeEnd();
    GuidNewManager::Instance().CompleteGroup(GroupID());
    UI_Guid_Event::OnGuidNewNext(m_currentConf->nextId);  // tells the comic which pages follow
    m_isRunning = false;
    OnDestoryFunc();  // first, as AllowBlockedTaps() would complete a talk that waits for a tap
    AllowBlockedTaps();
    HideMask();
    DebugUtil::Log("remove guid :", m_currentConf->id);
    UI_Guid_Event::OnGuidNewComplete(m_currentConf->id);
    GuidNewGroups::Instance().OnTryStart();
}

// Tells the steps that the guide has ended. Only those that override ForceFuncDestory() stop. Others go on,
// for example to show the rewards of a search after the search has ended the guide.
void GuidNewBase::OnDestoryFunc() {
    for (auto& first : m_func) first->ForEach([](GuidNewFunctionBase& step) { step.ForceFuncDestory(); });
}

// Called when the player's session ends. Saves nothing. Retired objects get no more callbacks.
void GuidNewBase::Abandon() {
    Retire();
    for (auto& condition : m_preFunc) condition->Retire();
    for (auto* steps : {&m_initFunc, &m_func})
        for (auto& first : *steps) first->ForEach([](GuidNewFunctionBase& step) { step.Retire(); });
}

}  // namespace QuarinGame
