#pragma once

namespace EngineCore {

// Progress of a request, as reported by SystemEvents.
enum class NetworkStatus { NORMAL, TIMEOUT, WAITING_SYNC, SYNC_SUCCEED, EXPIRE };

}  // namespace EngineCore
