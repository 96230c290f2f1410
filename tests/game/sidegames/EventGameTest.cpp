// Incidents ("events" in names), from the start panel to the result. An incident has phases, and the
// player sends one officer to each.
#include <gmock/gmock.h>

#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/services/LocalizeModule.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/CityTables.h"
#include "events/UIEvent.h"
#include "events/game/NetWorkEvents.h"
#include "game/sidegames/eventgame/EventGameManager.h"
#include "platform/pointer/Controls.h"
#include "protocol/MessageCatalogue.h"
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

// The windows of an incident, in their order.
const std::string startPanel = "UI_event_start", phaseWindow = "UI_event_ingame_1",
                  scoreWindow = "UI_event_ingame_2", resultWindow = "UI_sence_win";
// In the score window.
const std::string continueButton = "btnSale", totalScore = "Panel_top:Text (1)";
// The dialogs about a lost connection and about an unsaved reward open in the same window, but the button to
// retry is a different one in each.
const std::string dialog = "UI_popup_0", reconnectButton = "Panel_use:two:btn0",
                  retryRewardButton = "Panel_use:two:btn1";

constexpr int coinReward = 120;                           // of incident 1
constexpr int32_t invalidParameter = 1, cannotSave = 98;  // error codes in replies

// Plays incidents in the client.
struct Incident : testing::Test {
    ClientStage stage;

    void Begin(int64_t incident) {
        stage.UnlockAllScenes();  // or else the server demands a task for the incident
        EventGameUIAssist::BeginEventGame(incident);
        stage.WaitFor(startPanel);
        stage.Tap(startPanel, "Panel_down:Button_action");
        stage.WaitFor(phaseWindow);
        stage.WaitUntilGone(startPanel);
    }
    void SelectOfficer(int officer) {
        stage.Tap(phaseWindow, "Image:Panel:grid:" + std::to_string(officer) + ":Background:Icon");
    }
    // Ends the current phase.
    void SendOfficer(int officer) {
        SelectOfficer(officer);
        stage.Tap(phaseWindow, "Panel_left:btn_ok");
        stage.WaitFor(scoreWindow);
        stage.WaitUntilGone(phaseWindow);
        stage.WaitSeconds(3);  // until the score has been counted up
    }
    // The reward can raise the player's level, which opens another window.
    void CloseLevelUp() {
        if (stage.Windows().back() == "UI_levelup") stage.Tap("UI_levelup", "btnSure");
    }
    // The result has two pages.
    void CloseResult() {
        for (int page = 0; page < 2; ++page) {
            stage.WaitSeconds(1);
            stage.Tap(resultWindow, "Panel_win:Button_continue");
        }
        stage.WaitUntilGone(scoreWindow);
    }
    // Whether the selected officer has the first or second trait that the phase asks for. The toggle of a
    // trait is on if the officer has it.
    enum Trait { First, Second };
    bool HasTrait(Trait trait) const {
        std::string toggle = trait == First ? "Toggle" : "Toggle (1)";
        return stage.Find(phaseWindow, "Panel_left:Panel_keywords:" + toggle)
            ->Get<Platform::Toggle>()
            ->IsOn();
    }
};

}  // namespace

// Incident 1, which most tests play, has two phases.
TEST_F(Incident, GivesAScoreForEachPhaseAndThenAReward) {
    stage.EnterCityAndCollectReward();
    auto player = GlobalInfo::MY_PLAYER_INFO();
    for (float secondsBefore : {0, 40}) {  // After 40 s, closed windows have been unloaded.
        stage.WaitSeconds(secondsBefore);
        CloseLevelUp();
        auto coins = player->Coin();
        auto energy = player->Vit();
        Begin(1);

        // The first phase asks for two traits. Officer 2 has none of them, officer 1 has the second one.
        SelectOfficer(2);
        EXPECT_FALSE(HasTrait(Second));
        SelectOfficer(1);
        EXPECT_FALSE(HasTrait(First));
        EXPECT_TRUE(HasTrait(Second));
        SendOfficer(1);
        EXPECT_LT(player->Vit(), energy) << "the incident must cost energy";
        EXPECT_EQ(stage.Text(scoreWindow, totalScore), "50");
        EXPECT_THAT(stage.Text(scoreWindow, "Text"), Not(testing::HasSubstr("<policename>")))
            << "the placeholder must be replaced";

        stage.Tap(scoreWindow, continueButton);
        stage.WaitFor(phaseWindow);
        EXPECT_ANY_THROW(stage.Find(phaseWindow, "Image:Panel:grid:1")) << "must not offer the officer again";
        SendOfficer(2);
        EXPECT_EQ(stage.Text(scoreWindow, totalScore), "100");

        stage.Tap(scoreWindow, continueButton);
        stage.WaitFor(resultWindow);
        EXPECT_EQ(stage.Text(resultWindow, "Panel_win:Text_score"),
                  LocalizeModule::GetString("UI_sence_win.score",
                                            {LocalizeModule::GetString("ui.eventIngame1.score")}));
        EXPECT_EQ(stage.Text(resultWindow, "Panel_win:Text_score:Text_1"), "100");
        EXPECT_NE(stage.Text(resultWindow, "Panel_win:Panel_1:Text"), "")
            << "the result must tell how it ended";
        CloseResult();
        EXPECT_TRUE(stage.Until([&] { return player->Coin() >= coins + coinReward; }));
    }
}

TEST_F(Incident, ALongPressOnAnOfficerShowsAllTheirTraits) {
    stage.EnterCityAndCollectReward();
    Begin(1);
    auto toolTip = stage.Find(phaseWindow, "Image_keywords");
    auto traits = stage.Find(phaseWindow, "Image_keywords:grid");
    stage.Press(stage.CentreOf(*stage.Find(phaseWindow, "Image:Panel:grid:2:Background:Icon")));
    stage.WaitSeconds(1.5f);
    EXPECT_TRUE(toolTip->IsActive());
    EXPECT_EQ(traits->Children().size(), 1 + 3u) << "must be the template and three traits";
    stage.Release();
    stage.WaitSeconds(1);
    EXPECT_FALSE(toolTip->IsActive());
}

TEST_F(Incident, SendsTheOfficerAgainAfterAReconnect) {
    stage.EnterCityAndCollectReward();
    Begin(1);
    SelectOfficer(1);
    auto sendMessage = std::exchange(NetWorkEvents::SendMsg, {});  // The next request gets lost.
    stage.Tap(phaseWindow, "Panel_left:btn_ok");
    NetWorkEvents::SendMsg = sendMessage;
    NetWorkEvents::OnReconnected(/*lostRequests=*/{EngineCore::MessageDefine::CSEventPhaseFeedbackRequest});
    stage.WaitFor(scoreWindow);
}

TEST_F(Incident, ClosesWhenThePlayerQuitsAndLetsThemStartAnother) {
    stage.EnterCityAndCollectReward();
    Begin(1);
    stage.Tap(phaseWindow, "Button_pause");
    stage.WaitFor("UI_sence_pause");
    stage.WaitSeconds(1);
    stage.Tap("UI_sence_pause", "Button_quit");
    stage.WaitUntilGone("UI_sence_pause");
    stage.WaitUntilGone(phaseWindow);
    EXPECT_THAT(stage.Windows(), Contains("UI_mainpanel_1"));
    Begin(2);
}

TEST_F(Incident, QuitAfterTheLastPhaseLeadsToTheReward) {
    stage.EnterCityAndCollectReward();
    for (bool losesConnection : {false, true}) {
        CloseLevelUp();
        Begin(1);
        SendOfficer(1);
        stage.Tap(scoreWindow, continueButton);
        stage.WaitFor(phaseWindow);
        SendOfficer(2);
        int coins = GlobalInfo::MY_PLAYER_INFO()->Coin();
        stage.Tap(scoreWindow, "Button_pause");
        stage.WaitFor("UI_sence_pause");
        stage.WaitSeconds(1);
        if (losesConnection) {
            AllowErrorLines("ping/ping");
            ExpectErrorLine("event/reward");
            stage.server.Stop();
        }
        stage.Tap("UI_sence_pause", "Button_quit");
        if (losesConnection) {
            stage.WaitFor(dialog, /*seconds=*/40);  // opens when the request has failed
            stage.server.Start();
            stage.Tap(dialog, reconnectButton);
        }
        stage.WaitFor(resultWindow);
        EXPECT_TRUE(stage.Find(resultWindow, "Panel_win")->IsActive());
        CloseResult();
        EXPECT_TRUE(stage.Until([&] { return GlobalInfo::MY_PLAYER_INFO()->Coin() >= coins + coinReward; }));
    }
}

// The test takes the place of the game server.
struct IncidentWithoutServer : Incident {
    std::vector<NetWorkEvents::Request> requests;

    IncidentWithoutServer() {
        stage.WaitFor("UI_login_1");
        stage.WaitSeconds(1);
        EngineCore::FrameMgr::Instance().HideAllFrames();
        stage.WaitSeconds(1);
        NetWorkEvents::SendMsg =
            Platform::Bind([this](const NetWorkEvents::Request& request) { requests.push_back(request); });
    }
    template <class Request>
    int CountRequests() const {
        return static_cast<int>(std::count_if(requests.begin(), requests.end(), [](auto& request) {
            return bool(std::dynamic_pointer_cast<const Request>(request));
        }));
    }
    // Opens the window that shows the score of a phase.
    void OpenScore(int64_t phaseId, int64_t phaseScore, bool isPerfect) {
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam(
            {.UIName = scoreWindow + ".prefab",
             .Param = std::vector<int64_t>{phaseId, phaseScore, isPerfect}});
        stage.WaitFor(scoreWindow);
    }
    // Without EventGameManager::Init(), the incident has no phases left. So the button for the next phase
    // requests the reward.
    void OpenScoreOfLastPhase() {
        EventGameManager::Instance().Event_id = 1;
        OpenScore(/*phaseId=*/1, /*phaseScore=*/100, /*isPerfect=*/true);
    }
};

TEST_F(IncidentWithoutServer, DoesNotStartWithoutOfficers) {
    EventGameUIAssist::BeginEventGame(1);  // Without a login, the player has no officers.
    stage.WaitFor(startPanel);
    EXPECT_EQ(stage.Text(startPanel, "Image_event:Image_title:Text"),
              LocalizeModule::GetString("incident.marmalade"));
    stage.Tap(startPanel, "Panel_down:Button_action");
    stage.WaitSeconds(1);
    EXPECT_EQ(CountRequests<CSEventEnterRequest>(), 0);
}

TEST_F(IncidentWithoutServer, DoesNotStartIfTablesLackItOrAPhase) {
    ExpectErrorLine("no such incident: 999");
    EventGameUIAssist::BeginEventGame(999);
    auto& incident = const_cast<ConfEvent&>(*ConfEvent::Get(1));
    incident.phases.push_back(998);  // affects only this test, which runs in its own process
    ExpectErrorLine("incident 1: no such phase: 998");
    EventGameUIAssist::BeginEventGame(1);
    stage.WaitSeconds(1);
    EXPECT_THAT(stage.Windows(), testing::IsEmpty());
}

TEST_F(IncidentWithoutServer, PerfectPhasesHaveAnotherTextAndColour) {
    auto& game = EventGameManager::Instance();
    game.Event_id = 2;
    std::set<std::string> texts;
    std::set<std::array<uint8_t, 4>> colours;
    for (auto [phaseScore, isPerfect] : {std::pair(100, true), {50, false}, {0, false}}) {
        game.LastScore = 0;       // the total before the phase
        game.Score = phaseScore;  // the total after it
        OpenScore(/*phaseId=*/3, phaseScore, isPerfect);
        texts.insert(stage.Text(scoreWindow, "Image:Text (1)"));
        colours.insert(stage.Find(scoreWindow, "Image:Text (1)")->Get<Platform::Text>()->GetColour().Bytes());
        stage.WaitSeconds(3);
        EXPECT_EQ(stage.Find(scoreWindow, "Panel_top:Slider")->Get<Platform::Slider>()->GetValue() > 0,
                  phaseScore > 0)
            << "the bar must show the score";
        EngineCore::FrameMgr::Instance().HideAllFrames();
        stage.WaitUntilGone(scoreWindow);
    }
    EXPECT_EQ(texts.size(), 2u) << "must be one for perfect phases, and one for all others";
    EXPECT_EQ(colours.size(), 2u);
}

TEST_F(IncidentWithoutServer, RequestsTheRewardAtMostOnceInTenSeconds) {
    OpenScoreOfLastPhase();
    stage.Tap(scoreWindow, continueButton);
    stage.Tap(scoreWindow, continueButton);
    EXPECT_EQ(CountRequests<CSEventRewardRequest>(), 1);
    stage.WaitSeconds(10.5f);
    stage.Tap(scoreWindow, continueButton);
    EXPECT_EQ(CountRequests<CSEventRewardRequest>(), 2);
    NetWorkEvents::OnReconnected(/*lostRequests=*/{});
    stage.Tap(scoreWindow, continueButton);
    EXPECT_EQ(CountRequests<CSEventRewardRequest>(), 3)
        << "after a reconnect, the player must not have to wait";
}

TEST_F(IncidentWithoutServer, ThePlayerLosesIfTheServerRejectsTheRequestForTheReward) {
    OpenScoreOfLastPhase();
    stage.Tap(scoreWindow, continueButton);
    SCEventRewardResponse reply;
    reply.set_valuation(2);  // won with the full score
    reply.mutable_responsestatus()->set_code(invalidParameter);
    reply.add_rewards()->set_propid(1);
    ExpectErrorLine("a parameter is wrong");
    Receive(reply);
    stage.WaitFor(resultWindow);
    EXPECT_TRUE(stage.Find(resultWindow, "Panel_lose")->IsActive());
    EXPECT_FALSE(stage.Find(resultWindow, "Panel_win")->IsActive());
}

TEST_F(IncidentWithoutServer, OffersToRetryIfTheServerCannotSaveTheReward) {
    OpenScoreOfLastPhase();
    stage.Tap(scoreWindow, continueButton);
    SCEventRewardResponse reply;
    reply.mutable_responsestatus()->set_code(cannotSave);
    ExpectErrorLine("can't save the reward");
    Receive(reply);
    stage.WaitFor(dialog);
    stage.WaitSeconds(0.5f);
    stage.Tap(dialog, retryRewardButton);
    EXPECT_EQ(CountRequests<CSEventRewardRequest>(), 2);
    EXPECT_THAT(stage.Windows(), Not(Contains(resultWindow)));
    reply.clear_responsestatus();
    reply.set_valuation(1);  // won
    Receive(reply);
    stage.WaitFor(resultWindow);
    EXPECT_TRUE(stage.Find(resultWindow, "Panel_win")->IsActive());
}

TEST_F(IncidentWithoutServer, ReplacesThePlayerPlaceholderOnlyInTextsWithoutAnOfficerPlaceholder) {
    auto player = Platform::Make<PlayerInfo>(7);
    player->SetPlayerNickName("Ada");
    GlobalInfo::MY_PLAYER_ID = 7;
    PlayerInfoManager::Instance().AddPlayerInfo(player);
    for (auto [text, expected] :
         {std::pair("<policename> and <policename>", "Finch and Finch"),
          std::pair("<player>, <player>!", "Ada, Ada!"),
          std::pair("<policename> greets <player>", "Finch greets <player>"), std::pair("Nobody", "Nobody")})
        EXPECT_EQ(EventGameUIAssist::ExchangeKeyWords(text, "Finch"), expected);
}
