#pragma once
#include <memory>
#include <string>

#include "engine/kernel/AbstractModule.h"

class ExceptionRemoteLoginResponse;
class ExceptionResponse;
class SCPingResponse;

namespace QuarinGame {

// The server can't call us, so we ask it every few seconds. What it has to say comes with the answer, and
// reaches its handlers like any reply. It also tells us here when it has ended our session.
class HttpPingModule final : public EngineCore::AbstractModule {
public:
    static Platform::Weak<HttpPingModule> Instance();

    void Start() override;
    void SendPing();      // besides the usual ones
    void SendSyncPing();  // while the player waits
    // When the last ping for which nobody waits went out, in seconds since the start.
    double SentAt() const { return m_sentAt; }
    void Unpack(const std::shared_ptr<const SCPingResponse>& reply);

private:
    void setEnable(bool value) override;
    void OnLoginElsewhere(const std::shared_ptr<const ExceptionRemoteLoginResponse>&) {
        EndSession("loading_FB_X");
    }
    void OnException(const std::shared_ptr<const ExceptionResponse>&) { EndSession("server_unusual"); }
    void OnAssetBroken(const std::string& name);
    void EndSession(const char* why);

    void SendUsualPing();
    void OnRequestEnded(int64_t request);
    void OnAnswer(const std::shared_ptr<const SCPingResponse>& reply);

    bool m_isAwaited = false;  // the answer to that one
    int64_t m_request = 0;     // its number
    double m_sentAt = 0;
    std::string m_packagedMap;  // at the start; another one means that the game was updated meanwhile
};

}  // namespace QuarinGame
