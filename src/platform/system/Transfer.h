#pragma once
#include <atomic>
#include <chrono>
#include <functional>
#include <memory>
#include <string>

namespace Platform {

namespace Http {
struct HttpRequest;
}

// Reads a file or a web address on another thread. Poll IsDone(), which is also true after a failure.
// Destroying the transfer cancels it.
class Transfer {
public:
    // Reads a file. Then `process` can change the bytes, still on the other thread.
    static std::shared_ptr<Transfer> File(const std::string& path,
                                          std::function<void(std::string& bytes)> process = {});
    // Downloads an address. Fails if the HTTP status is 400 or above or the body is larger than the limit.
    static std::shared_ptr<Transfer> Web(const std::string& address, size_t byteLimit = 16 << 20,
                                         std::chrono::milliseconds timeout = std::chrono::seconds(30));
    // Like Web, for addresses that other players have chosen: never connects to this machine or to a private
    // network, except to the server at the URL `exemptServer`.
    static std::shared_ptr<Transfer> PublicWeb(const std::string& address, const std::string& exemptServer,
                                               size_t byteLimit);
    ~Transfer();

    bool IsDone() const;
    float Progress() const;  // 0 to 1
    // Call these only once IsDone() is true:
    const std::string& Error() const;  // empty if the transfer succeeded
    int Status() const;                // the HTTP status; 0 for a file, or without a response
    const std::string& Bytes() const;

    // The number of queued and running transfers. In tests and scripts, game time stands still until there
    // are none.
    static int ActiveCount();

    struct State;

private:
    static std::shared_ptr<Transfer> Get(Http::HttpRequest request);  // follows redirects
    // Runs `work` on another thread.
    static std::shared_ptr<Transfer> Begin(std::function<void(State&)> work);
    std::shared_ptr<State> m_state;
};

}  // namespace Platform
