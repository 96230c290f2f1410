#include "client/session/LoginProcess.h"

#include "client/session/GameRoot.h"
#include "client/session/LoginUtil.h"
#include "engine/kernel/TimeModule.h"
#include "events/SystemEvents.h"
#include "net/NetworkStatus.h"

namespace QuarinGame {

using EngineCore::TimeModule;
using Platform::Bind;
using Platform::Value;

void LoginProcess::Await(Answer next) {
    constexpr float patience = 20;  // in seconds; a request times out after 15 s
    End();
    m_awaited = next;
    if (next == Answer::ACCOUNT) m_isEndReported = false;
    TimeModule::Instance().SetTimeout(Bind<&LoginProcess::OnUnanswered>(this), patience);
}
void LoginProcess::WaitForPlayer() {
    TimeModule::Instance().RemoveTimeaction(Bind<&LoginProcess::OnUnanswered>(this));
}
void LoginProcess::End() {
    m_awaited = Answer::NONE;
    WaitForPlayer();
}
void LoginProcess::OnUnanswered() {
    EngineCore::EngineCoreEvents::SystemEvents::OnSendingSyncMsgCallback(0,
                                                                         EngineCore::NetworkStatus::TIMEOUT);
}

bool LoginProcess::IsFirstEndNotice() { return !std::exchange(m_isEndReported, true); }

void LoginProcess::GoToLogin(ENUM_ACCOUNT_TYPE type) {
    m_next = type;
    TimeModule::Instance().SetTimeout(Bind<&LoginProcess::EnterLogin>(this), 1);
}
void LoginProcess::EnterLogin() {
    auto param = m_next == ENUM_ACCOUNT_TYPE::E_INVALID ? Value() : Value(static_cast<int>(m_next));
    bool isEntered = GameRoot::Instance()->GameFSM().GotoStateWithParam(ClientFSM::LOGIN, param);
    // A new guest can also be asked for on the login screen.
    if (!isEntered && m_next == ENUM_ACCOUNT_TYPE::E_GUEST) LoginUtil::OnAccountChangeToGuest();
}
bool LoginProcess::IsLeaving() {
    return TimeModule::Instance().GetDuplicate(Bind<&LoginProcess::EnterLogin>(this)) != nullptr;
}

}  // namespace QuarinGame
