#include "Handlers.h"
#include "Player.h"
#include "Tables.h"
#include "config/tables/ServiceTables.h"

namespace Server {

namespace {

void GetSetting(const CSGetServiceConfigSingleRequest& request, SCGetServiceConfigSingleResponse& reply) {
    if (request.key() == "SYS_VERSION") reply.set_value("1.0.0");
}

// Titles and texts are keys of the client's language table.
void ListNotices(const CSNoticeListRequest& request, SCNoticeListResponse& reply) {
    constexpr int32_t all = 0, picture = 1, text = 2;
    for (auto* row : ConfNotice::Array()) {
        int32_t type = row->picture.empty() ? text : picture;
        if (request.type() != all && request.type() != type) continue;
        auto* notice = reply.add_notices();
        notice->set_id(row->id);
        notice->set_type(type);
        notice->set_picture(row->picture);
        notice->set_title(row->title);
        notice->set_content(row->content);
        notice->set_starttime(ParseTime(row->startTime));
        notice->set_endtime(Now() + 30 * dayMillis);
        notice->set_updatetime(row->id);
    }
}

void Ping(Player& player, const CSPingRequest&, SCPingResponse& reply) {
    reply.mutable_content()->Swap(player.state.mutable_pushes());
    reply.set_count(reply.content_size());
}

const Handlers registration{GetSetting, ListNotices, Ping};

}  // namespace

}  // namespace Server
