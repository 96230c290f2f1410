#pragma once

namespace EngineCore {

// How far a request is, for those who show it.
enum class NetworkStatus { NORMAL, TIMEOUT, WAITING_SYNC, SYNC_SUCCEED, EXPIRE };

}  // namespace EngineCore
