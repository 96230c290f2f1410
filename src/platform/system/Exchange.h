#pragma once
#include <atomic>

#include "platform/system/Http.h"

namespace Platform::Http {

struct Exchange {
    std::string address;
    std::vector<std::pair<std::string, std::string>> headers;
    const std::string* body = nullptr;  // none: a GET
    bool followsRedirects = false;
    size_t byteLimit = 8 << 20;  // far more than the game server ever has to say
    std::chrono::milliseconds timeout{15000};
    std::chrono::seconds silence{15};  // without a byte for so long, nobody is there any more
    const std::atomic<bool>* cancelled = nullptr;
    std::atomic<float>* progress = nullptr;
};
Reply Run(const Exchange& exchange);  // blocks, on any thread

}  // namespace Platform::Http
