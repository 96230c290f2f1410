#pragma once
#include <cstdint>
#include <string>

#include "events/SafeAction.h"

namespace EngineCore {

enum class NetworkStatus;

namespace EngineCoreEvents::SystemEvents {

inline constinit SafeAction<> OnEngineReady;                       // once, when all modules run
inline constinit SafeAction<int /*message id*/> OnSendingSyncMsg;  // a request that the player waits for
inline constinit SafeAction<int, NetworkStatus> OnSendingSyncMsgCallback;  // ... has ended
// Every request, by a number of its own: when it goes out, and when it has ended, answered or lost.
inline constinit SafeAction<int64_t> OnRequestSent, OnRequestEnded;
inline constinit SafeFunc<std::string> FetchUserIdentification;  // the session's access token
inline constinit SafeAction<bool /*paused*/> OnApplicationPause;
inline constinit SafeAction<int, const std::string&> NetWorkError;

}  // namespace EngineCoreEvents::SystemEvents
}  // namespace EngineCore
