// Skills of props and officers in a search, and buying props there.
#include <gmock/gmock.h>

#include <atomic>

#include "client/player/PlayerInfo.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/OfficerTables.h"
#include "config/tables/PropTables.h"
#include "events/AudioEvents.h"
#include "events/game/MainGameEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/SkillEvents.h"
#include "game/search/GameSceneBase.h"
#include "game/search/GameSkills.h"
#include "platform/canvas/Image.h"
#include "platform/pointer/PointerEvent.h"
#include "support/ErrorLines.h"
#include "support/Receive.h"
#include "support/SearchStage.h"

using namespace QuarinGame;
using namespace Platform;
using namespace GameEvents;
using namespace EngineCore::EngineCoreEvents;

TEST(Search, APropIsUsedCoolsDownAndCanBeBoughtWhenNoneIsLeft) {
    SearchStage stage;
    stage.Enter(10101);
    const std::string magnifier = "Content[0]:Button_3", stock = magnifier + ":Image:Text";
    auto pointsAtSomething = [&] { return stage.Find("UI_sence_1", "HintEffect[0]")->IsActive(); };
    stage.Run(1);
    for (int left = 3; left > 0; --left) {
        EXPECT_EQ(stage.Text("UI_sence_1", stock), std::to_string(left));
        stage.Tap("UI_sence_1", magnifier);
        EXPECT_TRUE(stage.Until(pointsAtSomething, 1)) << left;
        stage.Tap("UI_sence_1", magnifier);
        stage.Run(11);
    }
    EXPECT_EQ(stage.Text("UI_sence_1", stock), "+");

    stage.Tap("UI_sence_1", magnifier);
    stage.WaitFor("UI_sence_pause");
    stage.Run(1);
    float before = SearchStage::Search()->GameTimer()->RemainTime();
    stage.Run(5);
    stage.Tap("UI_sence_1", "btn_buy");
    stage.WaitUntilGone("UI_sence_pause");
    EXPECT_NEAR(SearchStage::Search()->GameTimer()->RemainTime(), before, 1)
        << "the clock stops while the offer is open";
    EXPECT_TRUE(stage.Until(pointsAtSomething, 1)) << "a bought prop is used at once";
}

TEST(Search, EachPropHasItsSound) {
    SearchStage stage;
    stage.Enter(10102);
    std::string last;
    AudioEvents::PlayEffectAudio = Bind(nullptr, [&](const std::string& sound, Weak<SceneObject>) {
        last = sound;
        return Weak<AudioSource>();
    });
    int64_t prop = 0;
    for (auto* sound : {"item_xunwujing", "item_tanceyi", "item_boom", "item_jiashiqi", "item_shizhijin",
                        "item_yingjideng", "Button_Click_Common"}) {
        SCSkillEmitResponse reply;
        reply.set_propid(++prop);
        reply.set_skillid(ConfProp::Get(prop)->skillId);
        reply.set_result(1);
        Receive(reply);
        EXPECT_EQ(last, sound);
    }
}

// Buttons of missing props cool down together with the magnifier.
TEST(Search, APropBoughtDuringTheCoolDownCanBeUsedAfterIt) {
    SearchStage stage;
    stage.Enter(10105);
    constexpr int64_t magnifier = 1, mirror = 7;
    const std::string stock = "Content[3]:Button_3:Image:Text";
    ASSERT_EQ(stage.Text("UI_sence_1", stock), "+");
    Skill_Event::OnSkillFinish(magnifier);
    GlobalInfo::MY_PLAYER_INFO()->AddSingleBagInfo(mirror, 1);
    Skill_Event::OnSkillCDOver(magnifier);
    EXPECT_EQ(stage.Text("UI_sence_1", stock), "1");
    stage.Tap("UI_sence_1", "Content[3]:Button_3");
    EXPECT_TRUE(stage.Windows().back() == "UI_sence_1") << "no offer for a prop in the bag";
}

TEST(Search, IgnoresAnOfferThatArrivesAfterTheEnd) {
    SearchStage stage;
    stage.Enter(10105);
    stage.Run(1);
    auto send = NetWorkEvents::SendMsg;
    NetWorkEvents::Request late;
    NetWorkEvents::SendMsg = Bind(nullptr, [&](const NetWorkEvents::Request& request) { late = request; });
    stage.Tap("UI_sence_1", "Content[3]:Button_3");  // The bag has no hand mirror.
    ASSERT_TRUE(dynamic_cast<const CSMarketItemRequest*>(late.get()));
    MainGameEvents::AddGameTime(true, 1 - SearchStage::Search()->GameTimer()->RemainTime());
    stage.WaitFor("UI_sence_win", 5);
    stage.WaitUntilGone("UI_sence_1");
    send(late);
    stage.Run(2);
    for (auto& window : stage.Windows()) EXPECT_NE(window, "UI_sence_pause");
}

TEST(Search, WaitsAtZeroForTheReplyToAPropThatAddsTime) {
    SearchStage stage;
    auto left = [] { return SearchStage::Search()->GameTimer()->RemainTime(); };
    auto send = NetWorkEvents::SendAsyncMsg;
    NetWorkEvents::Request late;
    NetWorkEvents::SendAsyncMsg = Bind(nullptr, [&](const NetWorkEvents::Request& request) {
        dynamic_cast<const CSSkillEmitRequest*>(request.get()) ? void(late = request) : send(request);
    });
    auto useTheStopwatch = [&] {
        stage.Enter(10101);
        stage.Run(1);
        MainGameEvents::AddGameTime(true, 3 - left());
        stage.Tap("UI_sence_1", "Content[3]:Button_3");
        stage.Run(6);
        EXPECT_THAT(stage.Windows(), testing::ElementsAre("UI_sence_1"));
        EXPECT_EQ(left(), 0);
    };
    useTheStopwatch();
    send(late);
    stage.Run(1);
    EXPECT_NEAR(left(), 29, 1);
    stage.Leave();

    useTheStopwatch();
    stage.WaitFor("UI_sence_win", 12);  // The request has timed out.
}

TEST(Search, ClosesTheOfferWhenTheBagContainsThePropAfterALostReply) {
    std::atomic<int> bought = 0;
    SearchStage stage([&](const std::string& path) { return path == "player/market/buy" && ++bought == 1; });
    stage.Enter(10105);
    const std::string mirror = "Content[3]:Button_3";
    stage.Run(1);
    stage.Tap("UI_sence_1", mirror);
    stage.WaitFor("UI_sence_pause");
    stage.Run(1);
    ExpectErrorLine("returned nothing");
    stage.Tap("UI_sence_1", "btn_buy");
    stage.WaitFor("UI_popup_0");
    stage.Run(1);
    stage.Tap("UI_popup_0", "Panel_use:two:btn0");
    stage.WaitUntilGone("UI_sence_pause");
    stage.Run(1);
    EXPECT_FALSE(stage.Find("UI_sence_1", "Panel_Buy")->IsActive());
    EXPECT_EQ(stage.Text("UI_sence_1", mirror + ":Image:Text"), "0") << "the prop was used at once";
    EXPECT_EQ(bought, 1);
}

TEST(Search, BuyingZeroPropsDoesNothing) {
    SearchStage stage;
    stage.Enter(10105);
    stage.Run(1);
    stage.Tap("UI_sence_1", "Content[3]:Button_3");  // The bag has no hand mirror.
    stage.WaitFor("UI_sence_pause");
    stage.Run(1);
    stage.Tap("UI_sence_1", "btnReduce");
    stage.Tap("UI_sence_1", "btn_buy");
    stage.Run(1);
    EXPECT_EQ(stage.Windows().back(), "UI_sence_pause") << "no message opens";
    EXPECT_TRUE(stage.Find("UI_sence_1", "Panel_Buy")->IsActive());
}

TEST(Search, TheOfferStaysOpenWhenCoinsAreMissing) {
    SearchStage stage;
    stage.Enter(10105);
    stage.Run(1);
    stage.Tap("UI_sence_1", "Content[3]:Button_3");  // The bag has no hand mirror.
    stage.WaitFor("UI_sence_pause");
    stage.Run(1);
    int32_t coins = GlobalInfo::MY_PLAYER_INFO()->Coin();
    GlobalInfo::MY_PLAYER_INFO()->SetCoin(0);
    stage.Tap("UI_sence_1", "btn_buy");
    stage.WaitFor("UI_popup_0");
    stage.Run(1);
    stage.Tap("UI_popup_0", "Panel_use:one:btn0");
    stage.WaitUntilGone("UI_popup_0");
    GlobalInfo::MY_PLAYER_INFO()->SetCoin(coins);
    EXPECT_THAT(stage.Windows(), testing::ElementsAre("UI_sence_1", "UI_sence_pause"));
    stage.Tap("UI_sence_1", "btn_buy");
    stage.WaitUntilGone("UI_sence_pause");
}

TEST(Search, APropButtonCatchesTapsOnlyWithinItsCircleAlsoWhileDisabled) {
    SearchStage stage;
    stage.Enter(10101);
    auto catches = [](const Vec2& at) { return !EventSystem::HitsAt(at).empty(); };
    auto first = stage.Find("UI_sence_1", "Content[0]:Button_3"),
         second = stage.Find("UI_sence_1", "Content[1]:Button_3");
    Vec2 middle = SearchStage::CentreOf(*first), next = SearchStage::CentreOf(*second);
    for (bool rests : {false, true}) {
        if (rests) MainGameEvents::AddGameTime(true, 0.5f - SearchStage::Search()->GameTimer()->RemainTime());
        stage.Frame();
        EXPECT_TRUE(catches(middle)) << rests;
        EXPECT_TRUE(catches(middle + Vec2(-35, 0))) << rests;
        EXPECT_FALSE(catches(middle + Vec2(-33, 33))) << rests;
        EXPECT_FALSE(catches((middle + next) * 0.5f)) << rests;
    }
}

// Plays for 80 s. secondsGiven: added to the clock by the officer's skill.
static void ExpectHelp(int32_t restInSeconds, int timesAsked, float secondsGiven) {
    SearchStage stage;
    const_cast<ConfSkill*>(ConfSkill::Get(ConfOfficer::Get(1)->skillId))->cd = restInSeconds;
    stage.Enter(10101);
    int asked = 0;
    auto send = NetWorkEvents::SendAsyncMsg;
    NetWorkEvents::SendAsyncMsg = Bind(nullptr, [&](const NetWorkEvents::Request& request) {
        asked += dynamic_cast<const CSSkillTimerEmitReq*>(request.get()) != nullptr;
        send(request);
    });
    float before = SearchStage::Search()->GameTimer()->RemainTime();
    stage.Run(80);
    EXPECT_EQ(asked, timesAsked);
    EXPECT_NEAR(SearchStage::Search()->GameTimer()->RemainTime(), before - 80 + secondsGiven, 1);
}
TEST(Search, TheIconOfAUsedOfficerStaysGrey) {
    SearchStage stage;
    stage.Enter(10101);
    auto icon = stage.Find("UI_sence_1", "Panel_1:Image_bufficon_1:icon")->Get<Image>();
    EXPECT_FALSE(icon->GetMaterial());
    ASSERT_TRUE(stage.Until([&] { return bool(icon->GetMaterial()); }, 30));
    stage.Run(40);
    EXPECT_TRUE(icon->GetMaterial());
}

TEST(Search, SkillsWithoutAnEffectCoolDown) {
    SearchStage stage;
    constexpr int64_t magnifier = 1;
    auto* skill = const_cast<ConfSkill*>(ConfSkill::Get(ConfProp::Get(magnifier)->skillId));
    for (int32_t type : {3, 10, 15, 17}) {
        skill->type = type;
        bool hasEnded = false;
        auto made = GameSkillFactory::CreateSkill(skill->id, Bind(nullptr, [&] { hasEnded = true; }));
        ASSERT_TRUE(made) << type;
        made->OnStart();
        stage.Run(static_cast<float>(skill->cd) - 1);
        EXPECT_FALSE(hasEnded) << type;
        stage.Run(2);
        EXPECT_TRUE(hasEnded) << type;
    }
    skill->type = 20;
    EXPECT_FALSE(GameSkillFactory::CreateSkill(skill->id, {}));
}

TEST(Search, AnOfficerUsesTheSkillRepeatedly) { ExpectHelp(10, 4, 10); }

TEST(Search, AnOfficerUsesTheSkillAgainAfterALongCoolDown) { ExpectHelp(40, 2, 10); }

TEST(Search, AnOfficersLostRequestIsRepeatedAfterTheReconnect) {
    SearchStage stage;
    stage.Enter(10101);
    int asked = 0;
    auto send = NetWorkEvents::SendAsyncMsg;
    NetWorkEvents::SendAsyncMsg = Bind(nullptr, [&](const NetWorkEvents::Request& request) {
        bool asks = dynamic_cast<const CSSkillTimerEmitReq*>(request.get());
        if (!asks || ++asked > 1) send(request);
    });
    ASSERT_TRUE(stage.Until([&] { return asked == 1; }));
    stage.Run(5);
    EXPECT_EQ(asked, 1);
    Receive(SCSceneReconnectResponse());
    stage.Run(10);
    EXPECT_EQ(asked, 2);
}
