#pragma once
#include <optional>
#include <string>

#include "client/session/States.h"

namespace QuarinGame {

// The steps by which a device becomes a session, and an account another one. The login window hears the
// answers.
namespace LoginUtil {

void EndLogin();  // whatever has come of it; the overlay goes with it

void RequestRegisterGuest();
// Of what came of it. None, and the player is told, when this device can't keep it: nobody shall play for
// something that the next start has forgotten.
std::optional<std::string> RecordGuestIdytifier(const std::string& identity);
void RequestCheckToken(const std::string& identity);
void RecordToken(const std::string& token);

// By the social network. Also from within the game: the account that is there is bound, or the client goes
// back to the login and uses the other one.
void OnFaceBookStart();
void NativeFaceBookLogin();
void UseThirdAccount(const std::string& identity);
void RemoveGuestIdytifier();

// Ends the game, if one is running, and logs in a new guest after 2 seconds.
void StartOverAsGuest();
void OnAccountChangeToGuest();  // a new one
void OnAccountChangeToThird(ENUM_ACCOUNT_TYPE type);
void OnAccountNativeLogin(ENUM_ACCOUNT_TYPE type);

// The one way back to the login, whoever leads there: the game and its windows end, and after a second an
// account of that type logs in, or the player is asked. False in the login state, where nothing but the
// waiting overlay goes.
bool BackToLogin(ENUM_ACCOUNT_TYPE type);
bool IsLeaving();      // within that second
void ForgetSession();  // all that the last one has left, so that each login begins as the first

}  // namespace LoginUtil
}  // namespace QuarinGame
