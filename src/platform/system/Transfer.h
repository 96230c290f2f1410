#pragma once
#include <atomic>
#include <chrono>
#include <functional>
#include <memory>
#include <string>

namespace Platform {

// A file or a web address that is read on another thread, while the main thread looks on. One that fails is
// done too, with an error. Dropping it cancels it.
class Transfer {
public:
    // By path: no prefix. What is to be done with the bytes can follow on the same thread.
    static std::shared_ptr<Transfer> File(const std::string& path,
                                          std::function<void(std::string& bytes)> then = {});
    // Status 400 and above is an error, and so is a body above the limit.
    static std::shared_ptr<Transfer> Web(const std::string& address, size_t byteLimit = 16 << 20,
                                         std::chrono::milliseconds timeout = std::chrono::seconds(30));
    ~Transfer();

    bool IsDone() const;
    float Progress() const;  // 0 to 1
    // Once done:
    const std::string& Error() const;  // empty when it went well
    int Status() const;                // of the web; 0 when nobody answered
    const std::string& Bytes() const;

    // How many are under way, of files and of the web: whoever turns the clock by hand waits for them.
    static int UnderWay();

    struct State;

private:
    static std::shared_ptr<Transfer> Begin(std::function<void(State&)> work);
    std::shared_ptr<State> m_state;
};

}  // namespace Platform
