#include <gmock/gmock.h>

#include <cstdlib>
#include <set>

#include "client/GameHooks.h"
#include "client/player/GuidNewManager.h"
#include "client/player/PlayerInfo.h"
#include "client/player/VitManager.h"
#include "client/services/CommonHelper.h"
#include "client/services/CommonTools.h"
#include "client/services/LocalizeModule.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/services/UserBehaviorStatisticsModules.h"
#include "client/session/HttpPingModule.h"
#include "client/session/LoadingSystem.h"
#include "config/db/SQLiteHelper.h"
#include "config/local/GameConst.h"
#include "engine/kernel/TimeModule.h"
#include "events/UIEvent.h"
#include "events/game/GameEntryEvents.h"
#include "events/game/LoadingEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/PopUpData.h"
#include "net/Replies.h"
#include "platform/system/Dates.h"
#include "platform/system/Digest.h"
#include "platform/system/Services.h"
#include "protocol/MessageCatalogue.h"
#include "support/ErrorLines.h"
#include "support/Receive.h"
#include "support/TablesFile.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

using namespace QuarinGame;
using testing::ElementsAre;

namespace {

// The tutorial consists of groups of steps, 0 to 16. The player's progress is a bit mask of completed groups.
TEST(TutorialProgress, HasABitForEachCompletedGroup) {
    struct {
        int32_t progress, group;
        bool isCompleted;
    } cases[] = {{0, 0, false},
                 {1 << 3, 3, true},
                 {1 << 3, 4, false},
                 {1 << 3, 35, true},   // Unknown groups share the bits of others: 35 - 32 = 3.
                 {0x1FFFE, 0, false},  // all groups but 0
                 {0x1FFFE, 5, true},
                 {0x1FFFF, 20, true},  // The tutorial is finished, so any group counts as completed.
                 {0x20000, 3, true},   // Higher numbers also mean that it is finished.
                 // Negative numbers never mean that the tutorial is finished.
                 {int32_t(0x8001FFFF), 20, false},
                 {int32_t(0x80000000), 31, true}};  // the bit of group 31
    for (auto& c : cases) {
        GuidNewManager::Instance().SyncProgress(c.progress);
        EXPECT_EQ(GuidNewManager::Instance().GetProgressByIndex(c.group), c.isCompleted)
            << "progress " << c.progress << ", group " << c.group;
    }
}

TEST(TutorialProgress, IsSavedAfterEachGroupDespiteLostRequests) {
    AtStart::RunAll();
    std::string saved;
    GameEvents::NetWorkEvents::SendAsyncMsg =
        Platform::Bind([&](const GameEvents::NetWorkEvents::Request& request) {
            if (auto* update = dynamic_cast<const CSPlayerGuildUpdateRequest*>(request.get()))
                saved = update->guild();  // the progress; "guild" stands for "guide"
        });
    GuidNewManager::Instance().SyncProgress(1 << 3);
    GuidNewManager::Instance().CompleteGroup(4);
    EXPECT_EQ(saved, std::to_string((1 << 3) + (1 << 4)));
    namespace MessageDefine = EngineCore::MessageDefine;
    for (int32_t lost : {MessageDefine::CSPlayerGuildUpdateRequest, MessageDefine::CSPingRequest}) {
        saved.clear();
        GameEvents::NetWorkEvents::OnReconnected({lost});
        EXPECT_EQ(saved.empty(), lost == MessageDefine::CSPingRequest) << "must repeat only its own request";
    }
}

TEST(Texts, AreInTheLanguageOfTheSystem) {
    TablesFile tables;
    tables.Add(ConfLanguage{.id = "greeting", .Chinese = "你好，{0}", .English = "Hello, {0}"});
    tables.Add(ConfLanguage{.id = "bye", .Chinese = "再见", .English = "Goodbye"});
    SQLiteHelper::Initialize(tables.Path());
    for (auto* change : {"alter table conf_Language add german text",
                         "update conf_Language set german = 'Hallo, {0}' where id = 'greeting'"})
        ASSERT_TRUE(SQLiteHelper::ExecuteQuery(change));
    struct {
        const char *locale, *greeting;
    } cases[] = {{"zh_CN.UTF-8", "你好，Ada"},
                 {"zh_SG", "你好，Ada"},
                 {"de_AT.UTF-8", "Hallo, Ada"},
                 // Languages without a column, such as traditional Chinese, use English.
                 {"zh_TW.UTF-8", "Hello, Ada"},
                 {"fr_FR", "Hello, Ada"}};
    EXPECT_EQ(LocalizeModule::GetString("greeting"), "greeting")
        << "must return the key while the module doesn't exist";
    auto module = Platform::Make<LocalizeModule>();
    for (auto& c : cases) {
        setenv("LC_ALL", c.locale, 1);
        LocalizeModule::InitLocalizeLanguage();
        EXPECT_EQ(LocalizeModule::GetString("greeting", {"Ada"}), c.greeting) << c.locale;
    }
    EXPECT_EQ(LocalizeModule::GetString("greeting"), "Hello, {0}")
        << "must keep the placeholder if there is no value for it";
    setenv("LC_ALL", "de_DE", 1);
    LocalizeModule::InitLocalizeLanguage();
    EXPECT_EQ(LocalizeModule::GetString("bye"), "") << "must be empty without a German translation";
    EXPECT_EQ(LocalizeModule::GetString("bye", {"Ada"}), "");
    EXPECT_EQ(LocalizeModule::GetString("{0} boats", {"3"}), "{0} boats") << "must not change an unknown key";
}

// The server names a new player "Detective" with a number.
TEST(PlayerNames, AreTranslatedIfTheServerHasGivenThem) {
    TablesFile tables;
    tables.Add(ConfLanguage{.id = "profile.unnamed", .Chinese = "侦探{0}", .English = "Detective{0}"});
    SQLiteHelper::Initialize(tables.Path());
    setenv("LC_ALL", "zh_CN", 1);
    auto module = Platform::Make<LocalizeModule>();
    struct {
        const char *storedName, *shownName;
    } cases[] = {{"Detective100005", "侦探100005"},
                 {"Detective", "Detective"},
                 {"Detective 7up", "Detective 7up"},
                 {"Ada", "Ada"}};
    for (auto& c : cases) EXPECT_EQ(CommonTools::GetPlayerName(c.storedName), c.shownName);
}

// The server's replies have a status code. A code is an error if the table has an errorStr for it, which goes
// to the log. If there is a popStr, the player sees it in a dialog. Blank texts don't count.
TEST(StatusCodes, AreErrorsIfTheTableHasAnErrorText) {
    using MsgStatusCodeUtil::VIT_OUT;  // not enough energy: opens its own dialog
    TablesFile tables;
    tables.Add(ConfMsgCode{.id = 1, .errorStr = "error 1"});
    tables.Add(ConfMsgCode{.id = 2, .errorStr = " ", .popStr = "message 2"});
    tables.Add(ConfMsgCode{.id = 3, .errorStr = " ", .popStr = " "});
    tables.Add(ConfMsgCode{.id = -3, .errorStr = "error -3", .popStr = "message -3"});
    tables.Add(ConfMsgCode{.id = VIT_OUT, .errorStr = "no energy", .popStr = "not shown"});
    SQLiteHelper::Initialize(tables.Path());
    std::string message;
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam = Platform::Bind(
        [&](const EngineCore::OpenUIParams& params) { message = params.Param.Shared<PopUpData>()->content; });
    struct {
        int32_t code;
        bool isError;
        const char *logLine, *message;
    } cases[] = {{0, false, "", ""},  // not in the table
                 {1, true, "error 1", ""},
                 {2, false, "", "message 2"},
                 {3, false, "", ""},
                 {-3, true, "error -3", "message -3"},
                 {VIT_OUT, true, "no energy", "UI_ENERGY_buy"}};  // the text of the energy dialog
    for (auto& c : cases) {
        message.clear();
        if (*c.logLine) ExpectErrorLine(c.logLine);
        EXPECT_EQ(MsgStatusCodeUtil::OnError(c.code), c.isError) << c.code;
        EXPECT_EQ(message, c.message) << c.code;
    }
    EXPECT_FALSE(MsgStatusCodeUtil::OnError(SCIdentifyCheckRepsonse()))
        << "a reply without a status must count as a success";
}

// A scene is a search, a jigsaw or a comic. Its id, divided by 10000, tells which.
TEST(Scenes, OpenTheStartWindowOfTheirKind) {
    std::string opened;
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam =
        Platform::Bind([&](const EngineCore::OpenUIParams& params) { opened = params.UIName; });
    GameHooks::Story::OpenIntroComic = Platform::Bind([&](int64_t) { opened = "intro comic"; });
    GameHooks::Story::OpenComicPuzzle = Platform::Bind([&](int64_t) { opened = "comic puzzle"; });
    GameHooks::Story::OpenSearchStart =
        Platform::Bind([&](int64_t, const Platform::Weak<ChapterInfo>&) { opened = "search"; });
    struct {
        int64_t scene;
        const char* window;
    } cases[] = {{19999, "search"},
                 {20000, UIDefine::UI_ENTER_JIGSAW},
                 {29999, UIDefine::UI_ENTER_JIGSAW},
                 {30000, "comic puzzle"},
                 {40000, "intro comic"},
                 {50000, "search"}};  // an unknown kind
    for (auto& c : cases) {
        CommonHelper::OpenEnterGameSceneUI(c.scene, {});
        EXPECT_EQ(opened, c.window) << c.scene;
    }
}

TEST(PlayerRecord, NotifiesListenersBeforeABalanceChanges) {
    struct {
        int32_t before, after, stored;  // stored: what the player record has during the event
    } event;
    auto player = Platform::Make<PlayerInfo>(7);
    player->SetCoin(20);
    // This event updates the coins on the main screen. "Reflash" stands for "refresh".
    GameEvents::UIEvents::UI_GameEntry_Event::OnReflashCoin +=
        Platform::Bind([&](int32_t before, int32_t after) {
            event = {before, after, player->Coin()};
        });
    player->ChangeCoin(30);
    EXPECT_EQ(event.before, 20);
    EXPECT_EQ(event.after, 50);
    EXPECT_EQ(event.stored, 20);
    EXPECT_EQ(player->Coin(), 50);
}

TEST(PlayerRecord, CountsEachProp) {
    constexpr int64_t magnifier = 1001, coffee = 1002, notebook = 1003;
    auto player = Platform::Make<PlayerInfo>(7);
    player->SetBagInfos({{magnifier, 2}, {coffee, 1}, {magnifier, 3}});
    player->AddSingleBagInfo(coffee, 4);
    EXPECT_EQ(player->GetBagInfosByID(magnifier)->count, 2 + 3);
    EXPECT_EQ(player->GetBagInfosByID(coffee)->count, 1 + 4);
    EXPECT_FALSE(player->GetBagInfosByID(notebook));
}

TEST(PlayerRecord, ListsTheBestOfficersFirst) {
    struct {
        int id, quality, level;
    } officers[] = {{1, 2, 1}, {2, 4, 1}, {3, 2, 5}, {4, 2, 1}};
    TablesFile tables;
    std::vector<PlayerInfo::Officer> employed;
    for (auto& o : officers) {
        tables.Add(ConfOfficer{.id = o.id, .quality = o.quality});
        auto officer = std::make_shared<OfficerInfo>();
        officer->set_officerid(o.id);
        officer->set_level(o.level);
        employed.push_back(officer);
    }
    SQLiteHelper::Initialize(tables.Path());
    auto player = Platform::Make<PlayerInfo>(7);
    player->SetOfficerInfos(employed);
    std::vector<int64_t> ids;
    for (auto& officer : player->Officer_infos()) ids.push_back(officer->officerid());
    EXPECT_THAT(ids, ElementsAre(2, 3, 1, 4)) << "must be sorted by quality, then by level";
}

// Daylight saving time depends on the converted date, not on the current one.
TEST(Dates, UseTheTimeZoneOffsetOfTheirDay) {
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    tzset();
    using CommonTools::ticksPerMilli;
    constexpr int64_t january = 1'768'478'400'000 * ticksPerMilli;  // 15 January, 12:00 UTC
    constexpr int64_t july = 1'784'116'800'000 * ticksPerMilli;     // 15 July, 12:00 UTC
    EXPECT_EQ(CommonTools::TimeStampToDateTime(january).hour, 13);
    EXPECT_EQ(CommonTools::TimeStampToDateTime(july).hour, 14);
    for (int64_t ticks : {january, july})
        EXPECT_EQ(CommonTools::DateTimeToTimeStamp(CommonTools::TimeStampToDateTime(ticks)), ticks);
}

// The server sends the milliseconds in which the player regains one point of energy. The client waits one
// second longer, and at least one second, because it divides by this time.
TEST(Energy, HasAPositivePeriodForAnyServerValue) {
    struct {
        int64_t serverMillis, clientSeconds;
    } cases[] = {{300'000, 301}, {1000, 2}, {999, 1}, {0, 1}, {-1000, 1}, {-90'000, 1}};
    for (auto& c : cases) {
        VitManager::Instance().SetLastAddVitTime(c.serverMillis, /*secondsSinceLastPoint=*/7);
        EXPECT_EQ(CommonData::MillisRecoverOneVit, c.clientSeconds)  // in seconds, despite its name
            << c.serverMillis;
    }
}

TEST(Durations, AreFormatted) {
    EXPECT_EQ(CommonTools::SecondToString(3725.9), "01:02:05");
    EXPECT_EQ(CommonTools::SecondToString(25 * 3600), "25:00:00");
    EXPECT_EQ(CommonTools::SecondToStringMMSS(3725), "02:05");
    // How long the player still has an honorary title. Here, a month has 30 days.
    EXPECT_EQ(CommonTools::SecondToTitleString((5 * 24 + 3) * 3600), "5day 3hour");
    EXPECT_EQ(CommonTools::SecondToTitleString((65 * 24 + 2) * 3600), "2month 5day 2hour");
}

TEST(Digests, AreTheMiddleOfTheMd5Sum) {
    EXPECT_EQ(CommonTools::GetMd5Str1("abc"), "3CD24FB0D6963F7D");  // of 90015098 3CD24FB0D6963F7D 28E17F72
}

// An analytics service that records its last event, without the parameters that all events have. The service
// "attribution" fails for the event bag_in.
struct Recorder : Platform::AnalyticsService {
    static inline std::map<std::string, std::string> events;  // by the name of the service
    std::string name;
    explicit Recorder(std::string name) : name(std::move(name)) {}
    void Event(const std::string& event, const Texts& texts) override {
        if (event == "bag_in" && name == "attribution") throw std::runtime_error("unavailable");
        const std::set<std::string> commonParameters{"player_id", "operating_sys", "device_model",
                                                     "game_version"};
        auto& line = events[name] = event;
        for (auto& [key, value] : texts)
            if (!commonParameters.contains(key)) line += " " + key + "=" + value;
    }
};

TEST(Analytics, SendsEventsUnderTheNamesOfEachService) {
    setenv("QUARIN_ANALYTICS_KEY", "key", 1);
    for (auto* name : {"attribution", "social", "analytics"})
        Platform::AnalyticsService::Use(name, std::make_unique<Recorder>(name));
    // The service "social" only gets events if there is a social network.
    struct SocialNetwork : Platform::SocialService {
        bool IsInitialised() const override { return false; }  // unlike the placeholder for a missing one
    };
    Platform::SocialService::Use(std::make_unique<SocialNetwork>());
    auto module = Platform::Make<UserBehaviorStatisticsModules>();
    module->Start();
    LogEvent(UBSEventKeyName::Purchased, 4.5f,
             UBSParams{{UBSParamKeyName::Currency, "USD"}, {UBSParamKeyName::ContentID, "p1"}});
    EXPECT_EQ(Recorder::events["attribution"], "af_purchase af_content_id=p1 af_currency=USD af_revenue=4.5");
    EXPECT_EQ(Recorder::events["social"],
              "fb_mobile_purchase fb_content_id=p1 fb_currency=USD _valueToSum=4.5");
    // This service gets each value together with its name.
    EXPECT_EQ(Recorder::events["analytics"],
              "Purchased ContentID=[ContentID, p1] Currency=[Currency, USD] Purchased=4.5");
    ExpectErrorLine("UBS ERROR LogEvent");
    LogEvent(UBSEventKeyName::bag_in, 1);
    EXPECT_EQ(Recorder::events["social"], "bag_in _valueToSum=1")
        << "this service must get the event although the first one has failed";
}

// The server can't send messages on its own. It adds them to its reply to the client's next ping.
struct PushMessageListener : Platform::Object {
    std::vector<std::string> messages;
    void OnFriend(const std::shared_ptr<const SCFriendNoticeResponse>& notice) {
        messages.push_back("friend " + std::to_string(notice->point()));
    }
    void OnMail(const std::shared_ptr<const SCEmailChangeNotice>&) { messages.push_back("mail"); }
};

TEST(PingReply, DeliversItsValidMessagesInOrder) {
    auto listener = Platform::Make<PushMessageListener>();
    EngineCore::Replies::Listen<&PushMessageListener::OnFriend>(listener.Get());
    EngineCore::Replies::Listen<&PushMessageListener::OnMail>(listener.Get());
    auto reply = std::make_shared<SCPingResponse>();
    auto push = [&](int32_t id, const std::string& data) {
        auto* entry = reply->add_content();
        entry->set_msgid(id);
        entry->set_data(data);
    };
    SCFriendNoticeResponse friendNotice;
    friendNotice.set_point(2);  // any number; the listener adds it to its text
    constexpr int32_t friendId = 2324, mailId = 2207, unknownId = 99999;  // message ids
    push(friendId, "no base 64!");
    ExpectErrorLine("2324");
    push(friendId, Platform::ToBase64("\x08"));  // an incomplete message
    ExpectErrorLine("invalid SCFriendNoticeResponse");
    push(unknownId, "");
    ExpectErrorLine("99999");

    push(friendId, Platform::ToBase64(friendNotice.SerializeAsString()));
    push(mailId, "");
    Platform::Make<HttpPingModule>()->HandlePushMessages(reply);
    EXPECT_THAT(listener->messages, ElementsAre("friend 2", "mail"));
}

// The bar of a loading screen moves in stages. Each begins only when the loading code has released it.
TEST(LoadingBar, StopsUntilTheNextStageIsReleased) {
    auto loading = Platform::Make<LoadingSystem>(
        LoadingData{.m_time = {2, 3, 1},                // seconds that each stage takes
                    .m_progress = {0.4f, 0.9f, 1},      // filled part of the bar after each stage
                    .m_state = {true, false, false}});  // whether each stage is released
    // Returns false if the last stage has ended.
    auto run = [&](float seconds) {
        bool isLoading = true;
        for (float t = 0; t < seconds - 0.001f; t += 0.125f) isLoading = loading->UpdateLoading(0.125f);
        return isLoading;
    };
    auto& release = GameEvents::UIEvents::UI_Loading_Event::OnLoadingState;
    run(10);
    EXPECT_NEAR(loading->TimeSection(), 0.4f, 0.03f) << "must stop at the end of stage 0";
    release(/*stage=*/2, true);  // This has no effect until stage 1 is released.
    release(/*stage=*/7, true);  // This stage doesn't exist.
    run(10);
    EXPECT_NEAR(loading->TimeSection(), 0.4f, 0.03f) << "must still wait for stage 1";
    release(/*stage=*/1, true);
    // Stages 1 and 2 take 3 + 1 s.
    EXPECT_TRUE(run(3.75f));
    EXPECT_FALSE(run(0.5f));
}

}  // namespace
