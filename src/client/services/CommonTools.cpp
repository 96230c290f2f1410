#include "client/services/CommonTools.h"

#include "client/services/LocalizeModule.h"
#include "config/local/GameConst.h"
#include "platform/system/Digest.h"
#include "platform/system/Format.h"

namespace QuarinGame::CommonTools {

using Platform::Format;

constexpr float secondsPerDay = 24 * 3600;

std::string MillisToDay(int64_t millis) {
    return Platform::FormatDate("yyyy.MM.dd", Platform::ToLocalDateTime(millis));
}
Platform::DateTime TimeStampToDateTime(int64_t ticks) {
    return Platform::ToLocalDateTime(ticks / ticksPerMilli);
}
int64_t DateTimeToTimeStamp(const Platform::DateTime& date) {
    return Platform::ToUniversalMillis(date) * ticksPerMilli;
}
// The time of day: seconds since local midnight, and the part of the day that has passed.
int64_t GetCurrentTimeSecond() { return static_cast<int64_t>(Platform::SecondsSinceMidnight()); }
float GetCurrentTimePercent() { return static_cast<float>(GetCurrentTimeSecond()) / secondsPerDay; }

std::string GetPlayerName(const std::string& name) {
    // The server gives new players a default name, such as "Detective100005". It is shown translated.
    const std::string prefix = GameConst::UNNAMED_PLAYER;
    auto number = name.starts_with(prefix) ? name.substr(prefix.size()) : "";
    bool isDefaultName = !number.empty() && number.find_first_not_of("0123456789") == number.npos;
    return isDefaultName ? LocalizeModule::GetString("profile.unnamed", {number}) : name;
}

std::string SecondToString(double seconds) {
    auto s = static_cast<int64_t>(seconds);
    return Format("{0:D2}:{1:D2}:{2:D2}", {s / 3600, s / 60 % 60, s % 60});
}
std::string SecondToStringMMSS(double seconds) {
    auto s = static_cast<int64_t>(seconds);
    return Format("{0:D2}:{1:D2}", {s / 60 % 60, s % 60});
}
// Formats the time for which the player still has an honorary title. A month has 30 days here. The English
// texts are keys of the language table.
std::string SecondToTitleString(double seconds) {
    auto hours = static_cast<int64_t>(seconds) / 3600, days = hours / 24;
    if (days < 30) return Format(LocalizeModule::GetString("{0}day {1}hour"), {days, hours % 24});
    return Format(LocalizeModule::GetString("{0}month {1}day {2}hour"), {days / 30, days % 30, hours % 24});
}

ENUM_GENDER GetGender(int32_t code) { return static_cast<ENUM_GENDER>(code); }
std::string GetGenderIcon(int32_t gender) {
    return GetGender(gender) == ENUM_GENDER::E_MALE ? "label_sex_1.png" : "label_sex_2.png";
}

std::string GetMd5Str1(const std::string& text) {
    return Platform::ToUpper(Platform::Md5Hex(text).substr(8, 16));  // a common short form: the middle half
}

// Icons with a web address must be downloaded. All others are sprites of the game.
bool IsNeedDownloadIcon(const std::string& iconName) {
    return iconName.find("http://") != iconName.npos || iconName.find("https://") != iconName.npos;
}

}  // namespace QuarinGame::CommonTools
