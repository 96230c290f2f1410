#pragma once
#include <concepts>
#include <exception>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "platform/system/Format.h"

namespace KXEngine {
class DebugUtil;
}

namespace Platform {

// ToText converts a value to text, for Join. Floating-point numbers get up to 7 significant digits.
std::string ToText(double number);
inline std::string ToText(std::string_view text) { return std::string(text); }
template <std::integral T>
std::string ToText(T number) {
    if constexpr (std::is_same_v<T, bool>)
        return number ? "true" : "false";
    else
        return std::to_string(number);
}
// Join("page ", 3) returns "page 3".
template <class... Parts>
std::string Join(const Parts&... parts) {
    std::string text;
    (text.append(ToText(parts)), ...);
    return text;
}

// Writes log lines, from any thread. Use Critical for errors that stop the game, and DebugUtil (below) for
// all other messages.
class Log {
public:
    enum class Level { Info, Warning, Error };

    // Writes the error even while `enabled` is false.
    template <class... Parts>
    static void Critical(const Parts&... parts) {
        Write(Level::Error, Join(parts...));
    }

    // If false, DebugUtil writes nothing. The game sets it to false when it starts, unless a developer asks
    // for the log.
    static inline bool enabled = true;

    // Sends all lines to a function instead of stderr. Null restores stderr.
    using Sink = void (*)(Level, const std::string& line);
    static void SetSink(Sink sink);

private:
    friend KXEngine::DebugUtil;
    static void Write(Level level, const std::string& line);
};

}  // namespace Platform

namespace KXEngine {

// Writes messages for developers, joined from their parts. Does nothing while Log::enabled is false.
class DebugUtil {
public:
    template <class... Parts>
    static void Log(const Parts&... message) {
        Write(Platform::Log::Level::Info, message...);
    }
    template <class... Parts>
    static void LogWarning(const Parts&... message) {
        Write(Platform::Log::Level::Warning, message...);
    }
    template <class... Parts>
    static void LogError(const Parts&... message) {
        Write(Platform::Log::Level::Error, message...);
    }
    // Fills the placeholders "{0}", "{1}" and so on.
    static void LogErrorFormat(std::string_view format, const std::vector<Platform::FormatValue>& args) {
        LogError(Platform::Format(format, args));
    }

private:
    template <class... Parts>
    static void Write(Platform::Log::Level level, const Parts&... parts) {
        if (Platform::Log::enabled) Platform::Log::Write(level, Platform::Join(parts...));
    }
};

}  // namespace KXEngine
using KXEngine::DebugUtil;

namespace Platform {

struct AssertionError : std::logic_error {
    using logic_error::logic_error;
};
[[noreturn]] void FailAssertion(const char* condition, const char* file, int line);

// Throws an AssertionError if the condition is false, in release builds too.
#define ASSERT(condition) ((condition) ? void() : ::Platform::FailAssertion(#condition, __FILE__, __LINE__))

// Calls a function. If it throws, logs the error and returns false, so that the rest of the frame still runs.
// The log line begins with `where`, such as the name of an object.
template <class Call>
bool Guarded(std::string_view where, Call&& call) {
    try {
        call();
        return true;
    } catch (const std::exception& error) {
        DebugUtil::LogError(where, ": ", std::string_view(error.what()));
        return false;
    }
}

}  // namespace Platform
