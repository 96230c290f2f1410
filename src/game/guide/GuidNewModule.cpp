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

static Weak<GuidNewModule> instance;
Weak<GuidNewModule> GuidNewModule::Instance() { return instance; }

void GuidNewModule::Start() {
    AbstractModule::Start();
    instance = this;
    UI_Guid_Event::OnOpenUI += Bind<&GuidNewModule::OpenUI>(this);
    UI_Guid_Event::OnCloseUI += Bind<&GuidNewModule::CloseUI>(this);
    // Despite its name, this event is a request to end a guide.
    UI_Guid_Event::OnGuidNewEnd +=
        Bind(this, [](int64_t guide) { GuidNewGroups::Instance().OnGuidEnd(guide); });
}

void GuidNewModule::OpenUI(const Frame& frame) {
    if (frame->ResName == UIDefine::UI_SYNC_LOADING) return;  // the waiting overlay of requests
    // Guides may wait for this window to open. The event also comes when an open window is shown again.
    if (m_OpenUI.insert_or_assign(frame->ResName, frame).second) GuidNewGroups::Instance().OnTryStart();
}
void GuidNewModule::CloseUI(const Frame& frame) { m_OpenUI.erase(frame->ResName); }

GuidNewModule::Frame GuidNewModule::GetFrameByResName(const std::string& resName) const {
    auto open = m_OpenUI.find(resName);
    return open == m_OpenUI.end() ? Frame() : open->second;
}

// The tutorial's guides consist of steps ("functions"). m_cacheFunction has those to tick in each frame.
void GuidNewModule::RemoveFunction(const Ref<GuidNewFunctionBase>& step) {
    auto found = std::find(m_cacheFunction.begin(), m_cacheFunction.end(), step);
    if (found != m_cacheFunction.end()) m_cacheFunction.erase(found);
}

void GuidNewModule::Update() {
    // Steps may be added or removed during the loop. After a removal, the next step is skipped for one frame.
    for (size_t i = 0; i < m_cacheFunction.size(); ++i) {
        auto step = m_cacheFunction[i];
        Guarded("guid step", [&] { step->Tick(); });
    }
    // If the player has closed a window that a guide needs, the guide can't show what to do next. Restart it.
    GuidNewGroups::Instance().RestartIfHintIsMissing();
}

}  // namespace QuarinGame
