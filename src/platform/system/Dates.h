#pragma once
#include <cstdint>
#include <string>

namespace Platform {

// A moment as the player's clock on the wall shows it.
struct LocalDate {
    int year = 1970, month = 1, day = 1, hour = 0, minute = 0, second = 0, millisecond = 0;
    friend auto operator<=>(const LocalDate&, const LocalDate&) = default;
};

// With the zone's rules for that very moment.
LocalDate ToLocal(int64_t universalMillis);
int64_t ToUniversal(const LocalDate& date);
LocalDate LocalNow();
LocalDate ToUniversalDate(int64_t universalMillis);  // the same moment in Greenwich
double SecondsSinceMidnight();

// "yyyy", "MM", "dd", "HH", "mm", "ss", and "ms", which is minute and second. All else stays.
std::string FormatDate(const std::string& form, const LocalDate& date);

}  // namespace Platform
