#pragma once
#include <atomic>

#include "platform/system/Http.h"

namespace Platform::Http {

// An HTTP request.
struct HttpRequest {
    std::string address;
    std::vector<std::pair<std::string, std::string>> headers;
    const std::string* body = nullptr;  // null: a GET request
    bool followsRedirects = false;
    size_t byteLimit = 8 << 20;  // far more than the game server ever sends
    std::chrono::milliseconds timeout{15000};
    std::chrono::seconds stallTimeout{15};  // the request fails after this time without receiving a byte
    // If set, connections to this machine and to private networks are refused, also after a redirect. The
    // server at this URL is exempt.
    const std::string* onlyPublicHostsExcept = nullptr;
    const std::atomic<bool>* cancelled = nullptr;
    std::atomic<float>* progress = nullptr;
};
Reply Run(const HttpRequest& request);  // blocks, on any thread

}  // namespace Platform::Http
