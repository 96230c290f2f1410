#pragma once
#include <cstdint>
#include <string>

namespace Platform {

// A date and time of day. In the device's time zone, unless it comes from ToUtcDateTime().
struct DateTime {
    int year = 1970, month = 1, day = 1, hour = 0, minute = 0, second = 0, millisecond = 0;
    friend auto operator<=>(const DateTime&, const DateTime&) = default;
};

// universalMillis: milliseconds since 1970, in UTC. The rules of the time zone are those for the given date.
DateTime ToLocalDateTime(int64_t universalMillis);
DateTime ToUtcDateTime(int64_t universalMillis);
int64_t ToUniversalMillis(const DateTime& local);
DateTime LocalNow();
double SecondsSinceMidnight();  // local time

// Replaces y, M, d, H, m and s by numbers. A repeated letter, as in "MM", pads them with zeros. There are no
// milliseconds: "ms" is minute and second. All other characters stay.
std::string FormatDate(const std::string& format, const DateTime& date);

}  // namespace Platform
