#include <gmock/gmock.h>

#include <cstdlib>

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
#include "support/ErrorLines.h"
#include "support/Receive.h"
#include "support/TablesFile.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

using namespace QuarinGame;
using testing::ElementsAre;

namespace {

TEST(TutorialProgress, UnlocksCompletedGroups) {
    struct {
        int32_t mask, group;
        bool open;
    } cases[] = {{0, 0, false},
                 {0x1FFFE, 0, false},
                 {0x1FFFE, 5, true},
                 {0x1FFFF, 20, true},
                 {131072, 3, true},
                 {8, 35, true},
                 {8, 4, false},
                 {int32_t(0x8001FFFF), 20, false},
                 {int32_t(0x80000000), 31, true}};
    for (auto& c : cases) {
        GuidNewManager::Instance().SyncProgress(c.mask);
        EXPECT_EQ(GuidNewManager::Instance().GetProgressByIndex(c.group), c.open) << c.mask << " " << c.group;
    }
}

TEST(TutorialProgress, SavesItsProgressAfterEachGroup) {
    std::string saved;
    GameEvents::NetWorkEvents::SendAsyncMsg =
        Platform::Bind(nullptr, [&](const GameEvents::NetWorkEvents::Request& request) {
            if (auto* mask = dynamic_cast<const CSPlayerGuildUpdateRequest*>(request.get()))
                saved = mask->guild();
        });
    GuidNewManager::Instance().SyncProgress(8);
    GuidNewManager::Instance().CompleteGroup(4);
    EXPECT_EQ(saved, "24");
}

TEST(Texts, AreInTheLanguageOfTheSystem) {
    TablesFile tables;
    tables.Add(ConfLanguage{.id = "greeting", .Chinese = "你好，{0}", .English = "Hello, {0}"});
    tables.Add(ConfLanguage{.id = "bye", .Chinese = "再见", .English = "Goodbye"});
    SQLiteHelper::Initialize(tables.Path());
    for (auto* change : {"alter table conf_Language add german text",
                         "update conf_Language set german = 'Hallo, {0}' where id = 'greeting'"})
        SQLiteHelper::ExecuteQuery(change)->Read();
    struct {
        const char *system, *text;
    } cases[] = {{"zh_CN.UTF-8", "你好，Ada"},
                 {"de_AT.UTF-8", "Hallo, Ada"},
                 {"zh_SG", "你好，Ada"},
                 {"zh_TW.UTF-8", "Hello, Ada"},
                 {"fr_FR", "Hello, Ada"}};
    EXPECT_EQ(LocalizeModule::GetString("greeting"), "greeting") << "the module doesn't exist yet";
    auto module = Platform::Make<LocalizeModule>();
    for (auto& c : cases) {
        setenv("LC_ALL", c.system, 1);
        LocalizeModule::InitLocalizeLanguage();
        EXPECT_EQ(LocalizeModule::GetString("greeting", {"Ada"}), c.text) << c.system;
    }
    EXPECT_EQ(LocalizeModule::GetString("greeting"), "Hello, {0}");
    setenv("LC_ALL", "de_DE", 1);
    LocalizeModule::InitLocalizeLanguage();
    EXPECT_EQ(LocalizeModule::GetString("bye"), "") << "its German cell is NULL";
    EXPECT_EQ(LocalizeModule::GetString("bye", {"Ada"}), "");
    EXPECT_EQ(LocalizeModule::GetString("{0} boats", {"3"}), "{0} boats") << "no such key";
}

TEST(Names, OfNewPlayersAreTranslated) {
    TablesFile tables;
    tables.Add(ConfLanguage{.id = "profile.unnamed", .Chinese = "侦探{0}", .English = "Detective{0}"});
    SQLiteHelper::Initialize(tables.Path());
    setenv("LC_ALL", "zh_CN", 1);
    auto module = Platform::Make<LocalizeModule>();
    struct {
        const char *given, *shown;
    } cases[] = {{"Detective100005", "侦探100005"},
                 {"Detective", "Detective"},
                 {"Detective 7up", "Detective 7up"},
                 {"Ada", "Ada"}};
    for (auto& c : cases) EXPECT_EQ(CommonTools::GetPlayerName(c.given), c.shown);
}

TEST(StatusCodes, AreErrorsIfTheirRowHasAnErrorText) {
    TablesFile tables;
    tables.Add(ConfMsgCode{.id = 1, .errorStr = "it broke"});
    tables.Add(ConfMsgCode{.id = 2, .errorStr = " ", .popStr = "well done"});
    tables.Add(ConfMsgCode{.id = 3, .errorStr = " ", .popStr = " "});
    tables.Add(ConfMsgCode{.id = 7, .errorStr = "too tired", .popStr = "never shown"});
    tables.Add(ConfMsgCode{.id = -3, .errorStr = "who is it", .popStr = "sign in"});
    SQLiteHelper::Initialize(tables.Path());
    std::string message;
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam = Platform::Bind(
        nullptr,
        [&](const EngineCore::OpenUIParams& params) { message = params.Param.Shared<PopUpData>()->content; });
    struct {
        int32_t code;
        bool isError;
        const char *line, *message;
    } cases[] = {{0, false, "", ""},
                 {1, true, "it broke", ""},
                 {2, false, "", "well done"},
                 {3, false, "", ""},
                 {7, true, "too tired", "UI_ENERGY_buy"},
                 {-3, true, "who is it", "sign in"}};
    for (auto& c : cases) {
        message.clear();
        if (*c.line) ExpectErrorLine(c.line);
        EXPECT_EQ(MsgStatusCodeUtil::OnError(c.code), c.isError) << c.code;
        EXPECT_EQ(message, c.message) << c.code;
    }
    EXPECT_FALSE(MsgStatusCodeUtil::OnError(SCIdentifyCheckRepsonse()));
}

TEST(Scenes, OpenTheStartWindowOfTheirKind) {
    std::string opened;
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam =
        Platform::Bind(nullptr, [&](const EngineCore::OpenUIParams& params) { opened = params.UIName; });
    GameHooks::Story::OpenStartCartoon = Platform::Bind(nullptr, [&](int64_t) { opened = "comic"; });
    GameHooks::Story::OpenCartoonPuzzle = Platform::Bind(nullptr, [&](int64_t) { opened = "puzzle"; });
    GameHooks::Story::OpenSearchStart =
        Platform::Bind(nullptr, [&](int64_t, const Platform::Weak<ChapterInfo>&) { opened = "search"; });
    struct {
        int64_t scene;
        const char* window;
    } cases[] = {{19999, "search"},
                 {20000, UIDefine::UI_ENTER_JIGSAW},
                 {29999, UIDefine::UI_ENTER_JIGSAW},
                 {30000, "puzzle"},
                 {40000, "comic"},
                 {50000, "search"}};
    for (auto& c : cases) {
        CommonHelper::OpenEnterGameSceneUI(c.scene, {});
        EXPECT_EQ(opened, c.window) << c.scene;
    }
}

TEST(PlayerRecord, NotifiesListenersBeforeABalanceChanges) {
    std::vector<int32_t> heard;
    auto player = Platform::Make<PlayerInfo>(7);
    player->SetCoin(20);
    GameEvents::UIEvents::UI_GameEntry_Event::OnReflashCoin +=
        Platform::Bind(nullptr, [&](int32_t before, int32_t after) {
            heard = {before, after, player->Coin()};
        });
    player->ChangeCoin(30);
    EXPECT_THAT(heard, ElementsAre(20, 50, 20));
    EXPECT_EQ(player->Coin(), 50);

    player->SetBagInfos({{1001, 2}, {1002, 1}, {1001, 3}});
    player->AddSingleBagInfo(1002, 4);
    EXPECT_EQ(player->GetBagInfosByID(1001)->count, 5);
    EXPECT_EQ(player->GetBagInfosByID(1002)->count, 5);
    EXPECT_FALSE(player->GetBagInfosByID(1003));
}

// Daylight saving time depends on the converted date, not on the current one.
TEST(Dates, UseTheTimeZoneOffsetOfTheirDay) {
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    tzset();
    for (int64_t millis : {1'784'116'800'000, 1'768'478'400'000}) {  // 15 July and 15 January, 12:00 UTC
        auto date = CommonTools::TimeStampToDateTime(millis * 10000);
        EXPECT_EQ(date.hour, date.month == 7 ? 14 : 13);
        EXPECT_EQ(CommonTools::DateTimeToTimeStamp(date), millis * 10000);
    }
}

TEST(Energy, HasAPositivePeriodForAnyServerValue) {
    struct {
        int64_t millis, seconds;
    } cases[] = {{300'000, 301}, {1000, 2}, {999, 1}, {0, 1}, {-1000, 1}, {-90'000, 1}};
    for (auto& c : cases) {
        VitManager::Instance().SetLastAddVitTime(c.millis, 7);
        EXPECT_EQ(CommonData::MillisRecoverOneVit, c.seconds) << c.millis;
    }
}

TEST(Durations, AreFormatted) {
    EXPECT_EQ(CommonTools::SecondToString(3725.9), "01:02:05");
    EXPECT_EQ(CommonTools::SecondToString(25 * 3600), "25:00:00");
    EXPECT_EQ(CommonTools::SecondToStringMMSS(3725), "02:05");
    EXPECT_EQ(CommonTools::SecondToTitleString((5 * 24 + 3) * 3600), "5day 3hour");
    EXPECT_EQ(CommonTools::SecondToTitleString((65 * 24 + 2) * 3600), "2month 5day 2hour");
    EXPECT_EQ(CommonTools::GetMd5Str1("abc"), "3CD24FB0D6963F7D");
}

// Records the last event of each service. One service throws.
struct Recorder : Platform::AnalyticsService {
    static inline std::map<std::string, std::string> events;
    std::string name;
    explicit Recorder(std::string name) : name(std::move(name)) {}
    void Event(const std::string& event, const Texts& texts) override {
        if (event == "bag_in" && name == "attribution") throw std::runtime_error("out of order");
        auto& line = events[name] = event;
        for (auto& [key, value] : texts)
            if (key.find("player_id") && key.find("operating") && key.find("device") && key.find("game_"))
                line += " " + key + "=" + value;
    }
};

TEST(Analytics, UsesTheNamesOfEachService) {
    setenv("QUARIN_ANALYTICS_KEY", "key", 1);
    for (auto* name : {"attribution", "social", "analytics"})
        Platform::AnalyticsService::Use(name, std::make_unique<Recorder>(name));
    struct Silent : Platform::SocialService {
        bool IsInitialised() const override { return false; }
    };
    Platform::SocialService::Use(std::make_unique<Silent>());
    auto module = Platform::Make<UserBehaviorStatisticsModules>();
    module->Start();
    LogEvent(UBSEventKeyName::Purchased, 4.5f,
             UBSParams{{UBSParamKeyName::Currency, "USD"}, {UBSParamKeyName::ContentID, "p1"}});
    EXPECT_EQ(Recorder::events["attribution"], "af_purchase af_content_id=p1 af_currency=USD af_revenue=4.5");
    EXPECT_EQ(Recorder::events["social"],
              "fb_mobile_purchase fb_content_id=p1 fb_currency=USD _valueToSum=4.5");
    EXPECT_EQ(Recorder::events["analytics"],
              "Purchased ContentID=[ContentID, p1] Currency=[Currency, USD] Purchased=4.5");
    ExpectErrorLine("UBS ERROR LogEvent");
    LogEvent(UBSEventKeyName::bag_in, 1);
    EXPECT_EQ(Recorder::events["social"], "bag_in _valueToSum=1")
        << "after an exception of the first service";
}

struct Listener : Platform::Object {
    std::vector<std::string> heard;
    void OnFriend(const std::shared_ptr<const SCFriendNoticeResponse>& notice) {
        heard.push_back("friend " + std::to_string(notice->point()));
    }
    void OnMail(const std::shared_ptr<const SCEmailChangeNotice>&) { heard.push_back("mail"); }
};

TEST(Ping, DeliversValidPushMessagesInOrder) {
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
    Platform::Make<HttpPingModule>()->HandlePushMessages(reply);
    EXPECT_THAT(listener->heard, ElementsAre("friend 2", "mail"));
}

TEST(LoadingBar, StopsUntilTheNextStageIsReleased) {
    auto loading =
        Platform::Make<LoadingSystem>(LoadingData{{2, 3, 1}, {0.4f, 0.9f, 1}, {true, false, false}});
    auto run = [&](float seconds) {
        bool goesOn = true;
        for (float t = 0; t < seconds - 0.001f; t += 0.125f) goesOn = loading->UpdateLoading(0.125f);
        return goesOn;
    };
    auto& release = GameEvents::UIEvents::UI_Loading_Event::OnLoadingState;
    run(10);
    EXPECT_NEAR(loading->TimeSection(), 0.4f, 0.03f);
    release(2, true);  // before stage 1
    release(7, true);  // doesn't exist
    run(10);
    EXPECT_NEAR(loading->TimeSection(), 0.4f, 0.03f);
    release(1, true);
    EXPECT_TRUE(run(3.75f));
    EXPECT_FALSE(run(0.5f));
}

}  // namespace
