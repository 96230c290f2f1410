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

// Converts one part of a message to text. Floating-point numbers get up to 7 significant digits.
std::string ToText(double number);
inline std::string ToText(std::string_view text) { return std::string(text); }
template <std::integral T>
std::string ToText(T number) {
    if constexpr (std::is_same_v<T, bool>)
        return number ? "true" : "false";
    else
        return std::to_string(number);
}
template <class... Parts>
std::string Join(const Parts&... parts) {
    std::string text;
    (text.append(ToText(parts)), ...);
    return text;
}

// Writes log lines, from any thread. Only fatal errors are logged directly; use DebugUtil (below) for all
// other messages.
class Log {
public:
    enum class Level { Info, Warning, Error };

    // For errors that stop the game. Written even if the log is disabled.
    template <class... Parts>
    static void Fatal(const Parts&... parts) {
        Write(Level::Error, Join(parts...));
    }

    // Applies to DebugUtil. The game disables it when it starts, unless a developer asks for the log.
    static inline bool enabled = true;

    // Receives all lines in place of stderr. For tests.
    using Sink = void (*)(Level, const std::string& line);
    static void SetSink(Sink sink);  // null: stderr

private:
    friend KXEngine::DebugUtil;
    static void Write(Level level, const std::string& line);
};

}  // namespace Platform

namespace KXEngine {

// Messages for developers, joined from their parts. Nothing is written while the log is disabled.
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

// Also checked in release builds.
#define ASSERT(condition) ((condition) ? void() : ::Platform::FailAssertion(#condition, __FILE__, __LINE__))

// Calls game code. If it throws, the frame continues: this logs an error and returns false. `where` begins
// the log line, such as the name of an object.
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
