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
    // If true, connections to this machine and to private networks are refused, also after a redirect. Only
    // the server at the URL `exemptServer` is still allowed.
    bool onlyPublicHosts = false;
    std::string exemptServer;
    const std::atomic<bool>* cancelled = nullptr;
    std::atomic<float>* progress = nullptr;
};
Reply Run(const HttpRequest& request);  // blocks, on any thread

}  // namespace Platform::Http
