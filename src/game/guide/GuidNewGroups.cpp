#include "game/guide/GuidNewGroups.h"

#include <algorithm>

#include "client/GameHooks.h"
#include "client/player/GuidNewManager.h"
#include "config/tables/GuidTables.h"
#include "events/UIEvent.h"
#include "events/game/EnterEvents.h"
#include "events/game/GuidEvents.h"
#include "game/common/GuidNewNodeManager.h"
#include "game/guide/GuidNewBase.h"
#include "game/guide/GuidNewFunctionFactory.h"
#include "game/guide/GuidNewModule.h"
#include "platform/Log.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace Platform;
using namespace GameEvents;

// The tutorial consists of guides ("guid" in names), which belong to groups. The states of a guide:
//   running   Its preconditions hold. Its steps show the player what to do.
//   complete  It has done its work, but other guides of its group haven't.
//   ended     All guides of the group are complete. The group is saved as done, and never starts again.
// After a reset, a running or complete guide can start again.

GuidNewGroups& GuidNewGroups::Instance() {
    static GuidNewGroups groups;
    return groups;
}

void GuidNewGroups::OnLoad() {
    auto& progress = GuidNewManager::Instance();
    if (progress.IsFinish()) return DebugUtil::Log("Guid Complete ====");  // All groups are done.
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent(UIDefine::UI_GUID);
    for (auto* row : ConfGuidNew::Array()) {
        if (progress.GetProgressByIndex(row->groupId)) continue;  // The group is done.
        if (auto guide = GuidNewFunctionFactory::CreateGuidById(row->id)) {
            m_Guid.push_back(guide);
            guide->OnTryStart();
        }
    }
    // Groups can only end from now on. End those whose guides have all completed in the loop above.
    m_guidInit = true;
    for (auto& guide : GuidesNotEnded())
        if (guide->IsComplete() && OnCheckGroupComplete(guide->GroupID())) OnGroupComplete(guide->GroupID());
    GuidNewNodeManager::Instance().SetCanCartoon(true);  // The newcomer comic can begin.
}

// Called when a session ends. No step may continue, as another player may log in.
void GuidNewGroups::Abandon() {
    m_guidInit = false;
    for (auto& guide : std::exchange(m_Guid, {})) guide->Abandon();
    GuidNewModule::Instance()->RemoveAllFunctions();  // no more updates for steps ("functions")
    GuidNewNodeManager::Instance() = {};              // forgets what the steps have set
    constexpr int32_t noLimit = 0;
    UIEvents::UI_Enter_Event::OnLimitPoliceNum(noLimit);  // A step may have limited the team of officers.
    UI_Guid_Event::OnClearGuid();                         // hides what the guides have shown
}

GuidNewGroups::Guides GuidNewGroups::GuidesNotEnded() const {
    auto guides = m_Guid;
    std::erase_if(guides, [](auto& guide) { return guide->IsEnded(); });
    return guides;
}
GuidNewGroups::Guides GuidNewGroups::GuidesOfGroup(int32_t group) const {
    auto guides = GuidesNotEnded();
    std::erase_if(guides, [group](auto& guide) { return guide->GroupID() != group; });
    return guides;
}
Weak<GuidNewBase> GuidNewGroups::Find(int64_t id) const {
    for (auto& guide : GuidesNotEnded())
        if (guide->Id() == id) return guide;
    return {};
}

// Starts the guides whose preconditions hold. Guides that are running or complete ignore this.
void GuidNewGroups::OnTryStart() {
    if (!m_guidInit || GuidNewManager::Instance().IsFinish()) return;
    for (auto& guide : GuidesNotEnded()) guide->OnTryStart();
}
// Whether the guide is complete. If it isn't found, it has ended, maybe in an earlier session.
bool GuidNewGroups::GetGuidNewStatus(int64_t id) const {
    auto guide = Find(id);
    return !guide || guide->IsComplete();
}
// Called when the city map loads. Stops the running guides with their steps, and lets them start again.
void GuidNewGroups::ReLoadGuid() {
    for (auto& guide : GuidesNotEnded()) guide->StopAndReset();
}
// Called in each frame. Restarts each guide that hasn't shown the player what to do for some seconds.
void GuidNewGroups::RestartIfHintIsMissing() {
    for (auto& guide : GuidesNotEnded()) guide->RestartIfHintIsMissing();
}
// Ends a guide at once, and saves its group as done. Only for the comic: each of its guides is a group.
void GuidNewGroups::OnGuidEnd(int64_t id) {
    if (auto guide = Find(id)) guide->OnEnd();
    OnTryStart();
}

bool GuidNewGroups::OnCheckGroupComplete(int32_t group) const {
    auto guides = GuidesOfGroup(group);
    return m_guidInit &&
           std::all_of(guides.begin(), guides.end(), [](auto& guide) { return guide->IsComplete(); });
}
void GuidNewGroups::OnGroupComplete(int32_t group) {
    for (auto& guide : GuidesOfGroup(group)) guide->OnEnd();  // also saves that the group is done
    if (GuidNewManager::Instance().IsFinish())
        EngineCore::EngineCoreEvents::UIEvent::HideUIEvent(UIDefine::UI_GUID);
}
// Called when a step has failed. Lets all guides of its group start again, even complete ones. Steps that are
// still waiting go on until they start again themselves.
void GuidNewGroups::OnResetGuidByGroupID(int32_t group) {
    for (auto& guide : GuidesOfGroup(group)) guide->OnReset();
}

// Lets other parts of the game control the guides without including this class.
static const AtStart setHooks([] {
    GameHooks::Guide::Load = Bind([] { GuidNewGroups::Instance().OnLoad(); });
    GameHooks::Guide::Abandon = Bind([] { GuidNewGroups::Instance().Abandon(); });
    GameHooks::Guide::ReLoadGuid = Bind([] { GuidNewGroups::Instance().ReLoadGuid(); });
    GameHooks::Guide::OnReflashGuidStatus = Bind([] { GuidNewGroups::Instance().OnTryStart(); });
});

}  // namespace QuarinGame
