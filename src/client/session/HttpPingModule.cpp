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

constexpr float PING_INTERVAL = 4;  // seconds

static Weak<HttpPingModule> instance;
Weak<HttpPingModule> HttpPingModule::Instance() { return instance; }

static std::string PackagedMap() { return Folders::Packaged().Read(SysConf::BUNDLEMAP_FILE).value_or(""); }

void HttpPingModule::Start() {
    instance = this;
    m_packagedMap = PackagedMap();
    SetEnable(false);
    Replies::Listen<&HttpPingModule::OnLoginElsewhere>(this);
    Replies::Listen<&HttpPingModule::OnException>(this);
    EngineCoreEvents::BridgeEvent::OnAssetBroken += Bind<&HttpPingModule::OnAssetBroken>(this);
    EngineCoreEvents::SystemEvents::OnRequestEnded += Bind<&HttpPingModule::OnRequestEnded>(this);
    AbstractModule::Start();
}

void HttpPingModule::setEnable(bool value) {
    AbstractModule::setEnable(value);
    if (value) {
        Replies::Listen<&HttpPingModule::OnAnswer>(this);
        TimeModule::Instance().SetTimeInterval(Bind<&HttpPingModule::SendUsualPing>(this), PING_INTERVAL, -1,
                                               false);  // the server has news in a pause, too
    } else {
        Replies::Ignore<&HttpPingModule::OnAnswer>(this);
        TimeModule::Instance().RemoveTimeaction(Bind<&HttpPingModule::SendUsualPing>(this));
    }
}

// One at a time: of several that went into a dead line, each would fail by itself, long after it is back.
void HttpPingModule::SendUsualPing() {
    constexpr double patience = 15;  // seconds, after which a request gives up
    if (!m_isAwaited || Clock::UnscaledTime() > m_sentAt + patience) SendPing();
}
void HttpPingModule::SendPing() {
    m_isAwaited = true;
    m_sentAt = Clock::UnscaledTime();
    KXGUI::OwnAffairs scope;
    auto remember = Bind(this, [this](int64_t request) { m_request = request; });
    EngineCoreEvents::SystemEvents::OnRequestSent += remember;
    GameEvents::NetWorkEvents::SendAsyncMsg(std::make_shared<CSPingRequest>());
    EngineCoreEvents::SystemEvents::OnRequestSent -= remember;
}
// Where nobody answers it is lost at once, and the next one needn't wait for it.
void HttpPingModule::OnRequestEnded(int64_t request) {
    if (request == m_request) m_isAwaited = false;
}
void HttpPingModule::SendSyncPing() {
    KXGUI::OwnAffairs scope;
    GameEvents::NetWorkEvents::SendMsg(std::make_shared<CSPingRequest>());
}

void HttpPingModule::OnAnswer(const std::shared_ptr<const SCPingResponse>& reply) {
    m_isAwaited = false;
    Unpack(reply);
}
void HttpPingModule::Unpack(const std::shared_ptr<const SCPingResponse>& reply) {
    for (auto& entry : reply->content())
        Guarded("ping", [&] {
            auto bytes = FromBase64(entry.data());
            auto message = bytes ? MessageParser::Parse(entry.msgid(), *bytes) : nullptr;
            if (message)
                MessageHandler::Call(entry.msgid(), message);
            else
                DebugUtil::LogError("ping: what came as message ", entry.msgid(), " can't be read");
        });
}

void HttpPingModule::OnAssetBroken(const std::string&) {
    EndSession(PackagedMap() != m_packagedMap ? "update.installed" : "scene_broken");
}

// Every request that is still under way gets the same answer, and so does what a window asks as it closes:
// the player is told once.
void HttpPingModule::EndSession(const char* why) {
    m_isAwaited = false;
    if (LoginUtil::IsLeaving() || !LoginProcess::Instance().IsEndNews()) return;
    LoginUtil::EndLogin();  // of a login under way the overlay would stay, and cover the dialog
    PopUpManager::OpenPopUp({.title = "Timeout", .content = why, .oneAction = Bind(nullptr, [] {
                                                                     LoginUtil::BackToLogin(
                                                                         ENUM_ACCOUNT_TYPE::E_INVALID);
                                                                 })});
}

}  // namespace QuarinGame
