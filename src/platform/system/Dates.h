#pragma once
#include <cstdint>
#include <string>

namespace Platform {

// A date and time of day, normally in the device's time zone.
struct LocalDate {
    int year = 1970, month = 1, day = 1, hour = 0, minute = 0, second = 0, millisecond = 0;
    friend auto operator<=>(const LocalDate&, const LocalDate&) = default;
};

// These use the rules of the device's time zone for that date.
LocalDate ToLocal(int64_t universalMillis);
int64_t ToUniversal(const LocalDate& date);
LocalDate LocalNow();
LocalDate ToUniversalDate(int64_t universalMillis);  // the same moment in UTC
double SecondsSinceMidnight();

// Replaces y, M, d, H, m and s by numbers. A repeated letter, as in "MM", pads them with zeros. There are no
// milliseconds: "ms" is minute and second. All other characters stay.
std::string FormatDate(const std::string& form, const LocalDate& date);

}  // namespace Platform
