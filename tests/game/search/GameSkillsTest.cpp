// What tools and officers do in a search, and how tools are bought there.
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
#include "net/MessageHandler.h"
#include "platform/canvas/Image.h"
#include "platform/pointer/PointerEvent.h"
#include "support/ErrorLines.h"
#include "support/SearchStage.h"

using namespace QuarinGame;
using namespace Platform;
using namespace GameEvents;
using namespace EngineCore::EngineCoreEvents;

TEST(Search, AToolHelpsRestsAndIsBoughtWhenNoneIsLeft) {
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
    EXPECT_NEAR(SearchStage::Search()->GameTimer()->RemainTime(), before, 1) << "nobody hurries a customer";
    EXPECT_TRUE(stage.Until(pointsAtSomething, 1)) << "what was bought is used at once";
}

TEST(Search, AToolSoundsLikeWhatItDoes) {
    SearchStage stage;
    std::string last;
    auto hear = [&] {
        AudioEvents::PlayEffectAudio = Bind(nullptr, [&](const std::string& sound, Weak<SceneObject>) {
            last = sound;
            return Weak<AudioSource>();
        });
    };
    struct {
        int64_t scene, tool;
        const char* sound;
    } cases[] = {{10102, 1, "item_xunwujing"},     {10102, 2, "item_tanceyi"},
                 {10102, 3, "item_boom"},          {10102, 4, "item_jiashiqi"},
                 {10102, 5, "item_shizhijin"},     {10103, 6, "item_yingjideng"},
                 {10103, 7, "Button_Click_Common"}};
    for (auto& c : cases) {
        if (!SearchStage::Search() || SearchStage::Search()->SceneId() != c.scene) {
            if (SearchStage::Search()) stage.Leave();
            stage.Enter(c.scene);
            hear();
        }
        auto reply = std::make_shared<SCSkillEmitResponse>();
        reply->set_propid(c.tool);
        reply->set_skillid(ConfProp::Get(c.tool)->skillId);
        reply->set_result(1);
        EngineCore::MessageHandler::Call(1602, reply);
        EXPECT_EQ(last, c.sound);
    }
}

// A missing tool rests with the magnifier, and may be in the bag by the time that both have rested.
TEST(Search, ABoughtToolRestsNoLongerThanTheOthers) {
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
    EXPECT_TRUE(stage.Windows().back() == "UI_sence_1") << "nobody offers what is there";
}

TEST(Search, AnOfferThatComesTooLateIsForgotten) {
    SearchStage stage;
    stage.Enter(10105);
    stage.Run(1);
    auto send = NetWorkEvents::SendMsg;
    NetWorkEvents::Request late;
    NetWorkEvents::SendMsg = Bind(nullptr, [&](const NetWorkEvents::Request& request) { late = request; });
    stage.Tap("UI_sence_1", "Content[3]:Button_3");  // nobody has a hand mirror yet
    ASSERT_TRUE(dynamic_cast<const CSMarketItemRequest*>(late.get()));
    MainGameEvents::AddGameTime(true, 1 - SearchStage::Search()->GameTimer()->RemainTime());
    stage.WaitFor("UI_sence_win", 5);
    stage.WaitUntilGone("UI_sence_1");
    send(late);
    stage.Run(2);
    for (auto& window : stage.Windows()) EXPECT_NE(window, "UI_sence_pause");
}

TEST(Search, TimeThatWasAskedForInTimeComesHoweverSlowTheLineIs) {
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
    stage.WaitFor("UI_sence_win", 12);  // nobody waits for ever
}

TEST(Search, AToolWhosePurchaseWasNeverAnsweredIsOfferedNoMore) {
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
    stage.Tap("UI_popup_0", "Panel_use:two:btn1");
    stage.WaitUntilGone("UI_sence_pause");
    stage.Run(1);
    EXPECT_FALSE(stage.Find("UI_sence_1", "Panel_Buy")->IsActive());
    EXPECT_EQ(stage.Text("UI_sence_1", mirror + ":Image:Text"), "0") << "it was used at once";
    EXPECT_EQ(bought, 1);
}

TEST(Search, NothingIsBoughtForNothing) {
    SearchStage stage;
    stage.Enter(10105);
    stage.Run(1);
    stage.Tap("UI_sence_1", "Content[3]:Button_3");  // nobody has a hand mirror yet
    stage.WaitFor("UI_sence_pause");
    stage.Run(1);
    stage.Tap("UI_sence_1", "btnReduce");
    stage.Tap("UI_sence_1", "btn_buy");
    stage.Run(1);
    EXPECT_EQ(stage.Windows().back(), "UI_sence_pause") << "nobody is told off";
    EXPECT_TRUE(stage.Find("UI_sence_1", "Panel_Buy")->IsActive());
}

TEST(Search, AToolIsStillOfferedToPlayersWhoLackCoins) {
    SearchStage stage;
    stage.Enter(10105);
    stage.Run(1);
    stage.Tap("UI_sence_1", "Content[3]:Button_3");  // nobody has a hand mirror yet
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

TEST(Search, AToolCoversItsOwnCircleAlsoWhileItRests) {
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

// In 80 seconds, of which the officer gives some back.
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

// Types 3 to 10, 15 and 17.
TEST(Search, ASkillWithoutAnEffectCoolsDown) {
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

TEST(Search, AnOfficerHelpsAgainAndAgain) { ExpectHelp(10, 4, 10); }

TEST(Search, AnOfficerWhoRestsLongHelpsAgainAfterwards) { ExpectHelp(40, 2, 10); }

TEST(Search, AnOfficerWhoseRequestWasLostAsksAgain) {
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
    EngineCore::MessageHandler::Call(1116, std::make_shared<SCSceneReconnectResponse>());
    stage.Run(10);
    EXPECT_EQ(asked, 2);
}
