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

// Shows the waiting overlay while a synchronous request is pending (one for which the player has to wait) or
// a window is loading. Also handles outages: when a request has failed, the offline dialog lets the player
// retry or return to the login. The retry is a ping or, during a game (a search for hidden objects or a
// jigsaw), a message that tells the server how long the game was interrupted. Its response ends the outage.
class LoadingManager final : public EngineCore::Singleton<LoadingManager> {
public:
    void Init();  // call once

    int64_t SCENE_ID = 0;  // id of the running game; 0: none
    // Sets SCENE_ID. During an outage, this also pauses the game: call it when its window can handle a pause.
    void SetRunningGame(int64_t sceneId);

    bool IsOffline() const { return m_offline_time >= 0; }  // whether there is an outage
    void ForgetOutage();  // ends the outage; if its dialog hasn't opened yet, it won't

private:
    void OnOverlayPreloaded(bool succeeded);
    // Called when a synchronous request is sent. messageId is its type: all pings have the same.
    void OnSendingSyncMessage(int messageId);
    // Called when a synchronous request has succeeded or failed, and when an asynchronous one has failed.
    void OnSendingSyncMessageCallback(int messageId, EngineCore::NetworkStatus status);
    void HideOverlayIfIdle();  // tries again later if a request is pending or a window is loading
    void HideOverlaySoon();    // calls HideOverlayIfIdle() in the next frame
    bool IsPingFromBeforeDialog(int failedMessageId) const;
    void OnNetWorkError(int code, const std::string& text);
    void OfflineTips();  // opens the offline dialog

    bool IsPlaying() const;  // whether a game is running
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
    double m_lastDialogTime = 0;  // when the offline dialog last opened, in seconds since the client started
    bool m_isRetryingByPing = false;  // whether the player is retrying by a ping, not by SendNeedMoreTime()
    bool m_isServerDiskFull = false;  // The offline dialog then says so.
};

}  // namespace QuarinGame
