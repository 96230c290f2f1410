#pragma once

namespace Server {

// In tests alone: social logins, receipts and debug commands can't be checked here, and are refused
// otherwise.
inline bool trusting = false;

}  // namespace Server
