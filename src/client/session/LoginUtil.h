#pragma once
#include <optional>
#include <string>

#include "client/session/States.h"

namespace QuarinGame {

// Login and account changes. The functions send requests to the server; the login screen handles the replies.
// An identity is a secret that the server gives to each account: with it, the client can log in. "Third"
// stands for an account of a social network, a third party.
namespace LoginUtil {

void EndLogin();  // ends a login, successful or not, and hides the waiting overlay

void RequestRegisterGuest();  // asks for a new guest account
// Stores the identity of a new guest and returns the one to log in with. That is another one if a second
// instance of the game has registered a guest meanwhile. If storing fails, shows a message and returns
// nothing: the next start couldn't log in to this account.
std::optional<std::string> RecordGuestIdentity(const std::string& identity);
void RequestCheckToken(const std::string& identity);  // requests an access token for this account
void RecordToken(const std::string& token);           // stores that access token

// Login through the social network. If this device has a guest account, it is linked to the social account.
// Otherwise the client returns to the login, if necessary, and logs in with the social account.
void OnFaceBookStart();
void NativeFaceBookLogin();                         // for players who are logged in to the social network
void UseThirdAccount(const std::string& identity);  // stores the social account and logs in with it
void RemoveGuestIdytifier();                        // deletes the stored guest identity

// Ends the game, if one is running, and logs in a new guest after 2 seconds.
void StartOverAsGuest();
void OnAccountChangeToGuest();  // registers a new guest at once
// These do nothing unless the type is E_FACEBOOK, the only supported network.
void OnAccountChangeToThird(ENUM_ACCOUNT_TYPE type);  // lets the player log in to another social account
void OnAccountNativeLogin(ENUM_ACCOUNT_TYPE type);    // calls NativeFaceBookLogin()

// Closes the game and all windows and enters the login state after 1 s. Then logs in with an account of this
// type, or shows the login screen for E_INVALID. In the login state only hides the waiting overlay and
// returns false.
bool BackToLogin(ENUM_ACCOUNT_TYPE nextAccount);
bool IsReturningToLogin();
void OnLoginStateEntered();  // discards the state of the last session and closes its windows

}  // namespace LoginUtil
}  // namespace QuarinGame
