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

// Covers the screen while the player waits for the server, and for what its answer opens. When the server
// can't be reached, he may try again, and then tells it how long a game was interrupted, or go to the login.
class LoadingManager final : public EngineCore::Singleton<LoadingManager> {
public:
    void Init();  // once

    int64_t SCENE_ID = 0;             // of the running search or jigsaw; 0: none
    void BeginGame(int64_t sceneId);  // once its window can hear that it is to rest

    bool IsOffline() const { return m_offline_time >= 0; }
    void ForgetOutage();

private:
    void OnPreloaded(bool loaded);
    void OnSendingSyncMessage(int messageId);
    void OnSendingSyncMessageCallback(int messageId, EngineCore::NetworkStatus status);
    void Uncover();
    void UncoverSoon();
    bool IsOldNews(int messageId) const;
    void OnNetWorkError(int code, const std::string& text);
    std::string WhyLost() const;
    void OfflineTips();

    bool IsPlaying() const;  // against the clock
    void PauseGame();
    void TryAgain();
    void SendNeedMoreTime();
    void SendPingAgain();
    void BackToLogin();

    void OnSCPingResponse(const std::shared_ptr<const SCPingResponse>& reply);
    void OnSceneReconnect(const std::shared_ptr<const SCSceneReconnectResponse>&) { OnReconnectResponse(); }
    void OnJigsawReconnect(const std::shared_ptr<const SCJigsawReconnectResponse>&) { OnReconnectResponse(); }
    void OnReconnectResponse();

    std::multiset<int> m_awaited;  // requests for whose answer the player waits
    // Seconds since midnight, of the first request that was lost; -1: all is well.
    int64_t m_offline_time = -1;
    std::set<int32_t> m_lostRequests;
    double m_toldAt = 0;          // when the player heard of it last, in seconds since the start
    bool m_isTrying = false;      // the player has asked for a ping, and waits for it
    bool m_isServerFull = false;  // it answers, and can't write down what was asked for
};

}  // namespace QuarinGame
