#pragma once
#include "client/services/CommonTools.h"
#include "events/game/NetWorkEvents.h"

namespace QuarinGame {

// "2031-05-09 18:00:00 ~ 2031-05-16 18:00:00"
inline std::string TimeSpanOf(const ActivityBaseInfo& activity) {
    auto moment = [](int64_t millis) {
        return Platform::FormatDate("yyyy-MM-dd HH:mm:ss", CommonTools::TimeStampToDateTime(millis * 10000));
    };
    return moment(activity.starttime()) + " ~ " + moment(activity.endtime());
}

// The answer, an SCActivityDropResponse, reaches every window that shows an activity.
inline void AskForDetails(const ActivityBaseInfo& activity) {
    auto request = std::make_shared<CSActivityRequest>();
    request->set_id(activity.id());
    GameEvents::NetWorkEvents::SendMsg(request);
}

}  // namespace QuarinGame
