#pragma once
#include <cstdint>
#include <string>

#include "events/SafeAction.h"

namespace EngineCore {

enum class NetworkStatus;

namespace EngineCoreEvents::SystemEvents {

inline constinit SafeAction<> OnEngineReady;  // raised once, when all modules have started
// Requests that show the waiting overlay: sent, and ended.
inline constinit SafeAction<int /*message id*/> OnSendingSyncMsg;
inline constinit SafeAction<int /*message id*/, NetworkStatus> OnSendingSyncMsgCallback;
// Raised for every request, with its unique number: when it is sent, and when it has succeeded or failed.
inline constinit SafeAction<int64_t> OnRequestSent, OnRequestEnded;
inline constinit SafeFunc<std::string> FetchUserIdentification;  // the session's access token
inline constinit SafeAction<bool /*paused*/> OnApplicationPause;
inline constinit SafeAction<int, const std::string&> NetWorkError;

}  // namespace EngineCoreEvents::SystemEvents
}  // namespace EngineCore
