#include "client/session/HttpPingModule.h"

#include "client/services/PopUpManager.h"
#include "client/session/LoginProcess.h"
#include "client/session/LoginUtil.h"
#include "engine/kernel/SysConf.h"
#include "engine/kernel/TimeModule.h"
#include "events/BridgeEvent.h"
#include "events/SystemEvents.h"
#include "events/game/NetWorkEvents.h"
#include "net/Replies.h"
#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/system/Digest.h"
#include "platform/system/Files.h"
#include "protocol/MessageCatalogue.h"
#include "ui/toolkit/EventTriggerListener.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore;

// With a ping, the client asks the server for push messages, which are messages that aren't replies to a
// request. Regular pings are sent while the module is enabled. Other code calls SendPing() when it expects a
// message, and SendSyncPing() to try whether the connection works again.

constexpr float PING_INTERVAL = 4;  // in seconds

static Weak<HttpPingModule> instance;
Weak<HttpPingModule> HttpPingModule::Instance() { return instance; }

// The list of the files that were installed with this version of the client.
static std::string ReadBundleMap() { return Folders::Packaged().Read(SysConf::BUNDLEMAP_FILE).value_or(""); }

void HttpPingModule::Start() {
    instance = this;
    m_bundleMapAtStart = ReadBundleMap();
    SetEnable(false);
    // With these two messages, the server ends the session. Their handlers are in the header.
    Replies::Listen<&HttpPingModule::OnLoginElsewhere>(this);
    Replies::Listen<&HttpPingModule::OnException>(this);
    EngineCoreEvents::BridgeEvent::OnAssetBroken += Bind<&HttpPingModule::OnAssetBroken>(this);
    EngineCoreEvents::SystemEvents::OnRequestEnded += Bind<&HttpPingModule::OnRequestEnded>(this);
    AbstractModule::Start();
}

// Called by SetEnable() when the value changes. Starts or stops the regular pings.
void HttpPingModule::setEnable(bool value) {
    AbstractModule::setEnable(value);
    if (value) {
        Replies::Listen<&HttpPingModule::OnPingResponse>(this);
        TimeModule::Instance().SetTimeInterval(Bind<&HttpPingModule::SendRegularPing>(this), PING_INTERVAL,
                                               /*canPause=*/false);
    } else {
        Replies::StopListening<&HttpPingModule::OnPingResponse>(this);
        TimeModule::Instance().RemoveTimeaction(Bind<&HttpPingModule::SendRegularPing>(this));
    }
}

// Doesn't send another ping while one is pending. After a connection error, each pending ping would fail
// separately, possibly after the connection has been restored.
void HttpPingModule::SendRegularPing() {
    constexpr double timeout = 15;  // in seconds; after that, a request has failed
    if (!m_isPending || Clock::UnscaledTime() > m_lastPingTime + timeout) SendPing();
}
void HttpPingModule::SendPing() {
    m_isPending = true;
    m_lastPingTime = Clock::UnscaledTime();
    // Otherwise, if a tap on a button causes this ping, the button ignores taps until the response arrives.
    KXGUI::UnattributedRequests scope;
    // SendAsyncMsg() doesn't return the request's number, but raises this event with it.
    auto storeNumber = Bind(this, [this](int64_t request) { m_pingNumber = request; });
    EngineCoreEvents::SystemEvents::OnRequestSent += storeNumber;
    GameEvents::NetWorkEvents::SendAsyncMsg(std::make_shared<CSPingRequest>());
    EngineCoreEvents::SystemEvents::OnRequestSent -= storeNumber;
}
// Called when any request has succeeded or failed. So a ping that fails early doesn't delay the next one.
void HttpPingModule::OnRequestEnded(int64_t request) {
    if (request == m_pingNumber) m_isPending = false;
}
// Shows the waiting overlay until the response arrives. Called when the player retries after a connection
// error. Doesn't set m_isPending, since there are no regular pings then that would have to wait.
void HttpPingModule::SendSyncPing() {
    KXGUI::UnattributedRequests scope;
    GameEvents::NetWorkEvents::SendMsg(std::make_shared<CSPingRequest>());
}

void HttpPingModule::OnPingResponse(const std::shared_ptr<const SCPingResponse>& reply) {
    m_isPending = false;
    HandlePushMessages(reply);
}
void HttpPingModule::HandlePushMessages(const std::shared_ptr<const SCPingResponse>& reply) {
    for (auto& entry : reply->content())
        Guarded("ping", [&] {
            auto bytes = FromBase64(entry.data());
            auto message = bytes ? MessageParser::Parse(entry.msgid(), *bytes) : nullptr;
            if (message)
                MessageHandler::Call(entry.msgid(), message);
            else
                DebugUtil::LogError("ping: can't read message ", entry.msgid());
        });
}

// Called when a scene or window can't be loaded. The reason can be an update of the game while it runs.
void HttpPingModule::OnAssetBroken(const std::string&) {
    bool isUpdated = ReadBundleMap() != m_bundleMapAtStart;
    EndSession(isUpdated ? "update.installed" : "scene_broken");
}

// Opens a dialog that tells the player why the session ends, and leads to the login screen. Opens it only
// once: after a login elsewhere, the server replies to each request that the session is over.
void HttpPingModule::EndSession(const char* textKey) {
    m_isPending = false;  // The next session must not wait for a ping of this one.
    if (LoginUtil::IsReturningToLogin()) return;
    if (!LoginProcess::Instance().TryMarkSessionEndReported()) return;  // The player has already been told.
    LoginUtil::EndLogin();  // Otherwise the waiting overlay of a login would cover the dialog.
    // E_INVALID: opens the login screen without logging in.
    auto returnToLogin = [] { LoginUtil::BackToLogin(ENUM_ACCOUNT_TYPE::E_INVALID); };
    // "Timeout" is the key of the title "Shift Over".
    PopUpManager::OpenPopUp({.title = "Timeout", .content = textKey, .oneAction = Bind(returnToLogin)});
}

}  // namespace QuarinGame
