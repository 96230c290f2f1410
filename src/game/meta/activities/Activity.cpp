#include "game/meta/activities/Activity.h"

#include "events/game/NetWorkEvents.h"
#include "platform/system/Dates.h"

namespace QuarinGame {

std::string TimeSpanText(const ActivityBaseInfo& activity) {
    auto text = [](int64_t millis) {
        return Platform::FormatDate("yyyy-MM-dd HH:mm:ss", Platform::ToLocalDateTime(millis));
    };
    return text(activity.starttime()) + " ~ " + text(activity.endtime());
}

void RequestDetails(const ActivityBaseInfo& activity) {
    auto request = std::make_shared<CSActivityRequest>();
    request->set_id(activity.id());
    GameEvents::NetWorkEvents::SendMsg(request);
}

}  // namespace QuarinGame
