// In a search, a timed round of the game, the player looks for hidden items. Props help when the player taps
// their buttons in the HUD, and the officers of the player's team help by themselves. The effect of a prop or
// officer is called its skill. The server must allow each use of a skill, which then cools down.
// If the player taps a prop that they don't have, a panel of the HUD offers it for sale. Until the panel
// closes, the search is paused, and a separate window, pauseWindow, blurs the scene.
#include <gmock/gmock.h>

#include <atomic>

#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/OfficerTables.h"
#include "config/tables/PropTables.h"
#include "events/AudioEvents.h"
#include "events/game/MainGameEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/SkillEvents.h"
#include "game/search/GameSceneBase.h"
#include "game/search/GameSkills.h"
#include "game/search/SearchNames.h"
#include "main/MainScreenNavigator.h"
#include "platform/canvas/Image.h"
#include "platform/pointer/PointerEvent.h"
#include "support/ErrorLines.h"
#include "support/Receive.h"
#include "support/SearchStage.h"

using namespace QuarinGame;
using namespace Platform;
using namespace GameEvents;
using namespace EngineCore::EngineCoreEvents;

// Buttons of the HUD that use a prop. Which prop the fourth button uses depends on the scene.
const std::string magnifierButton = "Content[0]:Button_3";  // marks a hidden item
const std::string secondButton = "Content[1]:Button_3";
const std::string extraTimeButton = "Content[3]:Button_3";  // in normalScene
// In reversedNamesScene, where items' names are written backwards. The player has no mirror at first.
const std::string mirrorButton = "Content[3]:Button_3";
// Shows how many props are left. If none is left, it shows "0" during the cool-down, and then "+".
const std::string countLabel = ":Image:Text";

// Starts a search and taps the mirror, so that the HUD offers it for sale.
static void OpenOffer(SearchStage& stage) {
    stage.Enter(reversedNamesScene);
    stage.WaitSeconds(1);
    stage.Tap(hud, mirrorButton);
    stage.WaitFor(pauseWindow);
    stage.WaitSeconds(1);
}

TEST(Search, OffersAPropOnceAllAreUsedUp) {
    SearchStage stage;
    stage.Enter(normalScene);
    auto showsHint = [&] { return stage.Find(hud, "HintEffect[0]")->IsActive(); };
    stage.WaitSeconds(1);
    const auto coolDown = static_cast<float>(ConfSkill::Get(ConfProp::Get(1)->skillId)->cd);
    for (int left = 3; left > 0; --left) {
        EXPECT_EQ(stage.Text(hud, magnifierButton + countLabel), std::to_string(left));
        stage.Tap(hud, magnifierButton);
        EXPECT_TRUE(stage.Until(showsHint, 1)) << left << " left";
        stage.Tap(hud, magnifierButton);  // has no effect during the cool-down
        stage.WaitSeconds(coolDown + 1);
    }
    EXPECT_EQ(stage.Text(hud, magnifierButton + countLabel), "+");

    stage.Tap(hud, magnifierButton);
    stage.WaitFor(pauseWindow);
    stage.WaitSeconds(1);
    float before = stage.RemainingTime();
    stage.WaitSeconds(5);
    stage.Tap(hud, "btn_buy");
    stage.WaitUntilGone(pauseWindow);
    EXPECT_NEAR(stage.RemainingTime(), before, 1) << "the clock must stop while the offer is open";
    EXPECT_TRUE(stage.Until(showsHint, 1)) << "a bought prop must be used at once";
}

TEST(Search, PropsCanBeUsedAgainInTheNextSearch) {
    SearchStage stage;
    for (int left = 3; left > 1; --left) {
        stage.Enter(normalScene);
        stage.WaitSeconds(1);
        EXPECT_EQ(stage.Text(hud, magnifierButton + countLabel), std::to_string(left));
        stage.Tap(hud, magnifierButton);
        EXPECT_TRUE(stage.Until([&] { return stage.Find(hud, "HintEffect[0]")->IsActive(); }, 1))
            << left << " left";
        stage.Leave();  // during the cool-down
    }
}

TEST(Search, SixPropsHaveTheirOwnSounds) {
    SearchStage stage;
    stage.Enter(foggyScene);  // One of the props wipes away fog.
    std::string lastSound;
    AudioEvents::PlayEffectAudio = Bind([&](const std::string& sound, Weak<SceneObject>) {
        lastSound = sound;
        return Weak<AudioSource>();
    });
    int64_t prop = 0;
    // Props 1 to 6 have their own sounds, prop 7 has the common sound of buttons.
    for (auto* sound : {"item_xunwujing", "item_tanceyi", "item_boom", "item_jiashiqi", "item_shizhijin",
                        "item_yingjideng", "Button_Click_Common"}) {
        SCSkillEmitResponse reply;
        reply.set_propid(++prop);
        reply.set_skillid(ConfProp::Get(prop)->skillId);
        reply.set_result(1);  // success
        Receive(reply);
        EXPECT_EQ(lastSound, sound);
    }
}

// While the magnifier cools down, the buttons of props that the player doesn't have are disabled, too.
TEST(Search, APropBoughtDuringTheCoolDownCanBeUsedAfterIt) {
    SearchStage stage;
    stage.Enter(reversedNamesScene);
    constexpr int64_t magnifier = 1, mirror = 7;
    ASSERT_EQ(stage.Text(hud, mirrorButton + countLabel), "+");
    Skill_Event::OnSkillFinish(magnifier);  // starts the cool-down
    GlobalInfo::MY_PLAYER_INFO()->AddSingleBagInfo(mirror, 1);
    Skill_Event::OnSkillCDOver(magnifier);  // ends it
    EXPECT_EQ(stage.Text(hud, mirrorButton + countLabel), "1");
    stage.Tap(hud, mirrorButton);
    EXPECT_EQ(stage.Windows().back(), hud) << "a prop in the bag must be used, not offered";
}

// The client requests offers with SendMsg, and the use of skills with SendAsyncMsg. The following tests
// replace these functions to delay, count or lose requests.
TEST(Search, IgnoresAnOfferThatArrivesAfterTheEnd) {
    SearchStage stage;
    stage.Enter(reversedNamesScene);
    stage.WaitSeconds(1);
    auto send = NetWorkEvents::SendMsg;
    NetWorkEvents::Request delayed;
    NetWorkEvents::SendMsg = Bind([&](const NetWorkEvents::Request& request) { delayed = request; });
    stage.Tap(hud, mirrorButton);  // requests the offer
    ASSERT_TRUE(dynamic_cast<const CSMarketItemRequest*>(delayed.get()));
    // The search ends before the offer arrives.
    stage.SetRemainingTime(1);
    stage.WaitFor(resultWindow, 5);
    stage.WaitUntilGone(hud);
    send(delayed);
    stage.WaitSeconds(2);
    for (auto& window : stage.Windows()) EXPECT_NE(window, pauseWindow);
}

TEST(Search, WaitsAtZeroForTheReplyToAPropThatAddsTime) {
    SearchStage stage;
    auto send = NetWorkEvents::SendAsyncMsg;
    NetWorkEvents::Request delayed;
    NetWorkEvents::SendAsyncMsg = Bind([&](const NetWorkEvents::Request& request) {
        dynamic_cast<const CSSkillEmitRequest*>(request.get()) ? void(delayed = request) : send(request);
    });
    auto usePropInTheLastSeconds = [&] {
        stage.Enter(normalScene);
        stage.WaitSeconds(1);
        stage.SetRemainingTime(3);
        stage.Tap(hud, extraTimeButton);
        stage.WaitSeconds(6);  // The countdown reaches 0 while the request is delayed.
        EXPECT_THAT(stage.Windows(), testing::ElementsAre(hud));
        EXPECT_EQ(stage.RemainingTime(), 0);
    };
    usePropInTheLastSeconds();
    send(delayed);
    stage.WaitSeconds(1);
    EXPECT_NEAR(stage.RemainingTime(), 29, 1) << "the prop adds 30 s";
    stage.Leave();

    usePropInTheLastSeconds();
    stage.WaitFor(resultWindow, 12);  // The search ends when the request times out, 15 s after the tap.
}

TEST(Search, ClosesTheOfferAfterAPurchaseWhoseReplyWasLost) {
    // The server sells the prop, but its response gets lost, and the client opens a dialog. "Try again" only
    // repeats the connection, not the purchase. The client then requests the list of the player's props, and
    // finds the bought one in it.
    std::atomic<int> purchases = 0;
    auto losesResponse = [&](const std::string& path) {
        return path == "player/market/buy" && ++purchases == 1;
    };
    SearchStage stage(losesResponse);
    OpenOffer(stage);
    ExpectErrorLine("returned nothing");
    stage.Tap(hud, "btn_buy");
    stage.WaitFor(dialog);
    stage.WaitSeconds(1);
    stage.Tap(dialog, leftButton);  // "try again"
    stage.WaitUntilGone(pauseWindow);
    stage.WaitSeconds(1);
    EXPECT_FALSE(stage.Find(hud, "Panel_Buy")->IsActive());
    EXPECT_EQ(stage.Text(hud, mirrorButton + countLabel), "0") << "must be used at once, and cool down";
    EXPECT_EQ(purchases, 1) << "must not buy the prop again";
}

TEST(Search, APropStillTakesEffectIfTheReplyToItsUseWasLost) {
    std::atomic<int> uses = 0, lostBags = 0;
    SearchStage stage([&](const std::string& path) {
        if (path == "player/prop/list" && lostBags > 0) return lostBags-- > 0;
        return path == "skill/emit" && ++uses > 0;
    });
    stage.Enter(normalScene);
    AllowConnectionErrors();
    const auto coolDown = static_cast<float>(ConfSkill::Get(ConfProp::Get(1)->skillId)->cd);
    // After the first outage, the client requests the bag. The second one loses that.
    for (int outages : {1, 2}) {
        stage.WaitSeconds(coolDown + 1);
        lostBags = outages - 1;
        stage.Tap(hud, magnifierButton);
        for (int i = 0; i < outages; ++i) {
            stage.WaitFor(dialog);
            stage.WaitSeconds(1);
            stage.Tap(dialog, leftButton);  // "try again"
            stage.WaitUntilGone(dialog);
        }
        EXPECT_TRUE(stage.Until([&] { return stage.Find(hud, "HintEffect[0]")->IsActive(); }, 5));
        EXPECT_EQ(stage.Text(hud, magnifierButton + countLabel), std::to_string(3 - outages));
        EXPECT_EQ(uses, outages) << "must not use another one";
    }
}

// The connection is lost when the player uses the prop, and they log in again. Their next search has an
// outage, too.
TEST(Search, APropWhoseUseWasLostTakesNoEffectInTheNextSearch) {
    std::atomic<bool> isOffline = false;
    SearchStage stage([&](const std::string& path) {
        return isOffline && (path == "skill/emit" || path == "player/prop/list");
    });
    AllowConnectionErrors();
    auto reconnect = [&](const std::string& button) {
        stage.WaitFor(dialog);
        isOffline = false;
        stage.Tap(dialog, button);
    };
    stage.Enter(normalScene);
    stage.WaitSeconds(1);
    isOffline = true;
    stage.Tap(hud, magnifierButton);
    reconnect(rightButton);  // "Sign in again"
    ReturnToMainScreen(stage);
    stage.Enter(normalScene);
    isOffline = true;
    PlayerInfoManager::Instance().RefreshSoon();
    reconnect(leftButton);  // "try again"
    EXPECT_FALSE(stage.Until([&] { return stage.Find(hud, "HintEffect[0]")->IsActive(); }, 5));
}

TEST(Search, BuyingZeroPropsDoesNothing) {
    SearchStage stage;
    OpenOffer(stage);
    stage.Tap(hud, "btnReduce");  // from one prop to zero
    stage.Tap(hud, "btn_buy");
    stage.WaitSeconds(1);
    EXPECT_EQ(stage.Windows().back(), pauseWindow) << "must not open a message";
    EXPECT_TRUE(stage.Find(hud, "Panel_Buy")->IsActive());
}

TEST(Search, TheOfferStaysOpenWhenCoinsAreMissing) {
    SearchStage stage;
    OpenOffer(stage);
    int32_t coins = GlobalInfo::MY_PLAYER_INFO()->Coin();
    GlobalInfo::MY_PLAYER_INFO()->SetCoin(0);
    stage.Tap(hud, "btn_buy");
    stage.WaitFor(dialog);
    stage.WaitSeconds(1);
    stage.Tap(dialog, okButton);
    stage.WaitUntilGone(dialog);
    GlobalInfo::MY_PLAYER_INFO()->SetCoin(coins);
    EXPECT_THAT(stage.Windows(), testing::ElementsAre(hud, pauseWindow));
    stage.Tap(hud, "btn_buy");
    stage.WaitUntilGone(pauseWindow);
}

TEST(Search, PropButtonsCatchTapsOnlyInTheirCircle) {
    SearchStage stage;
    stage.Enter(normalScene);
    auto catches = [](const Vec2& at) { return !EventSystem::HitsAt(at).empty(); };
    auto first = stage.Find(hud, magnifierButton), second = stage.Find(hud, secondButton);
    Vec2 middle = SearchStage::CentreOf(*first), next = SearchStage::CentreOf(*second);
    for (bool isDisabled : {false, true}) {
        SCOPED_TRACE(isDisabled ? "disabled" : "enabled");
        // The buttons are disabled during the last second.
        if (isDisabled) stage.SetRemainingTime(0.5f);
        stage.Frame();
        EXPECT_TRUE(catches(middle));
        EXPECT_TRUE(catches(middle + Vec2(-35, 0))) << "inside the circle";
        EXPECT_FALSE(catches(middle + Vec2(-33, 33))) << "outside the circle";
        EXPECT_FALSE(catches((middle + next) * 0.5f)) << "between two buttons";
    }
}

// Plays for 80 s with an officer whose skill adds 5 s. The client requests its use 18 s after the start and
// after each reply, but not during clientCoolDown. The server has a cool-down of its own, 30 s, and refuses
// earlier requests. So it allows two uses, however often the client asks.
static void ExpectSkillRequests(int32_t clientCoolDown /*in seconds*/, int expectedRequests) {
    SearchStage stage;
    const_cast<ConfSkill*>(ConfSkill::Get(ConfOfficer::Get(1)->skillId))->cd = clientCoolDown;
    stage.Enter(normalScene);
    int requests = 0;
    auto send = NetWorkEvents::SendAsyncMsg;
    NetWorkEvents::SendAsyncMsg = Bind([&](const NetWorkEvents::Request& request) {
        requests += dynamic_cast<const CSSkillTimerEmitReq*>(request.get()) != nullptr;
        send(request);
    });
    float before = stage.RemainingTime();
    stage.WaitSeconds(80);
    EXPECT_EQ(requests, expectedRequests);
    EXPECT_NEAR(stage.RemainingTime(), before - 80 + 2 * 5, 1) << "the server must allow two uses";
}
TEST(Search, AnOfficerAsksToUseTheSkillEvery18Seconds) {
    ExpectSkillRequests(/*clientCoolDown=*/10, /*expectedRequests=*/4);
}
TEST(Search, AnOfficerDoesntAskDuringTheCoolDown) {
    ExpectSkillRequests(/*clientCoolDown=*/40, /*expectedRequests=*/2);
}

TEST(Search, AnOfficersIconStaysGreyAfterTheFirstUseOfTheSkill) {
    SearchStage stage;
    stage.Enter(normalScene);
    auto icon = stage.Find(hud, "Panel_1:Image_bufficon_1:icon")->Get<Image>();
    auto isGrey = [&] { return bool(icon->GetMaterial()); };  // Only grey icons have a material.
    EXPECT_FALSE(isGrey());
    ASSERT_TRUE(stage.Until(isGrey, 30));
    stage.WaitSeconds(40);  // longer than the cool-down
    EXPECT_TRUE(isGrey());
}

TEST(Search, SkillsWithoutAnEffectAlsoCoolDown) {
    SearchStage stage;
    constexpr int64_t magnifier = 1;
    auto* skill = const_cast<ConfSkill*>(ConfSkill::Get(ConfProp::Get(magnifier)->skillId));
    for (int32_t type : {3, 10, 15, 17}) {  // types without an effect
        skill->type = type;
        bool hasCooledDown = false;
        auto created = GameSkillFactory::CreateSkill(skill->id, Bind([&] { hasCooledDown = true; }));
        ASSERT_TRUE(created) << type;
        created->OnStart();
        stage.WaitSeconds(static_cast<float>(skill->cd) - 1);
        EXPECT_FALSE(hasCooledDown) << type;
        stage.WaitSeconds(2);
        EXPECT_TRUE(hasCooledDown) << type;
    }
    constexpr int32_t unknownType = 20;
    skill->type = unknownType;
    EXPECT_FALSE(GameSkillFactory::CreateSkill(skill->id, {}));
}

TEST(Search, AnOfficersLostRequestIsRepeatedAfterTheReconnect) {
    SearchStage stage;
    stage.Enter(normalScene);
    int requests = 0;
    auto send = NetWorkEvents::SendAsyncMsg;
    NetWorkEvents::SendAsyncMsg = Bind([&](const NetWorkEvents::Request& request) {
        bool isForOfficer = dynamic_cast<const CSSkillTimerEmitReq*>(request.get());
        bool isLost = isForOfficer && ++requests == 1;
        if (!isLost) send(request);
    });
    ASSERT_TRUE(stage.Until([&] { return requests == 1; }));
    stage.WaitSeconds(5);
    EXPECT_EQ(requests, 1) << "must wait for the reply";
    Receive(SCSceneReconnectResponse());
    stage.WaitSeconds(10);
    EXPECT_EQ(requests, 2);
}
