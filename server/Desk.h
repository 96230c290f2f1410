#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace Server {

struct Letter {
    int32_t id = 0;  // of the message; 0: there is none
    std::string body;
    std::string note;  // for the log: who asked what, and how it ended. Never what was written
    bool isDamaged = false;
};

// Answers one request at a time. The moment is in milliseconds since 1970.
Letter Answer(const std::string& path, const std::string& accessToken, std::string_view body, int64_t moment);

}  // namespace Server
