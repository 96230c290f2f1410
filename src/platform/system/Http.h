#pragma once
#include <chrono>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace Platform {

// http and https only, also after a redirect; certificates are checked.
namespace Http {

struct Headers {
    // Names without regard to case; empty when absent.
    std::string operator[](const std::string& name) const;
    std::vector<std::pair<std::string, std::string>> all;
};
struct Reply {
    std::string failure;  // why nothing arrived; empty when something did
    int status = 0;
    Headers headers;
    std::string body;
    bool complete = false;  // the body is as long as announced
    bool Succeeded() const { return failure.empty() && status < 400 && complete; }
    int64_t Date() const;  // by the server's clock, in milliseconds since 1970; 0 when it doesn't say
};

// Blocks, on any thread. The address is taken as it is; sent once, whatever happens, and without redirects.
Reply Post(const std::string& address, const std::vector<std::pair<std::string, std::string>>& headers,
           const std::string& body, std::chrono::milliseconds timeout = std::chrono::milliseconds(15000));

// Ends every transfer under way, now and from now on.
void AbortAll();
bool IsAborted();  // what fails then is no fault

}  // namespace Http
}  // namespace Platform
