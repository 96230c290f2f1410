#include "Answers.h"
#include "Player.h"

namespace Server {

namespace {

void TellSetting(const CSGetServiceConfigSingleRequest& request, SCGetServiceConfigSingleResponse& reply) {
    if (request.key() == "SYS_VERSION") reply.set_value("1.0.0");
}

// Titles and texts are keys of the client's language table.
void ListNotices(const CSNoticeListRequest& request, SCNoticeListResponse& reply) {
    constexpr int32_t text = 2;
    constexpr int64_t published[] = {1'797'768'000'000, 1'797'940'800'000};  // 20 and 22 December 2026
    if (request.type() && request.type() != text) return;
    for (int number : {1, 2}) {
        auto* notice = reply.add_notices();
        notice->set_id(number);
        notice->set_type(text);
        notice->set_title("notice_title_" + std::to_string(number));
        notice->set_content("notice_text_" + std::to_string(number));
        notice->set_starttime(published[number - 1]);
        notice->set_endtime(Now() + 30 * dayMillis);
        notice->set_updatetime(number);
    }
}

void Ping(Player& player, const CSPingRequest&, SCPingResponse& reply) {
    reply.mutable_content()->Swap(player.state.mutable_pushes());
    reply.set_count(reply.content_size());
}

const Answers service{TellSetting, ListNotices, Ping};

}  // namespace

}  // namespace Server
