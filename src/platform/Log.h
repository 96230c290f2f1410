#pragma once
#include <concepts>
#include <exception>
#include <stdexcept>
#include <string>
#include <string_view>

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

// Lines for developers, from any thread.
class Log {
public:
    enum class Level { Info, Warning, Error };

    template <class... Parts>
    static void Info(const Parts&... parts) {
        if (enabled) Write(Level::Info, Join(parts...));
    }
    template <class... Parts>
    static void Warning(const Parts&... parts) {
        if (enabled) Write(Level::Warning, Join(parts...));
    }
    template <class... Parts>
    static void Error(const Parts&... parts) {
        if (enabled) Write(Level::Error, Join(parts...));
    }
    // For what would otherwise leave the player before a still picture: written whatever the switch says.
    template <class... Parts>
    static void Fatal(const Parts&... parts) {
        Write(Level::Error, Join(parts...));
    }

    // The game switches its log off when it starts, unless a developer keeps it on.
    static inline bool enabled = true;

    // Where the lines go: the error stream, or a test's own ear.
    using Sink = void (*)(Level, const std::string& line);
    static void SetSink(Sink sink);  // none: the error stream

private:
    static void Write(Level level, const std::string& line);
};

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
        Log::Error(where, ": ", std::string_view(error.what()));
        return false;
    }
}

}  // namespace Platform
