#pragma once
#include <optional>
#include <string>

#include "client/session/States.h"
#include "engine/kernel/Singleton.h"

namespace QuarinGame {

// The step that the current login has reached, and the account for the next login.
class LoginProcess final : public EngineCore::Singleton<LoginProcess> {
public:
    // In each step the client waits for a reply of the server. Don't start a login unless this is NONE: a
    // second one at the same time would create a second account.
    enum class Step { NONE, ACCOUNT, PLAYER, TUTORIAL, BAG, NOTICES };
    Step CurrentStep() const { return m_step; }
    void BeginStep(Step step);  // reports a connection error if the step isn't finished in time
    void StopTimeout();         // stops that time limit, for example while the player types a password
    void End();

    // Call before telling the player that the session has ended. Returns false if the player has already been
    // told since the last login began.
    bool TryMarkSessionEndReported();

    // Enters the login state after 1 s, and logs in with an account of this type. E_INVALID: doesn't log in.
    void EnterLoginSoon(ENUM_ACCOUNT_TYPE type);
    bool IsReturningToLogin();  // true during that second

    std::optional<std::string> FormerGuest;  // the stored guest identity when a new guest was requested

private:
    void OnTimeout();
    void EnterLogin();

    Step m_step = Step::NONE;
    bool m_isSessionEndReported = false;
    ENUM_ACCOUNT_TYPE m_nextAccountType = ENUM_ACCOUNT_TYPE::E_INVALID;
};

}  // namespace QuarinGame
