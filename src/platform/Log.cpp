#include "platform/Log.h"

#include <atomic>
#include <charconv>
#include <cstdio>
#include <mutex>

namespace Platform {

std::string ToText(double number) {
    char digits[32];
    // A float has about 7 significant digits. More would show 0.1 as 0.10000000149.
    auto end = std::to_chars(digits, digits + sizeof digits, number, std::chars_format::general, 7).ptr;
    return {digits, end};
}

static std::atomic<Log::Sink> sink = nullptr;

void Log::SetSink(Sink s) { sink = s; }

void Log::Write(Level level, const std::string& line) {
    if (auto* current = sink.load()) return current(level, line);
    static std::mutex mutex;
    std::lock_guard lock(mutex);
    const char* prefix = level == Level::Error ? "error: " : level == Level::Warning ? "warning: " : "";
    std::fprintf(stderr, "%s%s\n", prefix, line.c_str());
}

void FailAssertion(const char* condition, const char* file, int line) {
    std::string what = Join("assertion failed: ", condition, " (", file, ":", line, ")");
    DebugUtil::LogError(what);
    throw AssertionError(what);
}

}  // namespace Platform
