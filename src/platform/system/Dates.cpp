#include "platform/system/Dates.h"

#include <cstdio>
#include <ctime>

#include "platform/Clock.h"

namespace Platform {

// universalMillis: milliseconds since 1970, in UTC. toFields: localtime_r or gmtime_r.
static DateTime ToDateTime(int64_t universalMillis, std::tm* (*toFields)(const std::time_t*, std::tm*)) {
    int64_t seconds = universalMillis / 1000, millis = universalMillis % 1000;
    if (millis < 0) {  // before 1970
        millis += 1000;
        --seconds;
    }
    std::time_t time = seconds;
    std::tm t{};
    toFields(&time, &t);
    return {t.tm_year + 1900,        t.tm_mon + 1, t.tm_mday, t.tm_hour, t.tm_min, t.tm_sec,
            static_cast<int>(millis)};
}
DateTime ToLocalDateTime(int64_t universalMillis) { return ToDateTime(universalMillis, localtime_r); }
DateTime ToUtcDateTime(int64_t universalMillis) { return ToDateTime(universalMillis, gmtime_r); }

int64_t ToUniversalMillis(const DateTime& local) {
    std::tm t{};
    t.tm_year = local.year - 1900;
    t.tm_mon = local.month - 1;
    t.tm_mday = local.day;
    t.tm_hour = local.hour;
    t.tm_min = local.minute;
    t.tm_sec = local.second;
    t.tm_isdst = -1;  // mktime finds out whether summer time applies
    return static_cast<int64_t>(std::mktime(&t)) * 1000 + local.millisecond;
}

DateTime LocalNow() { return ToLocalDateTime(Clock::UniversalMillis()); }

double SecondsSinceMidnight() {
    auto now = LocalNow();
    return now.hour * 3600 + now.minute * 60 + now.second + now.millisecond / 1000.0;
}

std::string FormatDate(const std::string& format, const DateTime& d) {
    std::string text;
    for (size_t i = 0; i < format.size();) {
        char letter = format[i];
        size_t repeats = 1;  // the minimum number of digits: 2 for "MM"
        while (i + repeats < format.size() && format[i + repeats] == letter) ++repeats;
        int value = letter == 'y'   ? d.year
                    : letter == 'M' ? d.month
                    : letter == 'd' ? d.day
                    : letter == 'H' ? d.hour
                    : letter == 'm' ? d.minute
                    : letter == 's' ? d.second
                                    : -1;  // no placeholder: copied unchanged
        if (value < 0) {
            text.append(repeats, letter);
        } else {
            char digits[16];
            std::snprintf(digits, sizeof digits, "%0*d", static_cast<int>(repeats), value);
            text += digits;
        }
        i += repeats;
    }
    return text;
}

}  // namespace Platform
