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

// A text made of its parts; numbers in their shortest form.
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

// Where lines go, from any thread. Whoever has something to tell developers says it with DebugUtil, below.
class Log {
public:
    enum class Level { Info, Warning, Error };

    // For what would otherwise leave the player before a still picture: written whatever the switch says.
    template <class... Parts>
    static void Fatal(const Parts&... parts) {
        Write(Level::Error, Join(parts...));
    }

    // The game switches its log off when it starts, unless a developer keeps it on.
    static inline bool enabled = true;

    // The error stream, or a test's own ear.
    using Sink = void (*)(Level, const std::string& line);
    static void SetSink(Sink sink);  // none: the error stream

private:
    friend KXEngine::DebugUtil;
    static void Write(Level level, const std::string& line);
};

}  // namespace Platform

namespace KXEngine {

// Lines for developers, made of their parts. None are written while the log is switched off.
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
    // The same, put into "{0}", "{1}".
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

// In every build.
#define ASSERT(condition) ((condition) ? void() : ::Platform::FailAssertion(#condition, __FILE__, __LINE__))

// Runs a call into the game. One that throws costs an error line, and the frame goes on.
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
