#pragma once
#include <cstdint>
#include <string>

#include "platform/system/Dates.h"

namespace QuarinGame {

enum class ENUM_GENDER { E_NONE, E_MALE, E_FEMALE };

// Times, durations and small texts that many windows show.
namespace CommonTools {

// A server's milliseconds times 10000 (ticks of 100 ns since 1970), as the player's clock shows that moment.
Platform::LocalDate TimeStampToDateTime(int64_t ticks);
std::string TimeStampToDay(int64_t ticks);  // 2031.05.09
int64_t DateTimeToTimeStamp(const Platform::LocalDate& date);
int64_t GetCurrentTimeSecond();  // since local midnight
float GetCurrentTimePercent();   // of the day

// By the name that the server gives: whoever hasn't named himself yet has one in each language.
std::string GetPlayerName(const std::string& name);

std::string SecondToString(double seconds);       // 01:02:05; the hours go on past 24
std::string SecondToStringMMSS(double seconds);   // 02:05; whole hours are dropped
std::string SecondToTitleString(double seconds);  // 2month 5day 2hour

ENUM_GENDER GetGender(int32_t code);  // as the server sends it
std::string GetGenderIcon(int32_t gender);
std::string GetMd5Str1(const std::string& text);       // 16 figures, to compare addresses
bool IsNeedDownloadIcon(const std::string& iconName);  // a web address, not a sprite

}  // namespace CommonTools
}  // namespace QuarinGame
