#include "game/meta/activities/Activity.h"

#include "client/services/LocalizeModule.h"
#include "events/UIEvent.h"
#include "events/game/NetWorkEvents.h"
#include "platform/system/Dates.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using Platform::LocalDate;

std::string TimeSpanOf(const ActivityBaseInfo& activity) {
    auto start = activity.starttime(), end = activity.endtime();
    auto yearOf = [](int64_t millis) { return Platform::ToLocal(millis).year; };
    int thisYear = Platform::LocalNow().year;
    bool namesYears = yearOf(start) != thisYear || yearOf(end - 1) != thisYear;

    auto day = [&](const LocalDate& date) {
        auto text = LocalizeModule::GetString("date.month." + std::to_string(date.month), {date.day});
        return namesYears ? LocalizeModule::GetString("date.year", {text, date.year}) : text;
    };
    auto moment = [&](int64_t millis, int64_t otherwise) {
        auto date = Platform::ToLocal(millis);
        if (date.hour == 0 && date.minute == 0) return day(Platform::ToLocal(otherwise));
        return LocalizeModule::GetString("date.hour", {day(date), Platform::FormatDate("HH:mm", date)});
    };
    return LocalizeModule::GetString("date.span", {moment(start, start), moment(end, end - 1)});
}

void AskForDetails(const ActivityBaseInfo& activity) {
    auto request = std::make_shared<CSActivityRequest>();
    request->set_id(activity.id());
    GameEvents::NetWorkEvents::SendMsg(request);
}

void LeadBackToStrip(EngineCore::UILogicBase& window) {
    window.CloseFrame();
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent(UIDefine::UI_ACTIVITY);
}

}  // namespace QuarinGame
