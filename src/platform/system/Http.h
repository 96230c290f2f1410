#pragma once
#include <chrono>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace Platform {

// Only http and https, also after a redirect. Certificates are checked.
namespace Http {

struct Headers {
    // Ignores the case of the name. Empty if there is no such header.
    std::string operator[](const std::string& name) const;
    std::vector<std::pair<std::string, std::string>> all;
};
struct Reply {
    std::string failure;  // why the request failed; empty if a response arrived
    int status = 0;
    Headers headers;
    std::string body;
    bool complete = false;  // the whole body has arrived
    bool Succeeded() const { return failure.empty() && status < 400 && complete; }
    int64_t Date() const;  // the server's time in milliseconds since 1970; 0 if the response has none
};

// Encodes a text as a part of an address: "my room" becomes "my%20room".
std::string Encode(const std::string& text);

// Sends a request and waits for the response; on any thread. The address is used unchanged. The request is
// never repeated, and redirects aren't followed.
Reply Post(const std::string& address, const std::vector<std::pair<std::string, std::string>>& headers,
           const std::string& body, std::chrono::milliseconds timeout = std::chrono::milliseconds(15000));

// Cancels all requests, including later ones.
void AbortAll();
bool IsAborted();  // if so, failed requests aren't errors

}  // namespace Http
}  // namespace Platform
