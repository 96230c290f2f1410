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

// A guide ("guid" in names) is a part of the tutorial. It consists of steps, called "functions" in names.

namespace {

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
    // Each of these first steps also creates the steps that follow it, and so is the root of a tree.
    auto createRoots = [this](const std::vector<int64_t>& ids) {
        std::vector<Ref<GuidNewFunctionBase>> roots;
        for (int64_t id : ids)
            if (auto root = CreateFunctionById(id, *this)) roots.push_back(root);
        return roots;
    };
    m_initFunc = createRoots(m_currentConf->initFuncIds);
    m_func = createRoots(m_currentConf->funcIds);
    for (auto& root : m_initFunc) root->OnRun(m_attempt);  // The others wait until the guide starts.
    return true;
}

int64_t GuidNewBase::Id() const { return m_currentConf->id; }
int32_t GuidNewBase::GroupID() const { return m_currentConf->groupId; }

void GuidNewBase::OnTryStart() {
    if (m_isRunning || m_isComplete) return;
    if (m_preFunc.empty()) return OnStart();
    // Number of preconditions that haven't called back yet. As they may do so later, each try has its own.
    auto missing = std::make_shared<size_t>(m_preFunc.size());
    // Each gets its own callback, since some pass it to a timer, and TimeModule refuses the same one twice.
    for (auto& condition : m_preFunc)
        condition->OnCheck(Bind(this, [this, missing] {
            if (--*missing == 0) OnStart();
        }));
}

void GuidNewBase::OnStart() {
    if (m_isRunning || m_isComplete) return;
    DebugUtil::Log("start guid :", m_currentConf->id);
    m_isRunning = true;
    // If a step resets the guide, m_attempt increases. The other steps still belong to the old attempt.
    int attempt = m_attempt;
    for (auto& root : m_func) root->OnRun(attempt);
    AfterStart();
}

// Called when a step has ended. If funcFinsh is set, the guide is complete once all its steps have ended.
void GuidNewBase::CheckOnFinish() {
    bool isDone =
        m_currentConf->funcFinsh && m_isRunning &&
        std::all_of(m_func.begin(), m_func.end(), [](auto& root) { return root->CheckNodeFuncFinish(); });
    if (isDone) CheckGroupComplete();
}

// Completes this guide. Steps can also call this themselves. The last guide of a group ends the whole group.
void GuidNewBase::CheckGroupComplete() {
    m_isComplete = true;
    auto& groups = GuidNewGroups::Instance();
    if (groups.OnCheckGroupComplete(GroupID()))
        groups.OnGroupComplete(GroupID());  // calls OnEnd() of all its guides
    else
        OnComplete();
}

// The guide is complete, but others of its group aren't. Lets guides start that have waited for this one.
void GuidNewBase::OnComplete() {
    m_isRunning = false;
    UI_Guid_Event::OnClearMaskEffect(/*destroy=*/false);  // removes the mask, which has holes where to tap
    UI_Guid_Event::OnGuidNewComplete(m_currentConf->id);
    GuidNewGroups::Instance().OnTryStart();
    DebugUtil::Log("end guid :", m_currentConf->id);  // In spite of this text, it only ends in OnEnd().
}

// Called when a step has failed.
void GuidNewBase::OnNotComplete() { GuidNewGroups::Instance().OnResetGuidByGroupID(GroupID()); }

void GuidNewBase::OnReset() {
    UI_Guid_Event::OnClearMaskEffect(/*destroy=*/false);
    DebugUtil::Log("reset group :", GroupID());
    ++m_attempt;
    m_lastHint.reset();
    m_isRunning = m_isComplete = false;
}

void GuidNewBase::MarkHintShown() { m_lastHint = Clock::UnscaledTime(); }

// Without a hint (a hole in the mask, or a talk), the player is lost, for example after closing a window.
void GuidNewBase::RestartIfHintIsMissing() {
    if (!m_isRunning || !m_lastHint) return;
    if (!GuidTools::IsMainScreenShown()) return MarkHintShown();  // only restarts the timer
    // Wait longer while a window is open, as the player may be reading it.
    double maxSecondsWithoutHint = GuidTools::IsGameUncovered() ? 5 : 10;
    if (Clock::UnscaledTime() - *m_lastHint < maxSecondsWithoutHint) return;
    StopAndReset();
    OnTryStart();
}

void GuidNewBase::StopAndReset() {
    if (!m_isRunning) return;
    for (auto& root : m_func) root->ForEach([](GuidNewFunctionBase& step) { step.StopWaiting(); });
    UI_Guid_Event::OnMaskTalkVisible(/*visible=*/false);  // hides the talk bubble
    OnReset();
}

// Removes the guide for good, and saves that its group is done.
void GuidNewBase::OnEnd() {
    if (std::exchange(m_isEnded, true)) return;
    m_isComplete = true;
    BeforeEnd();
    GuidNewManager::Instance().CompleteGroup(GroupID());
    UI_Guid_Event::OnGuidNewNext(m_currentConf->nextId);  // tells the comic which pages follow
    UI_Guid_Event::OnClearMaskEffect(/*destroy=*/false);
    m_isRunning = false;
    OnDestoryFunc();
    DebugUtil::Log("remove guid :", m_currentConf->id);
    UI_Guid_Event::OnGuidNewComplete(m_currentConf->id);
    GuidNewGroups::Instance().OnTryStart();
}

void GuidNewBase::OnDestoryFunc() {
    for (auto& root : m_func) root->ForEach([](GuidNewFunctionBase& step) { step.ForceFuncDestory(); });
}

// Called when the session ends. Unlike OnEnd(), saves nothing. Retired objects get no more callbacks.
void GuidNewBase::Abandon() {
    Retire();
    for (auto& condition : m_preFunc) condition->Retire();
    for (auto* steps : {&m_initFunc, &m_func})
        for (auto& root : *steps) root->ForEach([](GuidNewFunctionBase& step) { step.Retire(); });
}

}  // namespace QuarinGame
