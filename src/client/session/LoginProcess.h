#pragma once
#include <optional>
#include <string>

#include "client/session/States.h"
#include "engine/kernel/Singleton.h"

namespace QuarinGame {

// State of the running login, and the account for the next one.
class LoginProcess final : public EngineCore::Singleton<LoginProcess> {
public:
    // The reply for which the login waits. Don't start another login unless it is NONE: that would create a
    // second account.
    enum class Answer { NONE, ACCOUNT, PLAYER, GUIDE, BAG, NOTICES };
    Answer Awaited() const { return m_awaited; }
    void Await(Answer next);  // reports a connection error if the reply doesn't arrive in time
    void WaitForPlayer();     // stops that time limit, since the player has to act first
    void End();

    bool IsFirstEndNotice();  // true for the first call since the last login began

    // Enters the login state after 1 s, and logs in with an account of this type. E_INVALID: doesn't log in.
    void GoToLogin(ENUM_ACCOUNT_TYPE type);
    bool IsLeaving();  // true during that second

    std::optional<std::string> FormerGuest;  // stored guest identity when a new guest was requested

private:
    void OnUnanswered();
    void EnterLogin();

    Answer m_awaited = Answer::NONE;
    bool m_isEndReported = false;
    ENUM_ACCOUNT_TYPE m_next = ENUM_ACCOUNT_TYPE::E_INVALID;
};

}  // namespace QuarinGame
