#pragma once
#include <string>

#include "client/session/States.h"

class ResponseStatus;

namespace QuarinGame {

// The steps by which a device becomes a session, and an account another one. The login window hears the
// answers.
namespace LoginUtil {

// From its first request until the game begins, an error comes or a request is lost. Meanwhile nobody begins
// another login: it would make a second account.
inline bool isUnderWay = false;
void GiveUp();  // the player may try again

void RequestRegisterGuest();
void RequestCheckToken(const std::string& identity);
void RecordToken(const std::string& token);

// By the social network. Also from within the game: the account that is there is bound, or the client goes
// back to the login and uses the other one.
void OnFaceBookStart();
void NativeFaceBookLogin();
void UseThirdAccount(const std::string& identity);
void RemoveGuestIdytifier();

void OnAccountChangeToGuest();  // a new one
void OnAccountChangeToThird(ENUM_ACCOUNT_TYPE type);
void OnAccountNativeLogin(ENUM_ACCOUNT_TYPE type);

// False in the login state, where nothing but the waiting overlay goes.
bool BackToLogin(ENUM_ACCOUNT_TYPE type);

}  // namespace LoginUtil
}  // namespace QuarinGame
