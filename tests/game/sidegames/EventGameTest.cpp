// Incidents, from the start panel to the result.
#include <gmock/gmock.h>

#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/CityTables.h"
#include "events/UIEvent.h"
#include "events/game/NetWorkEvents.h"
#include "game/sidegames/eventgame/EventGameManager.h"
#include "platform/pointer/Controls.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "support/Receive.h"
#include "ui/toolkit/LazyLoad.h"
#include "ui/windows/FrameMgr.h"

using namespace QuarinGame;
using namespace GameEvents;
using testing::Contains;
using testing::Not;

namespace {

const std::string entry = "UI_event_start", phase = "UI_event_ingame_1", score = "UI_event_ingame_2",
                  result = "UI_sence_win";

struct Incident : testing::Test {
    ClientStage stage;

    void ComeToTown() {
        stage.EnterCity();
        stage.WaitFor("UI_dailyattendance");
        stage.Tap("UI_dailyattendance", "btn_buy");
        stage.WaitFor("UI_GiftResult");
        stage.Tap("UI_GiftResult", "btnSure");
        stage.WaitUntilGone("UI_GiftResult");
    }
    void Begin(int64_t incident) {
        stage.OpenAllDoors();
        EventGameUIAssist::BeginEventGame(incident);
        stage.WaitFor(entry);
        stage.Tap(entry, "Panel_down:Button_action");
        stage.WaitFor(phase);
        stage.WaitUntilGone(entry);
    }
    // Selects an officer by id.
    void Choose(int officer) {
        stage.Tap(phase, "Image:Panel:grid:" + std::to_string(officer) + ":Background:Icon");
    }
    void Send(int officer) {
        Choose(officer);
        stage.Tap(phase, "Panel_left:btn_ok");
        stage.WaitFor(score);
        stage.WaitUntilGone(phase);
        stage.Run(3);
    }
    bool IsLit(const std::string& word) const {
        return stage.Find(phase, "Panel_left:Panel_keywords:" + word)->Get<Platform::Toggle>()->IsOn();
    }
};

}  // namespace

TEST_F(Incident, OfficersWithOneOfTwoTraitsEarnHalfTheScore) {
    ComeToTown();
    auto player = GlobalInfo::MY_PLAYER_INFO();
    for (float secondsBefore : {0, 40}) {
        stage.Run(secondsBefore);
        if (stage.Windows().back() == "UI_levelup") stage.Tap("UI_levelup", "btnSure");
        auto coins = player->Coin();
        auto energy = player->Vit();
        Begin(1);

        // Officer 2 has none of the two traits, officer 1 has the second one.
        Choose(2);
        EXPECT_FALSE(IsLit("Toggle (1)"));
        Choose(1);
        EXPECT_FALSE(IsLit("Toggle"));
        EXPECT_TRUE(IsLit("Toggle (1)"));
        Send(1);
        EXPECT_LT(player->Vit(), energy);
        EXPECT_EQ(stage.Text(score, "Panel_top:Text (1)"), "50");
        EXPECT_THAT(stage.Text(score, "Text"), Not(testing::HasSubstr("<policename>")));

        stage.Tap(score, "btnSale");
        stage.WaitFor(phase);
        EXPECT_ANY_THROW(stage.Find(phase, "Image:Panel:grid:1"))
            << "the officer was sent in the first phase";
        Send(2);
        EXPECT_EQ(stage.Text(score, "Panel_top:Text (1)"), "100");

        stage.Tap(score, "btnSale");
        stage.WaitFor(result);
        EXPECT_EQ(stage.Text(result, "Panel_win:Text_score:Text_1"), "100");
        EXPECT_NE(stage.Text(result, "Panel_win:Panel_1:Text"), "");
        stage.Tap(result, "Panel_win:Button_continue");
        stage.Run(1);
        stage.Tap(result, "Panel_win:Button_continue");
        stage.WaitUntilGone(score);
        EXPECT_TRUE(stage.Until([&] { return player->Coin() >= coins + 120; }));
    }
}

TEST_F(Incident, ALongPressOnAnOfficerShowsAllTraits) {
    ComeToTown();
    Begin(1);
    auto tip = stage.Find(phase, "Image_keywords");
    auto words = stage.Find(phase, "Image_keywords:grid");
    stage.Press(stage.CentreOf(*stage.Find(phase, "Image:Panel:grid:2:Background:Icon")));
    stage.Run(1.5f);
    EXPECT_TRUE(tip->IsActive());
    EXPECT_EQ(words->Children().size(), 1 + 3u) << "the template and three traits";
    stage.Release();
    stage.Run(1);
    EXPECT_FALSE(tip->IsActive());
}

TEST_F(Incident, SendsTheOfficerAgainAfterAReconnect) {
    ComeToTown();
    Begin(1);
    Choose(1);
    auto send = std::exchange(NetWorkEvents::SendMsg, {});
    stage.Tap(phase, "Panel_left:btn_ok");
    NetWorkEvents::SendMsg = send;
    NetWorkEvents::OnReconnected({1507});
    stage.WaitFor(score);
}

TEST_F(Incident, QuitReturnsToTheCityAtOnce) {
    ComeToTown();
    Begin(1);
    stage.Tap(phase, "Button_pause");
    stage.WaitFor("UI_sence_pause");
    stage.Run(1);
    stage.Tap("UI_sence_pause", "Button_quit");
    stage.WaitUntilGone("UI_sence_pause");
    stage.WaitUntilGone(phase);
    EXPECT_THAT(stage.Windows(), Contains("UI_mainpanel_1"));
    Begin(2);  // The incident that was quit doesn't prevent another one.
}

TEST_F(Incident, QuitAfterTheLastPhaseLeadsToTheReward) {
    ComeToTown();
    for (bool isLineLost : {false, true}) {
        if (stage.Windows().back() == "UI_levelup") stage.Tap("UI_levelup", "btnSure");
        Begin(1);
        Send(1);
        stage.Tap(score, "btnSale");
        stage.WaitFor(phase);
        Send(2);
        int coins = GlobalInfo::MY_PLAYER_INFO()->Coin();
        stage.Tap(score, "Button_pause");
        stage.WaitFor("UI_sence_pause");
        stage.Run(1);
        if (isLineLost) {
            AllowErrorLines("ping/ping");
            ExpectErrorLine("event/reward");
            stage.server.Stop();
        }
        stage.Tap("UI_sence_pause", "Button_quit");
        if (isLineLost) {
            stage.WaitFor("UI_popup_0", 40);
            stage.server.Start();
            stage.Tap("UI_popup_0", "Panel_use:two:btn0");
        }
        stage.WaitFor(result);
        EXPECT_TRUE(stage.Find(result, "Panel_win")->IsActive());
        for (int page = 0; page < 2; ++page) {
            stage.Run(1);
            stage.Tap(result, "Panel_win:Button_continue");
        }
        stage.WaitUntilGone(score);
        EXPECT_TRUE(stage.Until([&] { return GlobalInfo::MY_PLAYER_INFO()->Coin() >= coins + 120; }));
    }
}

// The tests send the replies themselves.
struct IncidentWithoutServer : Incident {
    std::vector<NetWorkEvents::Request> requests;

    IncidentWithoutServer() {
        stage.WaitFor("UI_login_1");
        stage.Run(1);
        EngineCore::FrameMgr::Instance().HideAllFrames();
        stage.Run(1);
        NetWorkEvents::SendMsg = Platform::Bind(
            nullptr, [this](const NetWorkEvents::Request& request) { requests.push_back(request); });
    }
    template <class Request>
    int Count() const {
        return static_cast<int>(std::count_if(requests.begin(), requests.end(), [](auto& request) {
            return bool(std::dynamic_pointer_cast<const Request>(request));
        }));
    }
};

TEST_F(IncidentWithoutServer, DoesNotStartWithoutOfficers) {
    EventGameUIAssist::BeginEventGame(1);
    stage.WaitFor(entry);
    EXPECT_EQ(stage.Text(entry, "Image_event:Image_title:Text"), "The Marmalade Run");
    stage.Tap(entry, "Panel_down:Button_action");
    stage.Run(1);
    EXPECT_EQ(Count<CSEventEnterRequest>(), 0);
}

TEST_F(IncidentWithoutServer, DoesNotStartWithoutAllItsRows) {
    ExpectErrorLine("no such incident: 999");
    EventGameUIAssist::BeginEventGame(999);
    auto& incident = const_cast<ConfEvent&>(*ConfEvent::Get(1));
    incident.phases.push_back(998);
    ExpectErrorLine("incident 1 has no phase 998");
    EventGameUIAssist::BeginEventGame(1);
    stage.Run(1);
    EXPECT_THAT(stage.Windows(), testing::IsEmpty());
}

TEST_F(IncidentWithoutServer, EachValuationHasItsOwnTextAndColour) {
    auto& game = EventGameManager::Instance();
    game.Event_id = 2;
    std::set<std::string> words;
    std::set<std::array<uint8_t, 4>> colours;
    for (auto [earned, isPerfect] : {std::pair(100, 1), {50, 0}, {0, 0}}) {
        game.LastScore = 0;
        game.Score = earned;
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam(
            {.UIName = score + ".prefab", .Param = std::vector<int64_t>{3, earned, isPerfect}});
        stage.WaitFor(score);
        words.insert(stage.Text(score, "Image:Text (1)"));
        colours.insert(stage.Find(score, "Image:Text (1)")->Get<Platform::Text>()->GetColour().Bytes());
        stage.Run(3);
        EXPECT_EQ(stage.Find(score, "Panel_top:Slider")->Get<Platform::Slider>()->GetValue() > 0, earned > 0);
        EngineCore::FrameMgr::Instance().HideAllFrames();
        stage.WaitUntilGone(score);
    }
    EXPECT_EQ(words.size(), 2u);
    EXPECT_EQ(colours.size(), 2u);
}

TEST_F(IncidentWithoutServer, RequestsTheRewardOnceInTenSecondsAndLosesIfItIsRefused) {
    EventGameManager::Instance().Event_id = 1;
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam(
        {.UIName = score + ".prefab", .Param = std::vector<int64_t>{1, 100, 1}});
    stage.WaitFor(score);
    stage.Tap(score, "btnSale");
    stage.Tap(score, "btnSale");
    EXPECT_EQ(Count<CSEventRewardRequest>(), 1);
    stage.Run(10.5f);
    stage.Tap(score, "btnSale");
    EXPECT_EQ(Count<CSEventRewardRequest>(), 2);
    NetWorkEvents::OnReconnected({});
    stage.Tap(score, "btnSale");
    EXPECT_EQ(Count<CSEventRewardRequest>(), 3) << "the reply may have been lost with the connection";

    SCEventRewardResponse reply;
    reply.set_valuation(2);
    reply.mutable_responsestatus()->set_code(1);
    reply.add_rewards()->set_propid(1);
    ExpectErrorLine("a parameter is wrong");
    Receive(reply);
    stage.WaitFor(result);
    EXPECT_TRUE(stage.Find(result, "Panel_lose")->IsActive());
    EXPECT_FALSE(stage.Find(result, "Panel_win")->IsActive());
}

TEST_F(IncidentWithoutServer, RepeatsARequestThatTheServerCouldNotStore) {
    EventGameManager::Instance().Event_id = 1;
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam(
        {.UIName = score + ".prefab", .Param = std::vector<int64_t>{1, 100, 1}});
    stage.WaitFor(score);
    stage.Tap(score, "btnSale");
    SCEventRewardResponse reply;
    reply.mutable_responsestatus()->set_code(98);
    ExpectErrorLine("can't write down");
    Receive(reply);
    stage.WaitFor("UI_popup_0");
    stage.Run(0.5f);
    stage.Tap("UI_popup_0", "Panel_use:two:btn1");
    EXPECT_EQ(Count<CSEventRewardRequest>(), 2);
    EXPECT_THAT(stage.Windows(), Not(Contains(result)));
    reply.clear_responsestatus();
    reply.set_valuation(1);
    Receive(reply);
    stage.WaitFor(result);
    EXPECT_TRUE(stage.Find(result, "Panel_win")->IsActive());
}

TEST_F(IncidentWithoutServer, TextsContainTheNameOfTheOfficerOrPlayer) {
    auto player = Platform::Make<PlayerInfo>(7);
    player->SetPlayerNickName("Ada");
    GlobalInfo::MY_PLAYER_ID = 7;
    PlayerInfoManager::Instance().AddPlayerInfo(player);
    for (auto [text, shown] :
         {std::pair("<policename> and <policename>", "Finch and Finch"),
          std::pair("<player>, <player>!", "Ada, Ada!"),
          std::pair("<policename> greets <player>", "Finch greets <player>"), std::pair("Nobody", "Nobody")})
        EXPECT_EQ(EventGameUIAssist::ExchangeKeyWords(text, "Finch"), shown);
}
