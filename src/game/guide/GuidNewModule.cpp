#include "game/guide/GuidNewModule.h"

#include <algorithm>

#include "events/game/GuidEvents.h"
#include "game/guide/GuidNewFunctionBase.h"
#include "game/guide/GuidNewGroups.h"
#include "platform/Log.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace Platform;
using namespace GameEvents;

// The tutorial consists of guides ("Guid" in names), and each guide of steps ("functions"), which show the
// player what to do. GuidNewGroups starts and ends the guides. This module keeps two lists for them:
//   m_OpenUI         the open windows ("frames") by asset name; many guides wait for a certain window
//   m_cacheFunction  the running steps that need a Tick() in each Update()

static Weak<GuidNewModule> instance;
Weak<GuidNewModule> GuidNewModule::Instance() { return instance; }

void GuidNewModule::Start() {
    AbstractModule::Start();
    instance = this;
    UI_Guid_Event::OnOpenUI += Bind<&GuidNewModule::OpenUI>(this);
    UI_Guid_Event::OnCloseUI += Bind<&GuidNewModule::CloseUI>(this);
    // Some guides show comic pages. When the player has read them, the comic ends the guide with this event.
    UI_Guid_Event::OnGuidNewEnd +=
        Bind(this, [](int64_t guide) { GuidNewGroups::Instance().OnGuidEnd(guide); });
}

void GuidNewModule::OpenUI(const Frame& frame) {
    // No guide waits for this overlay, which blocks input during server requests.
    if (frame->ResName == UIDefine::UI_SYNC_LOADING) return;
    // OpenUI() is also called when a window that is already open is shown again.
    bool wasClosed = m_OpenUI.insert_or_assign(frame->ResName, frame).second;
    if (wasClosed) GuidNewGroups::Instance().OnTryStart();  // starts the guides that can start now
}
void GuidNewModule::CloseUI(const Frame& frame) { m_OpenUI.erase(frame->ResName); }

GuidNewModule::Frame GuidNewModule::GetFrameByResName(const std::string& resName) const {
    auto open = m_OpenUI.find(resName);
    return open == m_OpenUI.end() ? Frame() : open->second;
}

void GuidNewModule::RemoveFunction(const Ref<GuidNewFunctionBase>& step) {
    auto found = std::find(m_cacheFunction.begin(), m_cacheFunction.end(), step);
    if (found != m_cacheFunction.end()) m_cacheFunction.erase(found);
}

void GuidNewModule::Update() {
    // Tick() may add or remove steps. If a step removes itself, the next one moves to its place in the list,
    // and is skipped until the next Update().
    for (size_t i = 0; i < m_cacheFunction.size(); ++i) {
        auto step = m_cacheFunction[i];
        Guarded("guid step", [&] { step->Tick(); });
    }
    // Restarts guides that no longer show a hint on what to do, for example because a window was closed.
    GuidNewGroups::Instance().RestartIfHintIsMissing();
}

}  // namespace QuarinGame
