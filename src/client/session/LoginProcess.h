#pragma once
#include <optional>
#include <string>

#include "client/session/States.h"
#include "engine/kernel/Singleton.h"

namespace QuarinGame {

// How far the login is that is under way, and who is the next to log in.
class LoginProcess final : public EngineCore::Singleton<LoginProcess> {
public:
    // What it waits for. While there is something nobody begins another: it would make a second account.
    enum class Answer { NONE, ACCOUNT, PLAYER, GUIDE, BAG, NOTICES };
    Answer Awaited() const { return m_awaited; }
    void Await(Answer next);  // one that takes longer than a request may counts as a lost line
    void WaitForPlayer();     // now it is he who takes his time
    void End();               // nothing is awaited any more

    bool IsEndNews();  // the server has ended the session: true once, until the next login begins

    // After a second an account of that type logs in, or the player is asked.
    void GoToLogin(ENUM_ACCOUNT_TYPE type);
    bool IsLeaving();  // within that second

    std::optional<std::string> FormerGuest;  // who was stored when a new one was asked for

private:
    void OnUnanswered();
    void EnterLogin();

    Answer m_awaited = Answer::NONE;
    bool m_isEndTold = false;
    ENUM_ACCOUNT_TYPE m_next = ENUM_ACCOUNT_TYPE::E_INVALID;
};

}  // namespace QuarinGame
