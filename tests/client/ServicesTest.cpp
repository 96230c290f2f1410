#include <gmock/gmock.h>

#include <cstdlib>

#include "client/player/GuidNewManager.h"
#include "client/services/CommonTools.h"
#include "client/session/HttpPingModule.h"
#include "client/session/LoadingSystem.h"
#include "events/game/LoadingEvents.h"
#include "net/Replies.h"
#include "platform/system/Digest.h"
#include "support/ErrorLines.h"

using namespace QuarinGame;
using testing::ElementsAre;

namespace {

TEST(Guide, OpensWhatItHasReached) {
    struct {
        int32_t mask, group;
        bool open;
    } cases[] = {{0, 0, false},        {0x1FFFE, 0, false}, {0x1FFFE, 5, true}, {0x1FFFF, 20, true},
                 {131072, 3, true},    {8, 35, true},       {8, 4, false},      {int32_t(0x8001FFFF), 20, false},
                 {int32_t(0x80000000), 31, true}};
    for (auto& c : cases) {
        GuidNewManager::Instance().SyncProgress(c.mask);
        EXPECT_EQ(GuidNewManager::Instance().GetProgressByIndex(c.group), c.open) << c.mask << " " << c.group;
    }
}

// In summer the clocks stand an hour later, and each moment goes by its own rule.
TEST(Dates, KeepToTheSummerTimeOfTheirDay) {
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    tzset();
    for (int64_t millis : {1'784'116'800'000, 1'768'478'400'000}) {  // noon in Greenwich: 15 July, 15 January
        auto date = CommonTools::TimeStampToDateTime(millis * 10000);
        EXPECT_EQ(date.hour, date.month == 7 ? 14 : 13);
        EXPECT_EQ(CommonTools::DateTimeToTimeStamp(date), millis * 10000);
    }
}

struct Listener : Platform::Object {
    std::vector<std::string> heard;
    void OnFriend(const std::shared_ptr<const SCFriendNoticeResponse>& notice) {
        heard.push_back("friend " + std::to_string(notice->point()));
    }
    void OnMail(const std::shared_ptr<const SCEmailChangeNotice>&) { heard.push_back("mail"); }
};

TEST(Ping, HandsOnWhatCanBeReadInItsOrder) {
    auto listener = Platform::Make<Listener>();
    EngineCore::Replies::Listen<&Listener::OnFriend>(listener.Get());
    EngineCore::Replies::Listen<&Listener::OnMail>(listener.Get());
    auto reply = std::make_shared<SCPingResponse>();
    auto push = [&](int32_t id, const std::string& data) {
        auto* entry = reply->add_content();
        entry->set_msgid(id);
        entry->set_data(data);
    };
    SCFriendNoticeResponse news;
    news.set_point(2);
    push(2324, "no base 64!");
    push(2324, Platform::ToBase64("\x08"));
    push(99999, "");
    push(2324, Platform::ToBase64(news.SerializeAsString()));
    push(2207, "");
    for (auto* why : {"2324", "ping", "99999"}) ExpectErrorLine(why);
    Platform::Make<HttpPingModule>()->Unpack(reply);
    EXPECT_THAT(listener->heard, ElementsAre("friend 2", "mail"));
}

TEST(LoadingBar, HoldsUntilTheNextStageIsReleased) {
    auto loading = Platform::Make<LoadingSystem>(LoadingData{{2, 3, 1}, {0.4f, 0.9f, 1}, {true, false, false}});
    auto run = [&](float seconds) {
        bool goesOn = true;
        for (float t = 0; t < seconds - 0.001f; t += 0.125f) goesOn = loading->UpdateLoading(0.125f);
        return goesOn;
    };
    auto& release = GameEvents::UIEvents::UI_Loading_Event::OnLoadingState;
    run(10);
    EXPECT_NEAR(loading->TimeSection(), 0.4f, 0.03f);
    release(2, true);  // earlier than its turn
    release(7, true);  // a stage that this one lacks
    run(10);
    EXPECT_NEAR(loading->TimeSection(), 0.4f, 0.03f);
    release(1, true);
    EXPECT_TRUE(run(3.75f));
    EXPECT_FALSE(run(0.5f));
}

}  // namespace
