#pragma once
#include <string>

#include "events/SafeAction.h"

namespace QuarinGame {

// What is stored for one player has to know which. The session answers, on the floor above.
namespace SessionQuestions {
inline constinit SafeFunc<int64_t> PlayerId;  // 0 before the login
inline constinit SafeFunc<int32_t> PlayerLevel;
}  // namespace SessionQuestions

}  // namespace QuarinGame
