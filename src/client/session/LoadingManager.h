#pragma once
#include <cstdint>
#include <memory>
#include <set>
#include <string>

#include "engine/kernel/Singleton.h"
#include "platform/Object.h"

class SCJigsawReconnectResponse;
class SCPingResponse;
class SCSceneReconnectResponse;

namespace EngineCore {
enum class NetworkStatus;
}

namespace QuarinGame {

// Shows the waiting overlay while synchronous requests are pending, and then until no window is loading any
// more. After a connection error, the player can retry or return to the login. A retry during a search for
// hidden objects or a jigsaw also tells the server how long the game was interrupted.
class LoadingManager final : public EngineCore::Singleton<LoadingManager> {
public:
    void Init();  // call once

    int64_t SCENE_ID = 0;  // scene of the running search or jigsaw; 0: none
    // Sets SCENE_ID. If the client is offline, this pauses the search or jigsaw at once. So call it only when
    // its window can handle a pause.
    void SetRunningGame(int64_t sceneId);

    bool IsOffline() const { return m_offline_time >= 0; }
    void ForgetOutage();  // IsOffline() is false then, and no dialog opens for this outage

private:
    void OnOverlayPreloaded(bool succeeded);
    void OnSendingSyncMessage(int messageId);  // A message id is that of a type: all pings have the same.
    void OnSendingSyncMessageCallback(int messageId, EngineCore::NetworkStatus status);
    void HideOverlay();      // waits until no request is pending and no window is loading
    void HideOverlaySoon();  // calls HideOverlay() in the next frame, after the replies have been handled
    bool IsOutdatedPing(int messageId) const;  // true for a ping if none was sent since the last dialog
    void OnNetWorkError(int code, const std::string& text);
    void OfflineTips();

    bool IsPlaying() const;  // whether a search or jigsaw is running
    void PauseGame();
    void Retry();
    void SendNeedMoreTime();  // reports how long the game was interrupted
    void SendPingAgain();
    void BackToLogin();

    void OnSCPingResponse(const std::shared_ptr<const SCPingResponse>& reply);
    void OnSceneReconnect(const std::shared_ptr<const SCSceneReconnectResponse>&) { OnReconnectResponse(); }
    void OnJigsawReconnect(const std::shared_ptr<const SCJigsawReconnectResponse>&) { OnReconnectResponse(); }
    void OnReconnectResponse();

    std::multiset<int> m_pendingRequests;  // message ids of the pending synchronous requests
    int64_t m_offline_time = -1;           // start of the outage in seconds since midnight; -1: there is none
    std::set<int32_t> m_lostRequests;      // message ids of the requests that failed during the outage
    double m_lastDialogTime = 0;      // time of the last offline dialog, in seconds since the client started
    bool m_isRetryingByPing = false;  // whether the player is retrying by a ping, not by SendNeedMoreTime()
    bool m_isServerDiskFull = false;  // The offline dialog then says so.
};

}  // namespace QuarinGame
