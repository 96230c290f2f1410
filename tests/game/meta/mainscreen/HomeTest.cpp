// The main screen, its banner and the windows over them. The tests send the replies of the server.
#include <SDL2/SDL_keycode.h>
#include <gmock/gmock.h>

#include <algorithm>

#include "client/GameHooks.h"
#include "client/player/GuidNewManager.h"
#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/services/LocalizeModule.h"
#include "client/session/GlobalInfo.h"
#include "config/local/PlayerPrefTool.h"
#include "config/tables/AchievementTables.h"
#include "config/tables/PropTables.h"
#include "config/tables/ServiceTables.h"
#include "events/UIEvent.h"
#include "events/game/GameEntryEvents.h"
#include "events/game/MailEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/PlayerEvents.h"
#include "events/game/RedPointEvents.h"
#include "game/common/GameEntryCommonManager.h"
#include "game/common/ToolTip.h"
#include "platform/pointer/Controls.h"
#include "protocol/StatusCodes.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "support/Receive.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UILogicBase.h"

using namespace QuarinGame;
using namespace GameEvents;
using EngineCore::EngineCoreEvents::UIEvent::HideUIEvent;
using EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam;
using Platform::Bind;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;
using testing::UnorderedElementsAre;

namespace {

// Windows. The banner is the bar at the top with the player's level, energy and money.
const std::string mainScreen = "UI_mainpanel_1", banner = "UI_mainpanel_toparea",
                  dailyReward = "UI_dailyattendance", levelUp = "UI_levelup", gifts = "UI_GiftResult",
                  toolTip = "UI_ToolTips";
// Tabs of the main screen. ":ImgWarn" is the badge of a tab or a button: it tells that there is news.
const std::string cityTab = "Panel_down:grid:Toggle_0", officersTab = "Panel_down:grid:Toggle_2",
                  bagTab = "Panel_down:grid:Toggle_3", achievementsTab = "Panel_down:grid:Toggle_4",
                  marketTab = "Panel_down:grid:Toggle_5", friendsTab = "Panel_down:grid:Toggle_6";
// Buttons of the banner. Button_back opens the mails. Button_quit closes all windows and shows the city.
const std::string mailButton = "Panel_top:Button_back", quitButton = "Panel_top:Button_quit",
                  mailBadge = mailButton + ":ImgWarn";

constexpr int64_t playerId = 7;
constexpr int32_t allLessons = (1 << 17) - 1;  // the tutorial's progress: a bit for each completed lesson
// Kinds of friends' news: values of SCFriendNoticeResponse.point (a "red point" is a badge).
constexpr int32_t newFriend = 1, friendRequest = 2, friendGift = 3;

// The client without open windows. Requests aren't sent: the tests provide the replies of the server.
struct Home : testing::Test {
    ClientStage stage;
    std::vector<std::string> requests;  // types of the requests that the client would have sent

    Home() {
        stage.WaitFor("UI_login_1");
        stage.WaitSeconds(1);
        EngineCore::FrameMgr::Instance().HideAllFrames();
        stage.WaitSeconds(1);
        NetWorkEvents::SendMsg = Bind([this](const NetWorkEvents::Request& request) {
            requests.emplace_back(request->GetDescriptor()->name());
        });
        NetWorkEvents::SendAsyncMsg = NetWorkEvents::SendMsg;
        GameHooks::Badges::Init();  // from now on, replies change badges
        GuidNewManager::Instance().SyncProgress(allLessons);
        GlobalInfo::MY_PLAYER_ID = playerId;
        PlayerInfoManager::Instance().AddPlayerInfo(Platform::Make<PlayerInfo>(playerId));
    }

    static void ReceiveBag(const std::map<int64_t, int32_t>& countsById, int32_t statusCode = 0) {
        SCPlayerPropResponse reply;
        reply.mutable_reponsestatus()->set_code(statusCode);
        for (auto& [id, count] : countsById) {
            auto* prop = reply.add_playerprops();
            prop->set_propid(id);
            prop->set_count(count);
        }
        Receive(reply);
    }
    // missingExp is the experience that the player needs for the next level.
    static void ReceivePlayer(int32_t level, int32_t missingExp) {
        SCPlayerInfoResponse reply;
        reply.set_playerid(playerId);
        reply.set_vit(60);  // energy: half of the maximum
        reply.set_millisrecoveronevit(300'000);
        reply.set_coin(500);
        reply.set_level(level);
        reply.set_upgradeexp(missingExp);
        Receive(reply);
    }
    void Open(const std::string& window) {
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent(window + ".prefab");
        stage.WaitFor(window);
        stage.WaitSeconds(1);
    }
    bool Shows(const std::string& window, const std::string& id) {
        return stage.Find(window, id)->IsActive();
    }
    // The value of a bar in the banner, from 0 to 1.
    float Bar(const std::string& id) { return stage.Find(banner, id)->Get<Platform::Slider>()->GetValue(); }
};

// A prop that turns into experience when the player gets it.
const ConfProp* FindExperienceProp() {
    for (auto* prop : ConfProp::Array())
        if (prop->type == ExperienceProp) return prop;
    return nullptr;
}

// The props that are needed to employ an officer.
const std::map<int64_t, int32_t> ingredients{{201, 1}, {202, 1}, {203, 1}, {204, 1}, {205, 1},
                                             {211, 1}, {212, 1}, {213, 1}, {214, 1}};

// The badge tells that the props in the bag are enough to employ or promote an officer.
TEST_F(Home, TheOfficersBadgeFollowsTheBag) {
    const std::string badge = officersTab + ":ImgWarn";
    ReceiveBag(ingredients);
    Open(mainScreen);
    EXPECT_TRUE(Shows(mainScreen, badge)) << "must be remembered until the main screen opens";
    ReceiveBag({}, MsgStatusCodeUtil::PARAM_ERROR);
    EXPECT_TRUE(Shows(mainScreen, badge)) << "a reply with an error must not change the badge";
    EXPECT_EQ(GlobalInfo::MY_PLAYER_INFO()->Bag_infos().size(), ingredients.size());

    auto incomplete = ingredients;
    incomplete[211] = 0;
    ReceiveBag(incomplete);
    EXPECT_FALSE(Shows(mainScreen, badge));
    ReceiveBag({});
    EXPECT_TRUE(GlobalInfo::MY_PLAYER_INFO()->Bag_infos().empty());
    GlobalInfo::MY_PLAYER_INFO()->AddBagInfo(ingredients);
    EXPECT_TRUE(Shows(mainScreen, badge)) << "props that the client adds without a reply must count, too";
}

TEST_F(Home, TheBannerShowsItsMailOrQuitButtonOnRequest) {
    using UIEvents::UI_RIGHT_UP_BTN_Event::OnToQuit;
    auto shownButtons = [&] {
        std::string shown;
        if (Shows(banner, mailButton)) shown += "mail";
        if (Shows(banner, quitButton)) shown += "quit";
        return shown;
    };
    Open(banner);
    EXPECT_EQ(shownButtons(), "mail");
    OnToQuit(/*showQuit=*/true);
    EXPECT_EQ(shownButtons(), "quit");
    HideUIEvent(banner + ".prefab");
    stage.WaitUntilGone(banner);
    Open(banner);
    EXPECT_EQ(shownButtons(), "mail") << "the banner always opens with the mail button";
    GuidNewManager::Instance().SyncProgress(0);
    for (bool showQuit : {true, false}) {
        OnToQuit(showQuit);
        EXPECT_EQ(shownButtons(), "") << "must show neither until the player has searched a scene";
    }
}

TEST_F(Home, ChoosingATabHidesItsBadgeExceptForFriends) {
    std::vector<std::string> chosen;
    UIEvents::UI_GameEntry_Event::OnGameEntryOpen +=
        Bind([&](const std::string& name) { chosen.push_back(name); });
    Open(mainScreen);  // on the city tab
    Receive(SCAchievementUnlockResponse());
    SCFriendNoticeResponse notice;
    notice.set_point(friendRequest);
    Receive(notice);
    EXPECT_TRUE(Shows(mainScreen, achievementsTab + ":ImgWarn") &&
                Shows(mainScreen, friendsTab + ":ImgWarn"));

    stage.Tap(mainScreen, achievementsTab);
    stage.WaitSeconds(1);
    stage.Tap(mainScreen, achievementsTab);  // does nothing, since the tab is chosen already
    Receive(SCAchievementUnlockResponse());
    EXPECT_FALSE(Shows(mainScreen, achievementsTab + ":ImgWarn")) << "the chosen tab must get no badge";
    stage.Tap(mainScreen, friendsTab);
    stage.WaitSeconds(1);
    EXPECT_TRUE(Shows(mainScreen, friendsTab + ":ImgWarn"))
        << "must stay until the player has seen all news of friends";
    EXPECT_THAT(chosen, ElementsAre("UI_city.prefab", "UI_achievement_1.prefab", "UI_friend_1.prefab"));
}

TEST_F(Home, TabsHiddenByTheTutorialShowNoBadgeThatIsActivatedLater) {
    Open(mainScreen);
    constexpr int hideBadgesAndTabs = 1;
    EngineCore::FrameMgr::Instance()
        .GetFrame(mainScreen + ".prefab")
        ->LogicHandler()
        ->OnGuidShow(hideBadgesAndTabs);
    Receive(SCAchievementUnlockResponse());
    auto badge = stage.Find(mainScreen, achievementsTab + ":ImgWarn");
    EXPECT_TRUE(badge->IsActive()) << "must appear together with the tab";
    EXPECT_EQ(badge->GetTransform()->LocalScale(), Platform::Vec3(0));
}

TEST_F(Home, AnotherPlayerSeesNoneOfTheOldBadges) {
    Open(mainScreen);
    Receive(SCAchievementUnlockResponse());
    Receive(SCActivityNewResponse());
    SCFriendNoticeResponse gift;
    gift.set_point(friendGift);
    Receive(gift);
    const std::string badges[] = {achievementsTab + ":ImgWarn", friendsTab + ":ImgWarn",
                                  "Button_activities:ImgWarn"};
    for (auto& badge : badges) EXPECT_TRUE(Shows(mainScreen, badge)) << badge;
    HideUIEvent(mainScreen + ".prefab");
    stage.WaitUntilGone(mainScreen);
    PlayerPrefTool::ClearBadges();  // as at the login of another player
    Open(mainScreen);
    for (auto& badge : badges) EXPECT_FALSE(Shows(mainScreen, badge)) << badge;
}

// The tutorial can change the order of the tabs. All tabs share one highlight, a child of the city tab.
TEST_F(Home, TheHighlightMovesToTheChosenTabInAnyOrder) {
    Open(mainScreen);
    stage.Find(mainScreen, achievementsTab)->SetSiblingIndex(1);
    stage.WaitSeconds(0.1f);
    stage.Tap(mainScreen, achievementsTab);
    stage.WaitSeconds(1);
    auto x = [&](const std::string& id) { return stage.Find(mainScreen, id)->GetTransform()->Position().x; };
    EXPECT_NEAR(x(cityTab + ":Image"), x(achievementsTab), 0.5f);
    EXPECT_NE(x(cityTab), x(achievementsTab));
}

TEST_F(Home, TheFriendsBadgeStaysUntilAllNewsIsRead) {
    std::vector<bool> shown;
    RedPointEvents::User_OnNewFriendEvent += Bind([&](bool show) { shown.push_back(show); });
    GuidNewManager::Instance().SyncProgress(0);
    constexpr int invalidKind = 4;
    for (int kind : {newFriend, friendGift, invalidKind}) {
        SCFriendNoticeResponse news;
        news.set_point(kind);
        Receive(news);
    }
    EXPECT_TRUE(shown.empty()) << "no badge until the tutorial has introduced friends";
    GuidNewManager::Instance().SyncProgress(allLessons);
    RedPointEvents::Sys_OnRefreshByPlayerPrefs();  // shows the badges of all stored news
    RedPointEvents::Sys_OnNewFriendReadedEvent();  // the gift is still new
    EXPECT_THAT(shown, ElementsAre(true));
    RedPointEvents::Sys_OnNewGiftReadedEvent();
    EXPECT_THAT(shown, ElementsAre(true, false));
}

TEST_F(Home, TheMailBadgeAlsoShowsMailsThatArrivedBeforeTheBannerOpened) {
    Receive(SCEmailChangeNotice());
    Open(banner);
    EXPECT_TRUE(Shows(banner, mailBadge));
    GlobalInfo::MY_PLAYER_INFO()->InitPlayerMailSystem();
    Receive(SCEmailListResponse());
    RedPointEvents::Sys_OnRefreshByPlayerPrefs();  // shows the badges of all stored news
    EXPECT_FALSE(Shows(banner, mailBadge)) << "an empty mailbox must have no badge";
}

TEST_F(Home, TheMailBadgeDisappearsWhenAllMailsAreRead) {
    Open(banner);
    GlobalInfo::MY_PLAYER_INFO()->InitPlayerMailSystem();
    Receive(SCEmailChangeNotice());
    SCEmailListResponse list;
    constexpr int64_t readMail = 4, newMail = 5;
    for (auto id : {readMail, newMail}) {
        auto* mail = list.add_emails();
        mail->set_id(id);
        // Far in the future. The client multiplies it by 10,000 (from ms to 100 ns), which mustn't overflow.
        mail->set_deadline(std::numeric_limits<int64_t>::max() / 100000);
        mail->set_status(id == readMail);  // 1: read
    }
    // The read mail still has a reward, but the badge is only for new mails.
    list.mutable_emails(0)->add_rewards()->set_propid(1);
    Receive(list);
    EXPECT_TRUE(Shows(banner, mailBadge));
    GameEvents::MailEvents::OnReadMail(newMail);
    EXPECT_FALSE(Shows(banner, mailBadge));
}

TEST_F(Home, TheBannerShowsThePlayersValues) {
    Open(banner);
    ReceivePlayer(/*level=*/1, /*missingExp=*/Confetl::Get(1)->exp / 4);  // three quarters are reached
    stage.WaitSeconds(1);
    EXPECT_NEAR(Bar("Panel_top:person:level"), 0.75f, 0.001f);
    EXPECT_NEAR(Bar("Panel_top:Image_energy:Slider"), 0.5f, 0.001f);
    ReceivePlayer(/*level=*/2, /*missingExp=*/Confetl::Get(2)->exp);
    stage.WaitSeconds(1);
    EXPECT_EQ(Bar("Panel_top:person:level"), 0) << "the bar must be empty after a new level";

    GlobalInfo::MY_PLAYER_INFO()->ChangeCoin(-100);
    EXPECT_EQ(stage.Text(banner, "Panel_top:Image_coin:Text_number"), "500")
        << "the number must change gradually";
    stage.WaitSeconds(1.2f);
    EXPECT_EQ(stage.Text(banner, "Panel_top:Image_coin:Text_number"), "400");
    GlobalInfo::MY_PLAYER_INFO()->ChangeCoin(INT32_MAX);
    stage.WaitSeconds(1.2f);
    EXPECT_EQ(stage.Text(banner, "Panel_top:Image_coin:Text_number"), "2147483647")
        << "must stop at the highest possible number";
}

TEST_F(Home, AnEffectFollowsTheEndOfAMovingBar) {
    Open(banner);
    ReceivePlayer(/*level=*/1, /*missingExp=*/26);
    stage.WaitSeconds(2);
    auto glow = stage.Find(banner, "Panel_top:Image_energy:Image:UI_tili_jianshao");
    auto fill = stage.Find(banner, "Panel_top:Image_energy:Slider")->Get<Platform::Slider>()->FilledPart();
    EXPECT_FALSE(glow->IsActive());
    GlobalInfo::MY_PLAYER_INFO()->ChangeVit(50);
    stage.WaitSeconds(0.4f);
    ASSERT_TRUE(glow->IsActive());
    EXPECT_NEAR(glow->GetTransform()->Position().x, fill->WorldCorners()[2].x, 10);  // [2]: upper right
    stage.WaitSeconds(0.3f);
    EXPECT_FALSE(glow->IsActive());

    GlobalInfo::MY_PLAYER_INFO()->ChangeVit(50);
    GlobalInfo::MY_PLAYER_INFO()->ChangeVit(-50);
    stage.WaitSeconds(1);
    constexpr float maxEnergy = 120, energy = 60 + 50 + 50 - 50;  // the first value and all changes
    EXPECT_NEAR(Bar("Panel_top:Image_energy:Slider"), energy / maxEnergy, 0.001f)
        << "after two changes within one frame, the bar must show the last value";
}

// The start panels are the windows from which the player starts a search, a jigsaw or an incident.
TEST_F(Home, TheMailboxAndAStartPanelReplaceEachOther) {
    Open(banner);
    const std::string mail = "UI_mail_1", panels[] = {"UI_start_1", "UI_jigsaws_start", "UI_event_start"};
    for (auto& panel : panels)
        for (auto& [first, second] : {std::pair(mail, panel), std::pair(panel, mail)}) {
            SCOPED_TRACE(first + " and " + second);
            for (auto& name : {first, second}) {
                auto makeParam =
                    EngineCore::UILogicMapper::AllWindows().at(name + ".prefab").makeSampleParameter;
                ShowUIEventWithParam(
                    {.UIName = name + ".prefab", .Param = makeParam ? makeParam() : Platform::Value()});
                stage.WaitFor(name);  // windows that load at the same time open in any order
            }
            stage.WaitSeconds(2);
            EXPECT_THAT(stage.Windows(), UnorderedElementsAre(banner, second));
            stage.Tap(banner, quitButton);
            stage.WaitSeconds(1);
            EXPECT_THAT(stage.Windows(), ElementsAre(banner));
            EXPECT_TRUE(Shows(banner, mailButton));
        }
}

TEST_F(Home, OpeningTheAchievementsClosesTheMailbox) {
    Open(mainScreen);
    Open("UI_mail_1");
    Open("UI_playerdetail_1");
    stage.Tap("UI_playerdetail_1", "Image_achievement:Button");
    stage.WaitFor("UI_achievement_1");
    stage.WaitUntilGone("UI_mail_1", 1);
}

TEST_F(Home, EscapeClosesTheFrontWindowFirst) {
    Open(mainScreen);
    Open(banner);
    // The market ("store") lies behind the next two windows, so Escape must close those first.
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent("UI_store_1.prefab");
    Open("UI_mail_1");
    Open("UI_playerdetail_1");
    for (auto* window : {"UI_playerdetail_1", "UI_mail_1"}) {
        EXPECT_THAT(stage.Windows(), Contains(window));
        Platform::PointerInput::Key(SDLK_ESCAPE, 0);
        stage.WaitUntilGone(window);
        stage.WaitSeconds(1);
    }
}

TEST_F(Home, TheActivityButtonIsOnlyOnTheCityTab) {
    ShowUIEventWithParam({.UIName = mainScreen + ".prefab", .Param = std::string("UI_friend_1.prefab")});
    stage.WaitFor(mainScreen);
    EXPECT_FALSE(Shows(mainScreen, "Button_activities"));
    stage.WaitSeconds(1);
    stage.Tap(mainScreen, cityTab);
    EXPECT_TRUE(Shows(mainScreen, "Button_activities"));
}

TEST_F(Home, ATabTellsWhyItsWindowDoesNotOpen) {
    SCPlayerPropResponse bag;
    MarketResponse offers;
    bag.mutable_reponsestatus()->set_code(MsgStatusCodeUtil::CANNOT_WRITE);
    offers.mutable_responsestatus()->set_code(MsgStatusCodeUtil::CANNOT_WRITE);
    Open(mainScreen);
    auto expectMessage = [&](const std::string& tab, auto& reply) {
        ExpectErrorLine("nothing can be written");
        stage.Tap(mainScreen, tab);
        Receive(reply);
        stage.WaitFor("UI_popup_0");
        stage.WaitSeconds(1);
        stage.Tap("UI_popup_0", "Panel_use:one:btn0");
        stage.WaitUntilGone("UI_popup_0");
    };
    expectMessage(bagTab, bag);
    expectMessage(marketTab, offers);
}

TEST_F(Home, TheMainScreenSlidesInOnlyTheFirstTime) {
    auto isSlideInOver = [] { return GameEntryCommonManager::Instance().TweenerOver(); };
    auto tabBarY = [&] { return stage.Find(mainScreen, "Panel_down")->GetRect()->AnchoredPosition().y; };
    Open(mainScreen);
    EXPECT_FALSE(isSlideInOver()) << "must wait until the banner has slid in, too";
    Open(banner);
    EXPECT_TRUE(isSlideInOver());
    float finalY = tabBarY();
    HideUIEvent(mainScreen + ".prefab");
    stage.WaitUntilGone(mainScreen);
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent(mainScreen + ".prefab");
    stage.WaitFor(mainScreen);
    stage.WaitSeconds(0.1f);
    EXPECT_EQ(tabBarY(), finalY);
}

TEST_F(Home, ExperienceFromGiftsIsReportedWhenTheirWindowIsClosed) {
    std::vector<int32_t> reported;
    PlayerEvents::OnExpChanged = Bind([&](const SafeAction<>&, int32_t exp) {
        reported.push_back(exp);
        return false;  // no new level
    });
    auto* experience = FindExperienceProp();
    ASSERT_TRUE(experience);
    constexpr int64_t notebook = 201, unknown = 999999;
    auto drops = std::make_shared<SCDropResp>();
    for (auto [prop, count] : {std::pair(experience->id, 3), {notebook, 9}, {unknown, 1}}) {
        auto* drop = drops->add_dropinfos();
        drop->set_propid(prop);
        drop->set_count(count);
    }
    ExpectErrorLine("no exist prop : 999999");
    ShowUIEventWithParam({.UIName = gifts + ".prefab", .Param = std::shared_ptr<const SCDropResp>(drops)});
    stage.WaitFor(gifts);
    stage.WaitSeconds(1);
    EXPECT_EQ(stage.Text(gifts, "BG:Scroll_View[0]:Text"), "x3");  // [0]: the first row of a list
    EXPECT_TRUE(Shows(gifts, "BG:Scroll_View[1]"));
    EXPECT_FALSE(Shows(gifts, "BG:Scroll_View[2]")) << "an unknown prop must be left out";
    EXPECT_TRUE(reported.empty());

    // More gifts arrive while the window is open. It adds them to the list, after the hidden row [2].
    SCDropResp more;
    auto* drop = more.add_dropinfos();
    drop->set_propid(experience->id);
    drop->set_count(2);
    ShowUIEventWithParam({.UIName = gifts + ".prefab", .Param = std::make_shared<const SCDropResp>(more)});
    stage.WaitSeconds(1);
    EXPECT_EQ(stage.Text(gifts, "BG:Scroll_View[0]:Text"), "x3");
    EXPECT_EQ(stage.Text(gifts, "BG:Scroll_View[3]:Text"), "x2");
    stage.Tap(gifts, "BG:btnSure");
    EXPECT_THAT(reported, ElementsAre((3 + 2) * experience->value));
}

TEST_F(Home, TheDailyRewardIsGivenOnce) {
    enum { CanBeClaimed, Claimed, UnknownStatus };  // values of status
    SCPlayerCheckInInfoResp today;
    today.set_id(1);  // the row of ConfCheckIn with the rewards of seven days
    today.set_day(3);
    today.set_status(Claimed);
    Open(mainScreen);
    EXPECT_THAT(requests, Contains("CSPlayerCheckInInfoReq"));
    Receive(today);
    stage.WaitSeconds(1);
    EXPECT_THAT(stage.Windows(), Not(Contains(dailyReward)))
        << "must not open: today's reward was claimed already";

    // If the window opens nevertheless, it marks the days (Image_1 to Image_7) whose reward was claimed.
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent(dailyReward + ".prefab");
    stage.WaitFor(dailyReward);
    Receive(today);
    stage.WaitSeconds(1);
    EXPECT_TRUE(Shows(dailyReward, "Image_3:Image_received") &&
                !Shows(dailyReward, "Image_4:Image_received"));
    EXPECT_EQ(stage.Text(dailyReward, "btn_buy"), LocalizeModule::GetString("signin.close"));
    today.set_status(UnknownStatus);  // The reward then counts neither as claimed nor as claimable.
    Receive(today);
    stage.WaitSeconds(1);
    EXPECT_TRUE(Shows(dailyReward, "Image_2:Image_received") &&
                !Shows(dailyReward, "Image_3:Image_received"));
    EXPECT_EQ(stage.Text(dailyReward, "btn_buy"), LocalizeModule::GetString("signin.close"));

    today.set_status(CanBeClaimed);
    Receive(today);
    stage.WaitSeconds(1);
    EXPECT_TRUE(Shows(dailyReward, "Image_2:Image_received") &&
                !Shows(dailyReward, "Image_3:Image_received"));
    EXPECT_TRUE(Shows(dailyReward, "Image_3:UI_meirilingqu")) << "an effect must mark today's reward";
    stage.Tap(dailyReward, "btn_buy");
    EXPECT_EQ(requests.back(), "CSPlayerCheckInReq");
    constexpr int64_t caseNotes = 401;  // the reward of day 3
    Receive(SCPlayerCheckInResp());     // refused
    stage.WaitUntilGone(dailyReward);
    EXPECT_FALSE(GlobalInfo::MY_PLAYER_INFO()->GetBagInfosByID(caseNotes))
        << "must give nothing if the server refuses the reward";

    Open(dailyReward);
    Receive(today);
    SCPlayerCheckInResp granted;
    granted.set_result(1);  // success
    Receive(granted);
    Receive(granted);  // the reply to a second tap
    stage.WaitUntilGone(dailyReward);
    stage.WaitFor(gifts);
    auto* reward = GlobalInfo::MY_PLAYER_INFO()->GetBagInfosByID(caseNotes);
    ASSERT_TRUE(reward);
    EXPECT_EQ(reward->count, 1);
    stage.WaitSeconds(1);
    Platform::PointerInput::Key(SDLK_ESCAPE, 0);
    stage.WaitUntilGone(gifts);
}

TEST_F(Home, TheDailyRewardWaitsUntilTheLevelUpWindowIsClosed) {
    Open(mainScreen);
    auto notice = std::make_shared<SCPlayerUpLevel>();
    notice->set_newlevel(2);
    ShowUIEventWithParam(
        {.UIName = levelUp + ".prefab", .Param = std::make_shared<LevelUpData>(LevelUpData{notice, {}})});
    SCPlayerCheckInInfoResp today;
    today.set_id(1);
    Receive(today);
    stage.WaitFor(levelUp);
    stage.WaitSeconds(2);
    EXPECT_THAT(stage.Windows(), Not(Contains(dailyReward)));
    stage.Tap(levelUp, "btnSure");
    stage.WaitFor(dailyReward);
}

TEST_F(Home, TheLevelUpWindowFillsTheEnergyBarAndListsTheRewards) {
    GlobalInfo::MY_PLAYER_INFO()->ChangeVit(60);  // half of the energy; a new level restores all of it
    int closed = 0;
    auto notice = std::make_shared<SCPlayerUpLevel>();
    notice->set_oldlevel(1);
    notice->set_newlevel(2);
    constexpr int64_t pizza = 11;
    auto* reward = notice->add_rewards();
    reward->set_propid(pizza);
    reward->set_num(3);
    auto data = std::make_shared<LevelUpData>(LevelUpData{notice, Bind([&closed] { ++closed; })});
    ShowUIEventWithParam({.UIName = levelUp + ".prefab", .Param = data});
    stage.WaitFor(levelUp);
    stage.WaitSeconds(3);
    auto energy = stage.Find(levelUp, "Lvl_Root:Image_energy:Slider");
    EXPECT_FLOAT_EQ(energy->Get<Platform::Slider>()->GetValue(), 1);
    EXPECT_EQ(stage.Text(levelUp, "Lvl_Root:Image_energy:Text_number"), "120");

    // While the player holds a reward's icon, a tool tip describes the prop.
    auto icon = stage.Find(levelUp, "Scroll View:Viewport[0]:Background:Image");
    stage.Press(stage.CentreOf(*icon));
    stage.WaitFor(toolTip);
    EXPECT_EQ(stage.Text(toolTip, "Tips_BG:BG:Text_number"), "3");
    // If the player needs the prop for something, the tool tip shows how many they have and need.
    auto frame = EngineCore::FrameMgr::Instance().GetFrame(toolTip + ".prefab");
    auto panel = frame->LogicHandler()->Make<ToolTip>("Tips_BG");
    panel->Refresh(pizza, /*cur_count=*/1, /*max_count=*/3);
    EXPECT_EQ(stage.Text(toolTip, "Tips_BG:BG:Text_number"), "1 / 3");
    stage.WaitSeconds(0.6f);  // a long press, not a tap
    stage.Release();
    stage.WaitUntilGone(toolTip, 0.5f);
    // The tool tip also disappears if the window closes while the icon is held.
    stage.Press(stage.CentreOf(*icon));
    stage.WaitFor(toolTip);
    constexpr int anotherFinger = 1;
    stage.Press(stage.CentreOf(*stage.Find(levelUp, "btnSure")), anotherFinger);
    stage.Release(anotherFinger);
    stage.WaitUntilGone(levelUp);
    stage.WaitUntilGone(toolTip, 0.5f);
    stage.Release();
    EXPECT_EQ(closed, 1);
}

// The server's notice of a new level can arrive shortly before or after the experience that leads to it.
TEST_F(Home, ALevelUpIsShownWhenItsNoticeArrives) {
    Open(mainScreen);
    ReceivePlayer(/*level=*/1, /*missingExp=*/30);
    int closed = 0;
    // Returns true if the level-up window opens, which then calls back when it is closed. Gains don't add up
    // here: 30 points are missing until new player info arrives.
    auto gain = [&](int32_t experience) {
        return PlayerEvents::OnExpChanged(Bind([&closed] { ++closed; }), experience);
    };
    SCPlayerUpLevel notice;
    notice.set_newlevel(2);
    EXPECT_FALSE(gain(29));
    EXPECT_FALSE(gain(30)) << "must not open before the notice arrives";
    stage.WaitSeconds(1.2f);  // The client waits 3 s for the notice.
    Receive(notice);
    stage.WaitFor(levelUp, 1);
    stage.WaitSeconds(2.5f);
    stage.Tap(levelUp, "btnSure");
    stage.WaitUntilGone(levelUp);
    EXPECT_EQ(closed, 0) << "must not call back, since gain() has returned false";

    EXPECT_FALSE(gain(30));
    stage.WaitSeconds(4);  // longer than the client waits
    Receive(notice);
    stage.WaitSeconds(1);
    EXPECT_THAT(stage.Windows(), Not(Contains(levelUp))) << "must not open for a notice that comes too late";
    EXPECT_TRUE(gain(30)) << "must keep the notice until the player gains experience again";
    stage.WaitFor(levelUp);
}

// The client can receive the new levels before a window reports the experience that has led to them.
TEST_F(Home, SeveralLevelUpsAreShownInTurn) {
    ReceivePlayer(/*level=*/3, /*missingExp=*/100);
    SCPlayerUpLevel notice;
    for (int level : {2, 3}) {
        notice.set_newlevel(level);
        Receive(notice);
    }
    int closed = 0;
    EXPECT_TRUE(PlayerEvents::OnExpChanged(Bind([&closed] { ++closed; }), 5));
    for (auto* level : {"Lv.2", "Lv.3"}) {
        stage.WaitFor(levelUp);
        stage.WaitSeconds(3);
        EXPECT_EQ(stage.Text(levelUp, "Lvl_Root:Panel:Text (2)"), level);
        EXPECT_EQ(closed, 0);
        stage.Tap(levelUp, "btnSure");
        stage.WaitSeconds(0.5f);
    }
    stage.WaitUntilGone(levelUp);
    EXPECT_EQ(closed, 1);
}

TEST_F(Home, ALevelUpThatArrivesDuringAnotherIsShownAfterIt) {
    ReceivePlayer(/*level=*/1, /*missingExp=*/30);
    SCPlayerUpLevel notice;
    notice.set_newlevel(2);
    Receive(notice);
    EXPECT_TRUE(PlayerEvents::OnExpChanged({}, 30));
    stage.WaitFor(levelUp);
    notice.set_newlevel(3);
    Receive(notice);
    EXPECT_FALSE(PlayerEvents::OnExpChanged({}, 30)) << "the window is still open, for level 2";
    stage.WaitSeconds(4);
    EXPECT_EQ(stage.Text(levelUp, "Lvl_Root:Panel:Text (2)"), "Lv.2");
    stage.Tap(levelUp, "btnSure");
    ASSERT_TRUE(stage.Until([&] { return stage.Text(levelUp, "Lvl_Root:Panel:Text (2)") == "Lv.3"; }));
    stage.WaitSeconds(3);
    stage.Tap(levelUp, "btnSure");
    stage.WaitUntilGone(levelUp);
}

// The notices of new levels come with the replies to pings, which can get lost. If the player info has a new
// level, the client waits 5 s for its notice, and then creates it itself.
TEST_F(Home, ALevelUpIsShownEvenIfItsNoticeIsLost) {
    Open(mainScreen);
    // Levels 7 and 8 unlock no building that the client would show after the level-up window.
    ReceivePlayer(/*level=*/6, /*missingExp=*/30);
    ReceivePlayer(/*level=*/8, /*missingExp=*/100);
    SCPlayerUpLevel late;
    late.set_oldlevel(6);
    for (int level : {7, 8}) {
        stage.WaitFor(levelUp, 8);
        stage.WaitSeconds(3);
        EXPECT_EQ(stage.Text(levelUp, "Lvl_Root:Panel:Text (2)"), "Lv." + std::to_string(level));
        EXPECT_TRUE(stage.Find(levelUp, "Scroll View:Viewport[0]")->IsActive())
            << "must show the level's rewards";
        late.set_newlevel(level);
        Receive(late);  // a notice that was only delayed
        stage.Tap(levelUp, "btnSure");
        stage.WaitSeconds(0.5f);
    }
    stage.WaitSeconds(8);
    EXPECT_THAT(stage.Windows(), Not(Contains(levelUp)));
}

TEST_F(Home, ALevelUpIsShownIfItsNoticeComesAfterThePlayerInfo) {
    Open(mainScreen);
    ReceivePlayer(/*level=*/6, /*missingExp=*/30);
    ReceivePlayer(/*level=*/7, /*missingExp=*/100);
    stage.WaitSeconds(3);  // After 5 s, the client would create the notice itself.
    SCPlayerUpLevel notice;
    notice.set_oldlevel(6);
    notice.set_newlevel(7);
    Receive(notice);
    stage.WaitFor(levelUp, 5);
}

TEST_F(Home, APurchaseUpdatesPlayerAndBagWithoutAnOpenShop) {
    requests.clear();
    Receive(MarkeBuyResponse());
    stage.WaitSeconds(1);
    EXPECT_THAT(requests, testing::IsSupersetOf({"CSPlayerInfoRequest", "CSPlayerPropRequest"}));
}

// The server announces news in its replies to pings. If one is lost, the client requests the lists of
// achievements, activities, friends and gifts, and looks for news there.
TEST_F(Home, AfterALostPingAllNewsIsRequested) {
    using enum ENUM_PREF_KEY;
    const std::set<int32_t> lostRequests{CSPingRequest::descriptor()->options().GetExtension(::messageId)};
    requests.clear();
    NetWorkEvents::OnReconnected(lostRequests);
    EXPECT_THAT(requests, testing::IsSupersetOf({"CSAchievementRequest", "CSActivityBaseListRequest",
                                                 "CSFriendGiftRequest", "CSFriendRequest"}));
    auto receiveLists = [](bool haveNews) {
        SCAchievementResponse achievements;
        auto* achievement = achievements.add_achievements();
        achievement->set_id(1);
        achievement->set_progress(ConfAchievement::Get(1)->Stages()[0].requiredProgress);
        achievement->set_submitstatus(haveNews ? 0 : 2);  // 2: the reward of the first stage was claimed
        Receive(achievements);
        SCActivityBaseListResponse activities;
        activities.add_baseinfos()->set_stage(haveNews);  // 1: the activity has started
        Receive(activities);
        SCFriendResponse friends;
        friends.set_type(ADDED);          // the player's friends
        friends.set_lastagree(haveNews);  // there are new friends
        Receive(friends);
        friends.set_type(AGREEING);  // friend requests to the player
        if (haveNews) friends.add_friends();
        Receive(friends);
        SCFriendGiftResponse friendGifts;
        if (haveNews) friendGifts.add_friendgiftlists();
        Receive(friendGifts);
    };
    const auto badges = {E_NEW_ACHIEVEMENT, E_NEW_ACTIVITY, E_NEW_FRIEND, E_NEW_APPLY, E_NEW_GIFT};
    receiveLists(/*haveNews=*/false);  // the requested lists
    for (auto badge : badges) EXPECT_FALSE(PlayerPrefTool::GetIsThereNew(badge));
    receiveLists(/*haveNews=*/true);  // as if windows had requested them later
    for (auto badge : badges)
        EXPECT_FALSE(PlayerPrefTool::GetIsThereNew(badge)) << "only the lists requested above may set it";
    NetWorkEvents::OnReconnected(lostRequests);
    receiveLists(true);
    for (auto badge : badges) EXPECT_TRUE(PlayerPrefTool::GetIsThereNew(badge));
}

}  // namespace
