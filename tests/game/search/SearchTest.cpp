// A search as a player sees it: from the team's departure to the result.
#include <SDL2/SDL_keycode.h>
#include <gmock/gmock.h>

#include <algorithm>
#include <atomic>
#include <optional>

#include "client/player/PlayerInfo.h"
#include "client/services/LocalizeModule.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/services/PopUpManager.h"
#include "client/session/GameRoot.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/PropTables.h"
#include "config/tables/SceneTables.h"
#include "config/tables/ServiceTables.h"
#include "config/tables/StoryTables.h"
#include "effects/BlurEffects.h"
#include "engine/kernel/AudioModule.h"
#include "engine/kernel/TimeModule.h"
#include "events/AudioEvents.h"
#include "events/UIEvent.h"
#include "events/game/EnterEvents.h"
#include "events/game/MainGameEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/SkillEvents.h"
#include "game/city/BigWorldManager.h"
#include "game/scenes/CameraManager.h"
#include "game/search/GameSceneBase.h"
#include "game/search/GameSkills.h"
#include "game/search/SceneModule.h"
#include "game/search/ScreenDrawer.h"
#include "main/FindThing.h"
#include "main/Misfits.h"
#include "net/MessageHandler.h"
#include "platform/canvas/Canvas.h"
#include "platform/canvas/Text.h"
#include "platform/pointer/Controls.h"
#include "platform/pointer/PointerEvent.h"
#include "support/ErrorLines.h"
#include "support/SearchStage.h"
#include "support/Texts.h"

using namespace QuarinGame;
using namespace Platform;
using namespace GameEvents;
using namespace EngineCore::EngineCoreEvents;

TEST(Search, EverythingFoundIsAWin) {
    SearchStage stage;
    for (float secondsBefore : {0, 40}) {
        stage.Run(secondsBefore);
        stage.Enter(10101);
        auto all = MainGameEvents::GetSceneTaskItemEntityList().size();
        ASSERT_GT(all, 6u);
        EXPECT_EQ(MainGameEvents::GetCurrentFindingEntities().size(), 6u);
        while (all--) FindThing(stage);
        FindThing(stage);  // as if an officer had been faster: there is nothing to wait for
        stage.WaitFor("UI_sence_win");
        stage.WaitUntilGone("UI_sence_1");
        stage.GoHome("Panel_win:Button_continue");
    }
}

TEST(Search, ItsResultTellsOnceWhatATaskHasBroughtToLight) {
    SearchStage stage;
    auto tells = [&](bool story) {
        stage.Enter(10141);
        for (auto all = MainGameEvents::GetSceneTaskItemEntityList().size(); all > 0; --all) FindThing(stage);
        stage.WaitFor("UI_sence_win");
        auto found = stage.Find("UI_sence_win", "Panel_win:Panel_2:found");
        EXPECT_EQ(found->IsActive(), story);
        return found->Get<Text>();
    };
    auto text = tells(true);
    EXPECT_EQ(text->GetText(), LocalizeModule::GetString("task.desk.found"));
    for (auto* task : ConfTask::Array())
        if (ConfScene::Get(task->conditionSceneId))
            for (auto& translation : InEachLanguage(task->name + ".found")) {
                text->SetText(translation);
                EXPECT_THAT(Misfits(), testing::IsEmpty());
            }
    stage.GoHome("Panel_win:Button_continue");
    tells(false);
}

TEST(Search, WhatLiesBelowAWindowIsThereWhenItCloses) {
    SearchStage stage;
    stage.Enter(10101);
    for (auto& thing : MainGameEvents::GetCurrentFindingEntities())
        thing->SetEntityPosition({0, 0, -3});  // in the middle, where no drag is needed
    PopUpManager::OpenPopUp({.content = "friend_full"});
    stage.WaitFor("UI_popup_0");
    auto close = Bind(nullptr, [] { UIEvent::HideUIEvent("UI_popup_0.prefab"); });
    EngineCore::TimeModule::Instance().SetTimeout(close, 1);
    FindThing(stage);
}

TEST(Search, NobodyLooksForWhatAnOfficerHasFound) {
    SearchStage stage;
    stage.Enter(10101);
    for (auto& thing : MainGameEvents::GetCurrentFindingEntities())
        thing->SetEntityPosition({0, 0, -50});  // behind the player
    auto officer = Bind(nullptr, [] { MainGameEvents::AutoPickSceneItems(1); });
    EngineCore::TimeModule::Instance().SetTimeout(officer, 0.1f);
    FindThing(stage);
    EXPECT_EQ(MainGameEvents::GetFoundTaskItemEntityList().size(), 1u);
}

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

TEST(Search, FogIsWipedAwayAndLiftedByATool) {
    SearchStage stage;
    stage.Enter(10102);
    auto blur = CameraManager::GetPostFX<BlurWithMask>(EffectType::BlurWithMask);
    EXPECT_TRUE(blur->IsApply && blur->masked);
    Weak<Texture> mask = ScreenDrawer::instance()->DrawingTexture();
    EXPECT_EQ(blur->m_MaskTexture, mask);
    EXPECT_EQ(ScreenDrawer::instance()->Owner()->ChildCount(), 0u);
    stage.Press({300, 300});
    stage.Move({700, 300}, 0.5f);
    stage.Release();
    EXPECT_EQ(ScreenDrawer::instance()->Owner()->ChildCount(), 1u);

    MainGameEvents::EnableSceneSpecialEffect(false);
    EXPECT_FALSE(blur->IsApply);
    MainGameEvents::EnableSceneSpecialEffect(true);
    EXPECT_TRUE(blur->IsApply);
    EXPECT_NE(blur->m_MaskTexture, mask);
    EXPECT_EQ(blur->m_MaskTexture, ScreenDrawer::instance()->DrawingTexture());

    // The next room is clear.
    stage.Leave();
    EngineCore::EngineCoreEvents::UIEvent::BlurUIBackground(true);
    blur = CameraManager::GetPostFX<BlurWithMask>(EffectType::BlurWithMask);
    EXPECT_FALSE(blur->masked);
    EngineCore::EngineCoreEvents::UIEvent::BlurUIBackground(false);
    EXPECT_FALSE(blur->IsApply);
}

TEST(Search, ATorchLightsADarkRoomAndAToolAllOfIt) {
    SearchStage stage;
    stage.Enter(10103);
    auto darkness = CameraManager::GetPostFX<DarkSceneWithMask>(EffectType::DarkSceneWithMask);
    EXPECT_TRUE(darkness->IsApply);
    EXPECT_EQ(darkness->maskTex, ScreenDrawer::instance()->DrawingTexture());
    MainGameEvents::EnableSceneSpecialEffect(false);
    EXPECT_FALSE(darkness->IsApply);
    MainGameEvents::EnableSceneSpecialEffect(true);
    EXPECT_TRUE(darkness->IsApply);
    EXPECT_EQ(darkness->maskTex, ScreenDrawer::instance()->DrawingTexture());
}

TEST(Search, TheCountInSaysWhatIsUnusualAboutARoom) {
    SearchStage stage;
    const std::pair<int64_t, const char*> rooms[]{{10101, ""},
                                                  {10102, "ready.fog"},
                                                  {10103, "ready.dark"},
                                                  {10104, "ready.many"},
                                                  {10105, "ready.mirrored"}};
    for (auto& [scene, text] : rooms) {
        stage.ChooseTeam(scene);
        stage.Tap("UI_start_1", "Button_action");
        stage.WaitFor("UI_sence_ready");
        ASSERT_TRUE(stage.Until([&] { return stage.Find("UI_sence_ready", "UI_youxikaishi")->IsActive(); }));
        auto label = stage.Find("UI_sence_ready", "Image:Text_how");
        auto said = label->IsActive() ? label->Get<Text>()->GetText() : "";
        EXPECT_EQ(said, *text ? LocalizeModule::GetString(text) : "") << scene;
        stage.WaitUntilGone("UI_sence_ready");
        stage.Leave();
    }
}

TEST(Search, WhatARoomWantsStaysWrittenUntilThePlayerKnows) {
    SearchStage stage;
    auto isWritten = [&] { return stage.Find("UI_sence_1", "Image_how")->IsActive(); };
    auto tap = [&] {
        for (auto& thing : MainGameEvents::GetCurrentFindingEntities()) thing->SetCanBePicked(false);
        stage.TapAt(Vec2(300));
    };
    auto drag = [&] {
        stage.Press({300, 300});
        stage.Move({500, 300}, 0.3f);
        stage.Release();
        stage.Run(0.5f);
    };
    struct {
        const char* what;
        int64_t scene;
        std::function<void()> act;
        bool isEnough;
    } cases[]{
        {"a tap wipes no fog", 10102, tap, false},
        {"a drag does", 10102, drag, true},
        {"a tool lights all of it", 10103, [] { MainGameEvents::EnableSceneSpecialEffect(false); }, true},
        {"to look around is no answer to names that read backwards", 10105, drag, false},
        {"a find is", 10105, [&] { FindThing(stage); }, true},
        {"after a while everybody has read it", 10105, [&] { stage.Run(10); }, true},
    };
    for (auto& [what, scene, act, isEnough] : cases) {
        stage.Enter(scene);
        ASSERT_TRUE(stage.Until(isWritten, 10)) << what;
        auto* wanted = PlayMode(ConfScene::Get(scene)->playMode).HowToPlay();
        EXPECT_EQ(stage.Text("UI_sence_1", "Image_how:Text"), LocalizeModule::GetString(wanted));
        act();
        EXPECT_EQ(isWritten(), !isEnough) << what;
        stage.Leave();
    }
}

TEST(Search, WhatDropsStaysWhereItWasFoundWhileOneLooksAround) {
    SearchStage stage;
    stage.Enter(10101);
    auto drop = stage.Find("UI_sence_1", "PickedRandomDropEffect[0]");
    std::optional<Vec3> place;
    MainGameEvents::OnPickedSceneObject += Bind(nullptr, [&](const Weak<SceneItemEntity>& found) {
        if (!place && drop->IsActive()) place = found->EntityPosition();
    });
    while (!place) FindThing(stage);
    auto expectThere = [&] {
        Vec2 there(Camera::Main()->WorldToScreen(*place));
        EXPECT_LT(glm::distance(stage.CentreOf(*drop), there), 2);
        return there;
    };
    auto before = expectThere();
    float way = Camera::Main()->GetTransform()->Forward().x > 0 ? 200.0f : -200.0f;  // back to the middle
    stage.Press({500, 300});
    stage.Move({500 + way, 300}, 0.3f);
    stage.Release();
    stage.Run(0.3f);
    EXPECT_GT(glm::distance(expectThere(), before), 50);
}

TEST(Search, WhatMarksAPlaceBeforeADoorIsNotSeenBehindIt) {
    SearchStage stage;
    stage.Enter(10141);
    for (auto& thing : MainGameEvents::GetSceneTaskItemEntityList()) {
        thing->SetEntityPosition({0, 2, -0.45f});
        static_cast<SceneItemEntity&>(*thing).SetCanBePicked(false);
    }
    MainGameEvents::RequestHintSceneItemList(1, false);
    stage.Run(0.1f);
    auto mark = stage.Find("UI_sence_1", "HintEffect[0]");
    auto isSeen = [&] {
        Vec2 at = stage.CentreOf(*mark);
        return mark->IsActive() && at.x > 0 && at.x < Camera::screenSize.x;
    };
    EXPECT_TRUE(isSeen());
    auto door = Scenes::FindWithTag("sceneDoor");
    stage.TapAt(Vec2(Camera::Main()->WorldToScreen(door->GetTransform()->Position())));
    ASSERT_TRUE(stage.Find("UI_sence_1", "btnback")->IsActive());
    stage.Run(0.1f);
    EXPECT_FALSE(isSeen());
    stage.Tap("UI_sence_1", "btnback");
    stage.Run(0.1f);
    EXPECT_TRUE(isSeen());
}

TEST(Search, WhatLiesBehindADoorIsPointedOutAtTheDoorAlsoFromNearby) {
    SearchStage stage;
    stage.Enter(10141);
    stage.Run(1);
    for (auto& thing : MainGameEvents::GetSceneTaskItemEntityList())
        thing->SetEntityPosition({6.6f, -10.3f, 89.6f});
    stage.Pinch({300, 400}, 8);
    stage.Run(0.5f);
    MainGameEvents::RequestHintSceneItemList(1, true);
    stage.Run(1);
    auto mark = stage.Find("UI_sence_1", "HintEffect[0]");
    EXPECT_TRUE(mark->IsActive());
    stage.TapAt(stage.CentreOf(*mark));
    EXPECT_TRUE(stage.Find("UI_sence_1", "btnback")->IsActive()) << "it opens";
}

// The guide stops the clock until its player has tapped the magnifier.
TEST(Search, AMarkStaysWhenTheClockRunsOn) {
    SearchStage stage;
    stage.Enter(10101);
    stage.Run(1);
    MainGameEvents::LetSearchRest(RestReason::GUIDE, true);
    MainGameEvents::RequestHintSceneItemList(1, true);
    MainGameEvents::LetSearchRest(RestReason::GUIDE, false);
    stage.Run(1);
    EXPECT_TRUE(stage.Find("UI_sence_1", "HintEffect[0]")->IsActive());
    stage.Tap("UI_sence_1", "Button_pause");
    stage.WaitFor("UI_sence_pause");
    EXPECT_FALSE(stage.Find("UI_sence_1", "HintEffect[0]")->IsActive()) << "nobody looks on during a pause";
    stage.Run(5);
    stage.Tap("UI_sence_pause", "Button_continue");
    stage.WaitUntilGone("UI_sence_pause");
    stage.Run(1);
    EXPECT_TRUE(stage.Find("UI_sence_1", "HintEffect[0]")->IsActive()) << "it was paid for";
    stage.Run(4);
    EXPECT_FALSE(stage.Find("UI_sence_1", "HintEffect[0]")->IsActive());
}

TEST(Search, AHintThatComesDuringAPauseIsSeenAfterIt) {
    SearchStage stage;
    stage.Enter(10101);
    stage.Tap("UI_sence_1", "Button_pause");
    stage.WaitFor("UI_sence_pause");
    MainGameEvents::RequestHintSceneItemList(1, true);
    stage.Run(5);
    stage.Tap("UI_sence_pause", "Button_continue");
    stage.WaitUntilGone("UI_sence_pause");
    EXPECT_TRUE(stage.Find("UI_sence_1", "HintEffect[0]")->IsActive());
}

TEST(Search, TheLastFindIsSeenWhateverThePlayerOpens) {
    SearchStage stage;
    stage.Enter(10141);
    auto isInside = [&] { return stage.Find("UI_sence_1", "btnback")->IsActive(); };
    Vec2 door(Camera::Main()->WorldToScreen(Scenes::FindWithTag("sceneDoor")->GetTransform()->Position()));
    int misses = 0;
    MainGameEvents::OnErrorTouch += Bind(nullptr, [&](float, const Vec2&) { ++misses; });
    auto all = MainGameEvents::GetSceneTaskItemEntityList();
    for (auto& thing : all) thing->SetEntityPosition({0, 2, -0.45f});
    for (auto& thing : all) static_cast<SceneItemEntity&>(*thing).SetCanBePicked(false);
    for (int taps = 0; taps < 2; ++taps) stage.TapAt(door);
    ASSERT_TRUE(isInside());
    EXPECT_EQ(misses, 0);
    ASSERT_TRUE(stage.Until([] {
        MainGameEvents::AutoPickSceneItems(6);
        return SearchStage::Search()->CurGameStatus() == GameStatus::GAMEOVER;
    }));
    EXPECT_FALSE(isInside());
    stage.TapAt(door);
    EXPECT_FALSE(isInside());
}

TEST(Search, CanBeEnteredWhenTheLineIsBack) {
    SearchStage stage;
    auto sendAsync = std::exchange(NetWorkEvents::SendAsyncMsg, {});
    stage.ChooseTeam(10101);
    auto send = std::exchange(NetWorkEvents::SendMsg, {});
    stage.Tap("UI_start_1", "Button_action");
    NetWorkEvents::SendMsg = send;
    NetWorkEvents::SendAsyncMsg = sendAsync;
    NetWorkEvents::OnReconnected({1101, 1113});
    stage.Run(1);
    EXPECT_NE(stage.Text("UI_start_1", "Panel_time:Text_1"), "–") << "what the team brings";
    stage.Tap("UI_start_1", "Button_action");
    stage.WaitFor("UI_sence_1");
}

TEST(Search, ATeamOfNobodyCostsNothing) {
    SearchStage stage;
    stage.ChooseTeam(10101);
    stage.Run(1);
    ASSERT_NE(stage.Text("UI_start_1", "Panel_cost:Text_1"), "–");
    stage.Tap("UI_start_1", "Panel_role_1:RawImage_2:Button");
    auto late = std::make_shared<SCSearchSceneSelectOfficerResp>();
    late->set_costseconds(135);
    late->set_vitconsume(8);
    EngineCore::MessageHandler::Call(1114, late);
    for (auto* cost : {"Panel_time:Text_1", "Panel_cost:Text_1"})
        EXPECT_EQ(stage.Text("UI_start_1", cost), "–");
}

// It comes with the answer to a task's reward, and with a ping.
TEST(Search, ACallToTheCityThatComesTooLateLeavesItAlone) {
    SearchStage stage;
    stage.Enter(10101);
    BigWorldManager::Instance().EnterBigWorld();
    stage.Run(5);
    EXPECT_THAT(stage.Windows(), testing::ElementsAre("UI_sence_1"));
}

TEST(Search, ALostRewardIsAskedForAgain) {
    SearchStage stage;
    stage.Enter(10101);
    int asked = 0;
    auto send = NetWorkEvents::SendAsyncMsg;
    NetWorkEvents::SendAsyncMsg = Bind(nullptr, [&](const NetWorkEvents::Request& request) {
        bool isLost = dynamic_cast<const CSSceneRewardRequest*>(request.get()) && ++asked == 1;
        if (!isLost) send(request);
    });
    ASSERT_TRUE(stage.Until([] {
        MainGameEvents::AutoPickSceneItems(6);
        return SearchStage::Search()->CurGameStatus() == GameStatus::GAMEOVER;
    }));
    while (asked < 2) {  // with the next ping, every 4 s
        stage.Frame();
        ASSERT_THAT(stage.Windows(), testing::ElementsAre("UI_sence_1")) << "nobody looks at a bare room";
    }
    stage.WaitFor("UI_sence_win", 4);
    stage.GoHome("Panel_win:Button_continue");
}

// The server can't write it down, and would pay as soon as it can.
TEST(Search, ARewardThatWaitsForRoomCanBeAskedForAgainOrLeft) {
    SearchStage stage;
    stage.Enter(10101);
    int asked = 0;
    auto send = NetWorkEvents::SendAsyncMsg;
    NetWorkEvents::SendAsyncMsg = Bind(nullptr, [&](const NetWorkEvents::Request& request) {
        if (!dynamic_cast<const CSSceneRewardRequest*>(request.get()) || ++asked == 3) return send(request);
        auto refused = std::make_shared<SCSceneRewardResponse>();
        refused->mutable_responsestatus()->set_code(98);
        EngineCore::MessageHandler::Call(1104, refused);
    });
    auto win = [&] {
        ExpectErrorLine("can't write down");
        ASSERT_TRUE(stage.Until([] {
            MainGameEvents::AutoPickSceneItems(6);
            return SearchStage::Search()->CurGameStatus() == GameStatus::GAMEOVER;
        }));
    };
    auto answer = [&](const char* button) {
        stage.WaitFor("UI_popup_0");
        stage.Run(10);
        stage.Tap("UI_popup_0", button);
    };
    win();
    ExpectErrorLine("can't write down");
    answer("Panel_use:two:btn1");
    answer("Panel_use:two:btn1");
    stage.WaitFor("UI_sence_win");
    EXPECT_EQ(asked, 3);
    EXPECT_TRUE(stage.Find("UI_sence_win", "Panel_win")->IsActive());
    stage.GoHome("Panel_win:Button_continue");

    stage.Enter(10101);
    win();
    answer("Panel_use:two:btn0");
    stage.WaitFor("UI_sence_win");
    stage.GoHome("Panel_lose:Button_continue");
}

TEST(Search, TheClockPunishesMissesRestsInAPauseAndEndsTheSearch) {
    SearchStage stage;
    stage.Enter(10101);
    auto left = [] { return SearchStage::Search()->GameTimer()->RemainTime(); };
    float before = left();
    for (int i = 0; i < 5; ++i) MainGameEvents::OnErrorTouch(0, {300, 300});
    EXPECT_EQ(left(), before);
    MainGameEvents::OnErrorTouch(0, {300, 300});
    EXPECT_EQ(left(), before - 5);

    Platform::PointerInput::Key(SDLK_ESCAPE, 0);
    stage.WaitFor("UI_sence_pause");
    stage.Run(1);
    before = left();
    stage.Run(20);
    EXPECT_EQ(left(), before);
    Platform::PointerInput::Key(SDLK_ESCAPE, 0);
    stage.WaitUntilGone("UI_sence_pause");

    MainGameEvents::AddGameTime(true, 3 - left());
    stage.WaitFor("UI_sence_win", 5);
    EXPECT_TRUE(stage.Find("UI_sence_win", "Panel_lose")->IsActive());
    stage.GoHome("Panel_lose:Button_continue");
}

// What the page says comes true with the next search, and isn't said when there is nothing more to give.
TEST(Search, TellsHowMuchTimeThereIsNextTime) {
    SearchStage stage;
    int32_t before = 0, more = 0;  // seconds that were promised
    bool hadLess = false;
    auto play = [&](bool wins) {
        stage.Enter(10101);
        int32_t seconds = SearchStage::Search()->TotalTime();
        if (hadLess) {
            EXPECT_LT(seconds, before);
        } else if (before) {
            EXPECT_EQ(seconds, before + more);
        }
        before = seconds;
        stage.Run(1);
        if (wins)
            while (SearchStage::Search()->CurGameStatus() == GameStatus::GAMING)
                MainGameEvents::AutoPickSceneItems(6), stage.Run(1);
        else
            MainGameEvents::OnGameOver(GameResult::TIME_OUT);
        stage.WaitFor("UI_sence_win", 10);
        stage.Run(1);
        std::string page = wins ? "Panel_win" : "Panel_lose";
        auto label = stage.Find("UI_sence_win", page + ":Panel_2:new_time");
        auto text = label->Get<Text>()->GetText();
        hadLess = wins && label->IsActive();
        more = !wins && label->IsActive() ? std::stoi(text.substr(text.find_first_of("123456789"))) : 0;
        stage.GoHome(page + ":Button_continue");
    };
    play(false);
    EXPECT_GT(more, 0);
    while (more > 0) play(false);  // nobody gets more and more for ever
    for (int i = 0; i < 2; ++i) {
        play(true);
        EXPECT_TRUE(hadLess);
    }
}

TEST(Search, WhoeverIsTiredIsLedToTheMealInHisBagOrElseToTheShop) {
    SearchStage stage;
    constexpr int64_t pizza = 11;
    auto player = GlobalInfo::MY_PLAYER_INFO();
    for (std::string window : {"UI_store_energy", "UI_bag_1"}) {
        stage.ChooseTeam(10101);
        stage.Run(1);
        player->SetBagInfos({});
        if (window == "UI_bag_1") player->SetBagInfos({{pizza, 1}});
        ExpectErrorLine("not enough energy");
        MsgStatusCodeUtil::OnError(MsgStatusCodeUtil::VIT_OUT);
        stage.WaitFor("UI_popup_0");
        stage.Run(1);
        stage.Tap("UI_popup_0", "Panel_use:one:btn0");
        stage.WaitFor(window);
        stage.Run(1);
        if (window == "UI_store_energy")
            EngineCore::EngineCoreEvents::UIEvent::HideUIEvent(window + ".prefab");
    }
    stage.WaitUntilGone("UI_start_1");
    EXPECT_TRUE(stage.CanTap("UI_bag_1", "leftBtn:btnEnergy"));
}

TEST(Search, WhoeverIsTooTiredForAllOfThemHearsThatSomeCanGo) {
    SearchStage stage;
    stage.ChooseTeam(10101);
    stage.Tap("UI_start_1", "Panel_role_2:RawImage_1");
    stage.WaitFor("UI_select_police2");
    stage.Tap("UI_select_police2", "Button_send");
    stage.WaitUntilGone("UI_select_police2");
    stage.Run(1);
    auto& team = PoliceDispatchManager::Instance();
    int32_t cost = team.Total_vit_cost;
    auto player = GlobalInfo::MY_PLAYER_INFO();
    struct {
        int32_t energy;
        bool isTold;
    } cases[] = {{cost, false}, {cost - 1, true}, {1, false}, {cost, false}};
    ASSERT_GT(team.GetAll().size(), 1u);
    for (auto [energy, isTold] : cases) {
        SCOPED_TRACE(energy);
        player->ChangeVit(energy - player->Vit());
        EXPECT_EQ(stage.Text("UI_start_1", "hint") == LocalizeModule::GetString("start.smaller_team"),
                  isTold);
    }
    for (auto& translation : InEachLanguage("start.smaller_team")) {
        stage.Find("UI_start_1", "hint")->Get<Text>()->SetText(translation);
        EXPECT_THAT(Misfits(), testing::IsEmpty());
    }
}

TEST(Search, TheTeamThatWentLastIsTheFirstChoiceAlsoAfterARestart) {
    SearchStage stage;
    auto& team = PoliceDispatchManager::Instance();
    stage.Enter(10101);
    auto went = team.GetAllDispathOfficersID();
    ASSERT_FALSE(went.empty());
    stage.Leave();
    team.Clear();
    CommonHelper::OpenEnterGameSceneUI(10101, {});
    stage.WaitFor("UI_start_1");
    EXPECT_EQ(team.GetAllDispathOfficersID(), went);
}

TEST(Search, SomebodyIsReadyToGoToTheVeryFirst) {
    SearchStage stage;
    CommonHelper::OpenEnterGameSceneUI(10101, {});
    stage.Tap("UI_start_1", "Button_action");
    stage.WaitFor("UI_sence_1");
}

// Before his first search is won nobody has a pause button, and leaving the game presses none.
TEST(Search, ANewcomerWhoLeavesTheGameForAMomentLosesNoTime) {
    SearchStage stage;
    stage.Enter(10101);
    stage.Run(1);
    stage.Find("UI_sence_1", "Button_pause")->SetActive(false);
    float before = SearchStage::Search()->GameTimer()->RemainTime();
    stage.Minimise(true);
    stage.Run(300);
    stage.Minimise(false);
    stage.Run(1);
    EXPECT_THAT(stage.Windows(), testing::ElementsAre("UI_sence_1"));
    EXPECT_GT(SearchStage::Search()->GameTimer()->RemainTime(), before - 3);
}

TEST(Search, APauseHidesTheRoomAlsoBehindADoor) {
    SearchStage stage;
    stage.Enter(10141);
    auto isHidden = [] {
        auto effects = Camera::Main()->Owner()->Get<PostEffectBehaviour>();
        return effects && effects->GetPostFX<BlurWithMask>(EffectType::BlurWithMask)->IsApply;
    };
    stage.TapAt(
        Vec2(Camera::Main()->WorldToScreen(Scenes::FindWithTag("sceneDoor")->GetTransform()->Position())));
    ASSERT_TRUE(stage.Find("UI_sence_1", "btnback")->IsActive());
    EXPECT_FALSE(isHidden());
    stage.Tap("UI_sence_1", "Button_pause");
    stage.WaitFor("UI_sence_pause");
    EXPECT_TRUE(isHidden());
    stage.Tap("UI_sence_pause", "Button_continue");
    stage.WaitUntilGone("UI_sence_pause");
    EXPECT_FALSE(isHidden());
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

TEST(Search, LeadsBackToTheCaseFileInWhichItBegan) {
    SearchStage stage;
    const std::string file = "UI_archives_1", tabs = "Panel_down:grid:Toggle_";
    auto isOpen = [&] { return stage.CanTap(file, "leftBtn:ClueTag"); };
    auto lose = [&](const std::string& button) {
        stage.Enter(10101);
        MainGameEvents::OnGameOver(GameResult::TIME_OUT);
        stage.WaitFor("UI_sence_win", 5);
        stage.Run(1);
        stage.Tap("UI_sence_win", button);
        stage.WaitFor("UI_mainpanel_1", 60);
    };
    const std::string goOn = "Panel_lose:Button_continue";
    stage.Tap("UI_mainpanel_1", tabs + "1");
    stage.WaitFor(file);
    stage.Run(1);
    stage.ChooseTeam(10101);
    stage.Run(1);
    stage.Tap("UI_mainpanel_toparea", "Panel_top:Button_quit");
    stage.WaitUntilGone("UI_start_1");
    EXPECT_TRUE(stage.Until(isOpen, 1)) << "who thinks better of it is still there";

    lose(goOn);
    EXPECT_TRUE(stage.Until(isOpen, 5));
    lose("Panel_lose:Panel_2:Scroll View:Viewport[0]");
    stage.WaitFor("UI_Police");
    stage.Run(1);
    stage.Tap("UI_mainpanel_1", tabs + "0");
    stage.WaitUntilGone("UI_Police");
    lose(goOn);
    stage.Run(3);
    EXPECT_FALSE(isOpen()) << "that one began in the city";
}

TEST(Search, WhoeverWantsToLeaveIsAskedFirst) {
    SearchStage stage;
    stage.Enter(10101);
    stage.Tap("UI_sence_1", "Button_pause");
    stage.WaitFor("UI_sence_pause");
    // What is meant to be pressed loses nothing.
    for (auto* answer : {"Panel_use:two:btn1", "Panel_use:two:btn0"}) {
        stage.Run(1);
        ASSERT_TRUE(stage.CanTap("UI_sence_pause", "Button_quit"));
        stage.Tap("UI_sence_pause", "Button_quit");
        stage.WaitFor("UI_popup_0");
        stage.Run(1);
        stage.Tap("UI_popup_0", answer);
        stage.WaitUntilGone("UI_popup_0");
    }
    stage.WaitFor("UI_mainpanel_1", 60);
}

TEST(Search, WhoeverSaysThatHeLeavesDoesSoWhateverHeTappedMeanwhile) {
    SearchStage stage;
    stage.Enter(10101);
    stage.Tap("UI_sence_1", "Button_pause");
    stage.WaitFor("UI_sence_pause");
    stage.Run(1);
    for (auto* button : {"Button_quit", "Button_continue"})
        stage.TapAt(stage.CentreOf(*stage.Find("UI_sence_pause", button)));
    stage.WaitUntilGone("UI_sence_pause");
    stage.Tap("UI_popup_0", "Panel_use:two:btn0");
    stage.WaitFor("UI_mainpanel_1", 60);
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

TEST(Search, RestsThroughAnOutageForAsLongAsThePlayerWants) {
    AllowErrorLines("ping/ping");
    SearchStage stage;
    stage.Enter(10101);
    auto left = [] { return SearchStage::Search()->GameTimer()->RemainTime(); };
    auto loseTheLine = [&] {
        stage.server.Stop();
        stage.WaitFor("UI_popup_0", 40);
        stage.server.Start();
        stage.Tap("UI_popup_0", "Panel_use:two:btn1");
        stage.WaitUntilGone("UI_popup_0");
        stage.Run(3);
    };
    stage.Tap("UI_sence_1", "Button_pause");
    stage.WaitFor("UI_sence_pause");
    float before = left();
    loseTheLine();
    EXPECT_EQ(left(), before);

    // The wish to go on is lost with the line.
    ExpectErrorLine("scene/resume");
    stage.server.Stop();
    stage.Tap("UI_sence_pause", "Button_continue");
    loseTheLine();
    EXPECT_EQ(left(), before);
    stage.Tap("UI_sence_pause", "Button_continue");
    stage.WaitUntilGone("UI_sence_pause");
    stage.Run(1);
    EXPECT_LT(left(), before);

    // Without a pause of the player's own it goes on with the line.
    loseTheLine();
    EXPECT_LT(left(), before - 3);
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
TEST(Search, AnOfficerShowsHowLongHeRests) {
    SearchStage stage;
    stage.Enter(10101);
    const std::string badge = "Panel_1:Image_bufficon_1";
    auto left = [&] { return stage.Find("UI_sence_1", badge + ":FillImage")->Get<Image>()->GetFillAmount(); };
    auto isGray = [&] {
        return bool(stage.Find("UI_sence_1", badge + ":icon")->Get<Image>()->GetMaterial());
    };
    EXPECT_EQ(left(), 0);
    ASSERT_TRUE(stage.Until([&] { return left() > 0; }, 30));
    constexpr float untilTheServerLetsHim = 30;
    stage.Run(untilTheServerLetsHim / 2);
    EXPECT_NEAR(left(), 0.5f, 0.05f);
    EXPECT_TRUE(isGray());
    stage.Run(untilTheServerLetsHim / 2 + 0.5f);
    EXPECT_EQ(left(), 0);
    EXPECT_FALSE(isGray());
}
TEST(Search, AnOfficerHelpsAgainAndAgain) { ExpectHelp(10, 4, 10); }
TEST(Search, AnOfficerWhoRestsLongHelpsAgainAfterwards) { ExpectHelp(40, 2, 10); }

// Where many of one thing are sought only six are listed at a time.
TEST(Search, EachOfManyCountsWhetherItIsListedOrNot) {
    SearchStage stage;
    stage.Enter(10104);
    int misses = 0;
    MainGameEvents::OnErrorTouch += Bind(nullptr, [&](float, const Vec2&) { ++misses; });
    auto all = MainGameEvents::GetSceneTaskItemEntityList();
    ASSERT_GT(all.size(), 6u);
    for (size_t left = all.size(); left-- > 0;) {
        auto& last = static_cast<SceneItemEntity&>(*all[left]);
        auto at = LookFor(stage, last);
        ASSERT_TRUE(at);
        stage.TapAt(*at);
        EXPECT_TRUE(MainGameEvents::IsSceneItemFound(last.EntityId));
        if (left != all.size() - 2) continue;
        stage.Run(3);
        EXPECT_EQ(MainGameEvents::GetCurrentFindingEntities().size(), 6u);
        auto heap = stage.CentreOf(*stage.Find("UI_sence_1", "Panel_3"));
        for (int slot = 0; slot < 6; ++slot) {
            auto chip = "Container[" + std::to_string(slot) + "]";
            EXPECT_THAT(stage.Text("UI_sence_1", chip + ":Text"), testing::HasSubstr("2\u00a0/"));
            EXPECT_LT(glm::distance(stage.CentreOf(*stage.Find("UI_sence_1", chip)), heap), 30);
        }
    }
    EXPECT_EQ(misses, 0);
    stage.WaitFor("UI_sence_win");
}

TEST(Search, ATapThatFetchesTheTorchIsNoMiss) {
    SearchStage stage;
    stage.Enter(10103);
    for (auto& thing : MainGameEvents::GetSceneTaskItemEntityList())
        static_cast<SceneItemEntity&>(*thing).SetCanBePicked(false);
    int misses = 0;
    MainGameEvents::OnErrorTouch += Bind(nullptr, [&](float, const Vec2&) { ++misses; });
    struct {
        Vec2 at;
        int misses;
        const char* why;
    } taps[]{{{150, 300}, 0, "into the dark"},
             {{190, 330}, 1, "in the light"},
             {{900, 300}, 1, "into the dark on the other side"}};
    for (auto& tap : taps) {
        stage.TapAt(tap.at);
        stage.Run(1);
        EXPECT_EQ(misses, tap.misses) << tap.why;
    }
    stage.Run(5);
    stage.TapAt(taps[2].at);
    EXPECT_EQ(misses, 1) << "the torch has gone out";
    MainGameEvents::EnableSceneSpecialEffect(false);
    stage.Run(1);
    stage.TapAt(taps[0].at);
    EXPECT_EQ(misses, 2) << "the whole room is lit";
}

TEST(Search, TheSecondHalfOfADoubleClickIsNoMiss) {
    SearchStage stage;
    stage.Enter(10101);
    int misses = 0;
    MainGameEvents::OnErrorTouch += Bind(nullptr, [&](float, const Vec2&) { ++misses; });
    auto thing = MainGameEvents::GetCurrentFindingEntities().front();
    auto at = LookFor(stage, *thing);
    ASSERT_TRUE(at);
    for (auto& other : MainGameEvents::GetCurrentFindingEntities()) other->SetCanBePicked(other == thing);
    stage.TapAt(*at);
    stage.TapAt(*at + Vec2(3, 0));
    EXPECT_TRUE(MainGameEvents::IsSceneItemFound(thing->EntityId));
    EXPECT_EQ(misses, 0);
    stage.Run(0.5f);
    for (auto& other : MainGameEvents::GetSceneTaskItemEntityList())
        static_cast<SceneItemEntity&>(*other).SetCanBePicked(false);
    stage.TapAt(*at);
    EXPECT_EQ(misses, 1);
    stage.TapAt(*at + 60.0f * glm::normalize(Camera::screenSize / 2.0f - *at));
    EXPECT_EQ(misses, 2) << "that is another place";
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

TEST(Search, AHintThatNobodyWouldSeeTurnsTheView) {
    SearchStage stage;
    stage.Enter(10101);
    stage.Run(1);
    auto next = MainGameEvents::GetSceneItemEntityList(1).front();
    auto eye = Camera::Main()->GetTransform();
    auto isSeen = [&] {
        Vec2 at(Camera::Main()->WorldToScreen(next->EntityPosition()));
        return Rectangle{0, 0, Camera::screenSize.x, Camera::screenSize.y}.Contains(at) &&
               EventSystem::HitsAt(at).empty();
    };
    next->SetEntityPosition({0, -3.4f, -0.3f});
    ASSERT_FALSE(isSeen()) << "it lies under the list";
    Vec3 before;
    for (Vec3 place : {Vec3(0, -3.4f, -0.3f), Vec3(7.8f, 3, -0.1f), Vec3(-7.8f, -3.4f, -0.1f)}) {
        next->SetEntityPosition(place);
        ASSERT_FALSE(isSeen());
        before = eye->Forward();
        MainGameEvents::RequestHintSceneItemList(1, false);
        stage.Run(1);
        EXPECT_TRUE(Near(eye->Forward(), before)) << "nobody asked for it";
        MainGameEvents::RequestHintSceneItemList(1, true);
        stage.Run(1);
        EXPECT_TRUE(isSeen()) << place.x << ", " << place.y;
    }
    before = eye->Forward();
    MainGameEvents::RequestHintSceneItemList(1, true);
    stage.Run(1);
    EXPECT_TRUE(Near(eye->Forward(), before)) << "one sees it already";
}

TEST(Search, AScanIsSeenByWhoeverAskedForIt) {
    SearchStage stage;
    stage.Enter(10101);
    stage.Run(1);
    auto listed = MainGameEvents::GetCurrentFindingEntities();
    ASSERT_EQ(listed.size(), 6u);
    const float underTheList = -3.4f;
    for (size_t i = 0; i < 3; ++i) {
        listed[i]->SetEntityPosition({0, underTheList, -0.3f});
        listed[i + 3]->SetEntityPosition({3 * static_cast<float>(i) - 3, 0, -0.3f});
    }
    auto pointsAt = [&] {
        std::vector<int> places;
        for (int i = 0; i < 6; ++i) {
            auto mark = stage.Find("UI_sence_1", "HintEffect[" + std::to_string(i) + "]");
            Vec2 at = stage.CentreOf(*mark);
            for (int item = 0; item < 6; ++item) {
                auto place = listed[static_cast<size_t>(item)]->EntityPosition();
                if (mark->IsActive() && glm::distance(at, Vec2(Camera::Main()->WorldToScreen(place))) < 5)
                    places.push_back(item);
            }
        }
        return places;
    };
    auto wave = stage.Find("UI_sence_1", "UI_tancebo");
    for (bool isDisturbed : {false, true}) {
        stage.Pinch({200, 500}, 8);
        stage.Run(0.5f);
        MainGameEvents::ScanAndNotifyHintItems(3, 3, true);
        ASSERT_TRUE(stage.Until([&] { return wave->IsActive(); }, 1));
        EXPECT_LT(stage.CentreOf(*wave).x, 50) << "it crosses the whole picture";
        if (isDisturbed) {
            stage.Run(1);
            stage.Tap("UI_sence_1", "Button_pause");
            stage.WaitFor("UI_sence_pause");
            stage.Run(5);
            stage.Tap("UI_sence_pause", "Button_continue");
            stage.WaitUntilGone("UI_sence_pause");
        }
        stage.Run(3.5f);
        EXPECT_THAT(pointsAt(), testing::UnorderedElementsAre(3, 4, 5)) << isDisturbed;
        EXPECT_TRUE(CameraManager::IsGameCameraControllerEnabled());
        stage.Run(4);
        EXPECT_THAT(pointsAt(), testing::IsEmpty());
    }
    // When nothing else is left, one looks there.
    for (size_t i = 0; i < 6; ++i)
        listed[i]->SetEntityPosition({static_cast<float>(i) - 3, underTheList, -0.3f});
    MainGameEvents::ScanAndNotifyHintItems(3, 3, true);
    stage.Run(4.2f);
    ASSERT_EQ(pointsAt().size(), 3u);
    for (int item : pointsAt()) {
        auto place = listed[static_cast<size_t>(item)]->EntityPosition();
        EXPECT_THAT(EventSystem::HitsAt(Vec2(Camera::Main()->WorldToScreen(place))), testing::IsEmpty());
    }
}

TEST(Search, TheFogComesBackWithTheEndOfTheLastLight) {
    SearchStage stage;
    stage.Enter(10102);
    auto isClear = [] { return !CameraManager::GetPostFX<BlurWithMask>(EffectType::BlurWithMask)->IsApply; };
    constexpr int64_t lensCloth = 105, officersLight = 501;
    auto cloth = GameSkillFactory::CreateSkill(lensCloth, {}),
         officer = GameSkillFactory::CreateSkill(officersLight, {});
    auto seconds = [](int64_t skill) { return static_cast<float>(ConfSkill::Get(skill)->gain); };
    ASSERT_LT(seconds(officersLight), seconds(lensCloth));
    officer->OnStart();
    stage.Run(2);
    cloth->OnStart();
    stage.Run(seconds(officersLight));
    EXPECT_TRUE(isClear()) << "only the shorter one has ended";
    MainGameEvents::OnGameStatusChange(GameStatus::PAUSE);
    stage.Run(30);
    MainGameEvents::OnGameStatusChange(GameStatus::GAMING);
    EXPECT_TRUE(isClear()) << "nobody had anything of it meanwhile";
    stage.Run(seconds(lensCloth) - seconds(officersLight) + 1);
    EXPECT_FALSE(isClear());
}

TEST(Search, AHandMirrorTurnsNoNameTwice) {
    SearchStage stage;
    stage.Enter(10105);
    auto plainNames = [&] {
        int plain = 0, slot = 0;
        for (auto& item : MainGameEvents::GetCurrentFindingEntities()) {
            auto name = LocalizeModule::GetString(Confexhibit::Get(item->EntityData->itemID)->name);
            plain += stage.Text("UI_sence_1", "Panel_2:Image_" + std::to_string(++slot) + ":Text") == name;
        }
        return plain;
    };
    for (int plain : {0, 3, 6, 6}) {
        EXPECT_EQ(plainNames(), plain);
        MainGameEvents::RevertItemNameToNormal(3);
    }
}

TEST(Search, ANameFitsOneLineSoThatItCanBeReadBackwards) {
    SearchStage stage;
    stage.Enter(10105);
    auto label = stage.Find("UI_sence_1", "Panel_2:Image_1:Text")->Get<Text>();
    for (auto* exhibit : Confexhibit::Array())
        for (auto& text : InEachLanguage(exhibit->name)) {
            EXPECT_LE(label->WidthOf(text), label->Owner()->GetRect()->Size().x) << text;
            EXPECT_GE(ToCodePoints(text).size(), 3u) << text << " is read at a glance";
        }
}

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

TEST(Search, PlaysItsOwnTuneWhenMusicIsSwitchedOnAgain) {
    SearchStage stage;
    stage.Enter(10101);
    stage.Tap("UI_sence_1", "Button_pause");
    stage.WaitFor("UI_sence_pause");
    std::vector<std::string> begun;
    auto play = AudioEvents::AddAndPlayMusic;
    AudioEvents::AddAndPlayMusic = Bind(nullptr, [&](const EngineCore::PlayAudioInfo& info) {
        begun.push_back(info.Name);
        return play(info);
    });
    stage.Tap("UI_sence_pause", "Toggle_1");
    stage.Run(1);
    stage.Tap("UI_sence_pause", "Toggle_1");
    stage.Run(1);
    for (auto& tune : begun) EXPECT_EQ(tune, "music_search.ogg");
    EXPECT_TRUE(GlobalInfo::Enable_Music());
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

TEST(Search, NobodyIsSentTwice) {
    SearchStage stage;
    stage.ChooseTeam(10101);
    stage.Tap("UI_start_1", "Panel_role_2:RawImage_1");
    stage.WaitFor("UI_select_police2");
    stage.Run(1);
    EXPECT_EQ(stage.Text("UI_select_police2", "Text_number").substr(0, 2), "2/") << "the first who is free";
    auto send = stage.Find("UI_select_police2", "Button_send")->Get<Button>();
    EXPECT_TRUE(send->IsInteractable());
    UIEvents::UI_Select_Police_Event::OnIndexChosen(0);
    stage.Run(1);
    EXPECT_FALSE(send->IsInteractable());
    stage.Tap("UI_select_police2", "Button_send");
    stage.Run(1);
    EXPECT_EQ(stage.Windows().back(), "UI_select_police2");

    // Whoever taps beside the faces while they glide stops nothing.
    UIEvents::UI_Select_Police_Event::OnIndexChosen(1);
    stage.Run(0.1f);
    auto row = stage.Find("UI_select_police2", "Panel_Curve");
    stage.TapAt(stage.CentreOf(*row) - Vec2(row->GetRect()->Size().x * Canvas::ScaleFactor() / 2 - 8, 0));
    stage.Run(1);
    EXPECT_TRUE(stage.Find("UI_select_police2", "Text_name")->IsActive());
    EXPECT_TRUE(send->IsInteractable());
}

TEST(Search, IsOfferedToVisitorsByAList) {
    ClientStage stage;
    stage.ComeHome();
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent("UI_TempChapter");
    stage.WaitFor("UI_TempChapter");
    auto room = stage.Text("UI_TempChapter", "Content[1]:Text_name");
    stage.Tap("UI_TempChapter", "Content[1]:Buttongift");
    stage.WaitFor("UI_start_1");
    stage.WaitUntilGone("UI_TempChapter");
    EXPECT_EQ(stage.Text("UI_start_1", "Image_sence:RawImage:Text"), room);
}

TEST(Search, EndsWithTheSession) {
    SearchStage stage;
    stage.Enter(10101);
    GameRoot::Instance()->GameFSM().GotoState(ClientFSM::LOGIN);
    stage.Run(SearchStage::Search() ? SearchStage::Search()->GameTimer()->RemainTime() + 5 : 5);
    EXPECT_FALSE(SearchStage::Search());
    for (auto& window : stage.Windows()) EXPECT_NE(window, "UI_sence_win");
}
