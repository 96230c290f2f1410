#pragma once
#include <cstdint>
#include <string>

#include "platform/system/Dates.h"

namespace QuarinGame {

enum class ENUM_GENDER { E_NONE, E_MALE, E_FEMALE };

// Conversions and texts that several windows need.
namespace CommonTools {

// The server sends times in milliseconds since 1970. Returns the local day, such as "2031.05.09".
std::string MillisToDay(int64_t millis);

// Convert between local time and ticks since 1970.
constexpr int64_t ticksPerMilli = 10'000;  // A tick is 100 ns.
Platform::DateTime TimeStampToDateTime(int64_t ticks);
int64_t DateTimeToTimeStamp(const Platform::DateTime& date);

int64_t GetCurrentTimeSecond();  // since local midnight
float GetCurrentTimePercent();   // the part of the day that has passed, from 0 to 1

// Translates the default name that the server gives to new players. Other names are returned unchanged.
std::string GetPlayerName(const std::string& name);

std::string SecondToString(double seconds);       // "01:02:05"; hours can exceed 24
std::string SecondToStringMMSS(double seconds);   // "02:05"; without the hours
std::string SecondToTitleString(double seconds);  // "2month 5day 2hour"

ENUM_GENDER GetGender(int32_t code);  // from the server's value
std::string GetGenderIcon(int32_t gender);
std::string GetMd5Str1(const std::string& text);       // the middle 16 of the 32 hexadecimal digits
bool IsNeedDownloadIcon(const std::string& iconName);  // whether it is a web address and no sprite name

}  // namespace CommonTools
}  // namespace QuarinGame
