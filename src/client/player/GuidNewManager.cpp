#include "client/player/GuidNewManager.h"

#include "client/GameHooks.h"
#include "events/game/NetWorkEvents.h"
#include "net/Replies.h"
#include "platform/Log.h"
#include "ui/toolkit/EventTriggerListener.h"

namespace QuarinGame {

// After a connection error, saves the progress again if a request to save it was lost.
static const AtStart subscribe([] {
    GameEvents::NetWorkEvents::OnReconnected += Platform::Bind([](const std::set<int32_t>& lostRequestTypes) {
        if (EngineCore::Replies::HasAny<CSPlayerGuildUpdateRequest>(lostRequestTypes))
            GuidNewManager::Instance().SaveCurrentProgress();
    });
});

// The progress has only 32 bits. So group 32 would share its bit with group 0.
static int32_t BitOf(int32_t group) {
    return static_cast<int32_t>(1u << (static_cast<uint32_t>(group) % 32));
}

bool GuidNewManager::GetProgressByIndex(int32_t group) const {
    return IsFinish() || (m_progress & BitOf(group)) != 0;
}

void GuidNewManager::SyncProgress(int32_t progress) {
    DebugUtil::Log("sync progress ", progress);
    m_progress = progress;
}

void GuidNewManager::CompleteGroup(int32_t group) {
    m_progress |= BitOf(group);
    SaveCurrentProgress();
}
void GuidNewManager::SaveCurrentProgress() const {
    auto request = std::make_shared<CSPlayerGuildUpdateRequest>();  // "guild" stands for "guide"
    request->set_guild(std::to_string(m_progress));
    KXGUI::UnattributedRequests scope;  // No button waits for the response.
    GameEvents::NetWorkEvents::SendAsyncMsg(request);
}

}  // namespace QuarinGame
