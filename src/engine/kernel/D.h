#pragma once
#include <string_view>
#include <vector>

#include "platform/Log.h"

// Writes log lines about the configuration database. They can be switched off separately from other lines.
class D {
public:
    using Values = std::vector<Platform::FormatValue>;

    static inline bool OpenLog = true, OpenError = true;

    static void log(std::string_view format, const Values& paramList = {}) {
        if (OpenLog) DebugUtil::Log(Platform::Format(format, paramList));
    }
    static void error(std::string_view format, const Values& paramList = {}) {
        if (OpenError) DebugUtil::LogError(Platform::Format(format, paramList));
    }
};
