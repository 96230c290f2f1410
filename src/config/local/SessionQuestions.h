#pragma once
#include <string>

#include "events/SafeAction.h"

namespace QuarinGame {

// What is stored for one player or one server has to know which. The session answers, on the floor above.
namespace SessionQuestions {
inline constinit SafeFunc<int64_t> PlayerId;  // 0 before the login
inline constinit SafeFunc<int32_t> PlayerLevel;
inline constinit SafeFunc<std::string> ServerName;
}  // namespace SessionQuestions

}  // namespace QuarinGame
