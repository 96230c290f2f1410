#pragma once
#include <optional>
#include <string>

#include "client/session/States.h"

namespace QuarinGame {

// Login and account changes. The login window handles the replies.
namespace LoginUtil {

void EndLogin();  // ends a login, successful or not, and hides the waiting overlay

void RequestRegisterGuest();
// Stores the identity of a new guest and returns the one to log in with. That is another one if a second
// instance of the game has registered a guest meanwhile. If storing fails, shows a message and returns
// nothing: the next start couldn't log in to this account.
std::optional<std::string> RecordGuestIdytifier(const std::string& identity);
void RequestCheckToken(const std::string& identity);
void RecordToken(const std::string& token);

// Login through the social network. During a game, the guest account is linked to it, or the client returns
// to the login and uses the other account.
void OnFaceBookStart();
void NativeFaceBookLogin();
void UseThirdAccount(const std::string& identity);
void RemoveGuestIdytifier();

// Ends the game, if one is running, and logs in a new guest after 2 seconds.
void StartOverAsGuest();
void OnAccountChangeToGuest();  // registers a new guest
void OnAccountChangeToThird(ENUM_ACCOUNT_TYPE type);
void OnAccountNativeLogin(ENUM_ACCOUNT_TYPE type);

// Closes the game and all windows and enters the login state after 1 s. Then logs in with an account of this
// type, or shows the login screen for E_INVALID. In the login state only hides the waiting overlay and
// returns false.
bool BackToLogin(ENUM_ACCOUNT_TYPE type);
bool IsLeaving();      // true while the client returns to the login
void ForgetSession();  // discards the state of the last session

}  // namespace LoginUtil
}  // namespace QuarinGame
