#pragma once
#include <memory>
#include <string>

#include "engine/kernel/AbstractModule.h"

class ExceptionRemoteLoginResponse;
class ExceptionResponse;
class SCPingResponse;

namespace QuarinGame {

// Polls the server for push messages with a ping every 4 s. The response contains the messages, which are
// passed to their handlers like replies. Also handles the messages with which the server ends the session.
class HttpPingModule final : public EngineCore::AbstractModule {
public:
    static Platform::Weak<HttpPingModule> Instance();

    void Start() override;  // The module is disabled until SetEnable(true) starts the regular pings.
    void SendPing();        // in addition to the regular pings
    void SendSyncPing();    // with the waiting overlay
    // Time of the last asynchronous ping, in seconds since the start.
    double LastPingTime() const { return m_lastPingTime; }
    void HandlePushMessages(const std::shared_ptr<const SCPingResponse>& reply);

private:
    void setEnable(bool value) override;
    void OnLoginElsewhere(const std::shared_ptr<const ExceptionRemoteLoginResponse>&) {
        EndSession("loading_FB_X");  // the text for a login on another device
    }
    void OnException(const std::shared_ptr<const ExceptionResponse>&) { EndSession("server_unusual"); }
    void OnAssetBroken(const std::string& name);
    void EndSession(const char* textKey);  // shows this text, then returns to the login

    void SendRegularPing();
    void OnRequestEnded(int64_t request);
    void OnPingResponse(const std::shared_ptr<const SCPingResponse>& reply);

    bool m_isPending = false;  // whether the last asynchronous ping is still unanswered
    int64_t m_pingNumber = 0;  // number of that request
    double m_lastPingTime = 0;
    std::string m_bundleMapAtStart;  // list of the packaged files, to notice when they are replaced
};

}  // namespace QuarinGame
