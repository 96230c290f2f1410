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

void LoginProcess::BeginStep(Step step) {
    constexpr float timeout = 20;  // in seconds; longer than the time-out of a request, which is 15 s

    End();  // ends the previous step and its time limit
    m_step = step;
    if (step == Step::ACCOUNT) m_isSessionEndReported = false;  // Each login begins with this step.
    TimeModule::Instance().SetTimeout(Bind<&LoginProcess::OnTimeout>(this), timeout);
}
void LoginProcess::StopTimeout() {
    TimeModule::Instance().RemoveTimeaction(Bind<&LoginProcess::OnTimeout>(this));
}
void LoginProcess::End() {
    m_step = Step::NONE;
    StopTimeout();
}
// Opens the offline dialog, as if a request had failed.
void LoginProcess::OnTimeout() {
    using namespace EngineCore::EngineCoreEvents;
    constexpr int noMessage = 0;
    SystemEvents::OnSendingSyncMsgCallback(noMessage, EngineCore::NetworkStatus::TIMEOUT);
}

// Returns true only for the first call since the last login began, so that the player is told only once.
bool LoginProcess::TryMarkSessionEndReported() { return !std::exchange(m_isSessionEndReported, true); }

void LoginProcess::EnterLoginSoon(ENUM_ACCOUNT_TYPE type) {
    constexpr float delay = 1;  // in seconds
    m_nextAccountType = type;   // E_INVALID: only opens the login screen, without logging in
    TimeModule::Instance().SetTimeout(Bind<&LoginProcess::EnterLogin>(this), delay);
}
void LoginProcess::EnterLogin() {
    bool logsInAtOnce = m_nextAccountType != ENUM_ACCOUNT_TYPE::E_INVALID;
    auto param = logsInAtOnce ? Value(static_cast<int>(m_nextAccountType)) : Value();
    bool isEntered = GameRoot::Instance()->GameFSM().GotoStateWithParam(ClientFSM::LOGIN, param);
    // If the player has asked for a new guest account on the login screen, the login state is already current
    // and doesn't begin again. So register the guest here.
    if (!isEntered && m_nextAccountType == ENUM_ACCOUNT_TYPE::E_GUEST) LoginUtil::OnAccountChangeToGuest();
}
bool LoginProcess::IsReturningToLogin() {
    // GetDuplicate() returns the running timer with this callback, which EnterLoginSoon() has started.
    return TimeModule::Instance().GetDuplicate(Bind<&LoginProcess::EnterLogin>(this)) != nullptr;
}

}  // namespace QuarinGame
