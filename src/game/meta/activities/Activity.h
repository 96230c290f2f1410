#pragma once
#include "client/services/CommonTools.h"
#include "client/services/LocalizeModule.h"
#include "events/game/NetWorkEvents.h"

namespace QuarinGame {

// "9 May – 15 May" for what ends with the 15th, each year anew.
inline std::string TimeSpanOf(const ActivityBaseInfo& activity) {
    auto day = [](int64_t millis) {
        auto date = CommonTools::TimeStampToDateTime(millis * 10000);
        return LocalizeModule::GetString("date.month." + std::to_string(date.month), {date.day});
    };
    return LocalizeModule::GetString("date.span", {day(activity.starttime()), day(activity.endtime() - 1)});
}

// The answer, an SCActivityDropResponse, reaches every window that shows an activity.
inline void AskForDetails(const ActivityBaseInfo& activity) {
    auto request = std::make_shared<CSActivityRequest>();
    request->set_id(activity.id());
    GameEvents::NetWorkEvents::SendMsg(request);
}

}  // namespace QuarinGame
