#pragma once
#include <atomic>
#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <string>

namespace Platform {

// Reads a file or a web address on another thread. A transfer that fails is done as well, with an
// error. Destroying it cancels it.
class Transfer {
public:
    // Reads the file at a path. `then` can process the bytes on the same thread.
    static std::shared_ptr<Transfer> File(const std::string& path,
                                          std::function<void(std::string& bytes)> then = {});
    // A status of 400 or above is an error, and so is a body larger than the limit.
    static std::shared_ptr<Transfer> Web(const std::string& address, size_t byteLimit = 16 << 20,
                                         std::chrono::milliseconds timeout = std::chrono::seconds(30));
    // For addresses that other players have chosen: never connects to this machine or to a private network,
    // except to the game server at the given address.
    static std::shared_ptr<Transfer> PublicWeb(const std::string& address, const std::string& gameServer,
                                               size_t byteLimit);
    ~Transfer();

    bool IsDone() const;
    float Progress() const;  // 0 to 1
    // Once done:
    const std::string& Error() const;  // empty if it succeeded
    int Status() const;                // the HTTP status; 0 if there was no response
    const std::string& Bytes() const;

    // The number of running transfers. Code that advances the clock by hand waits until there are none.
    static int ActiveCount();

    struct State;

private:
    static std::shared_ptr<Transfer> Get(const std::string& address, size_t byteLimit,
                                         std::chrono::milliseconds timeout,
                                         const std::optional<std::string>& gameServer);
    static std::shared_ptr<Transfer> Begin(std::function<void(State&)> work);
    std::shared_ptr<State> m_state;
};

}  // namespace Platform
