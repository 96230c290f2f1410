// A search as a player sees it: from the team's departure to the result.
#include <gtest/gtest.h>

#include <algorithm>

#include "client/services/CommonHelper.h"
#include "client/session/GameRoot.h"
#include "client/session/GlobalInfo.h"
#include "effects/BlurEffects.h"
#include "events/UIEvent.h"
#include "events/game/MainGameEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/SceneEvents.h"
#include "game/search/CameraManager.h"
#include "game/search/GameSceneBase.h"
#include "game/search/SceneModule.h"
#include "game/search/ScreenDrawer.h"
#include "support/ClientStage.h"

using namespace QuarinGame;
using namespace Platform;
using namespace GameEvents;

namespace {

class SearchStage : public ClientStage {
public:
    SearchStage() { ComeHome(); }

    void Enter(int64_t scene) {
        CommonHelper::OpenEnterGameSceneUI(scene, {});
        WaitFor("UI_start_1");
        Tap("UI_start_1", "Panel_role_1:RawImage_1");
        WaitFor("UI_select_police2");
        Tap("UI_select_police2", "Button_send");
        WaitUntilGone("UI_select_police2");
        Tap("UI_start_1", "Button_action");
        WaitFor("UI_sence_1");
        ASSERT_TRUE(Until([] { return Search()->CurGameStatus() == GameStatus::GAMING; }));
    }
    // What dropped may have brought a new level, which is celebrated first.
    void GoHome(const std::string& button) {
        Tap("UI_sence_win", button);
        auto shows = [this](const char* window) {
            auto shown = Windows();
            return std::find(shown.begin(), shown.end(), window) != shown.end();
        };
        ASSERT_TRUE(Until([&] { return shows("UI_mainpanel_1") || shows("UI_levelup"); }, 60));
        if (shows("UI_levelup")) Tap("UI_levelup", "btnSure");
        WaitFor("UI_mainpanel_1", 60);
    }
    static Weak<GameSceneBase> Search() { return SceneModule::Instance()->CurrentSearch(); }

    static std::vector<Weak<SceneItemEntity>> Listed() { return MainGameEvents::GetCurrentFindingEntities(); }
    // Turns to it, as swipes do, and taps it.
    using ClientStage::Find;
    void Find(const Weak<SceneItemEntity>& item) {
        Until([&] { return item->Visible(); });
        auto camera = CameraManager::MainCamera();
        camera->GetTransform()->LookAt(item->EntityPosition());
        TapAt(Vec2(camera->WorldToScreen(item->EntityPosition())));
    }
};

}  // namespace

TEST(Search, EverythingFoundIsAWin) {
    SearchStage stage;
    stage.Enter(10101);
    auto all = MainGameEvents::GetSceneTaskItemEntityList().size();
    ASSERT_GT(all, 6u);
    EXPECT_EQ(stage.Listed().size(), 6u);
    for (size_t found = 0; found < all; ++found) {
        ASSERT_TRUE(stage.Until([&] { return !stage.Listed().empty(); }));
        stage.Find(stage.Listed().front());
        ASSERT_EQ(MainGameEvents::GetFoundTaskItemEntityList().size(), found + 1);
    }
    stage.WaitFor("UI_sence_win");
    stage.WaitUntilGone("UI_sence_1");
    stage.GoHome("Panel_win:Button_continue");
}

TEST(Search, FogIsWipedAwayAndLiftedByATool) {
    SearchStage stage;
    stage.Enter(10102);
    auto blur = CameraManager::GetPostFX<BlurWithMask>(EffectType::BlurWithMask);
    EXPECT_TRUE(blur->IsApply && blur->masked);
    Weak<Texture> mask = ScreenDrawer::instance()->DrawingTexture();
    EXPECT_EQ(blur->MaskTexture, mask);
    EXPECT_EQ(ScreenDrawer::instance()->Owner()->ChildCount(), 0u);
    stage.Press({300, 300});
    stage.Move({700, 300}, 0.5f);
    stage.Release();
    EXPECT_EQ(ScreenDrawer::instance()->Owner()->ChildCount(), 1u);

    MainGameEvents::EnableSceneSpecialEffect(false);
    EXPECT_FALSE(blur->IsApply);
    MainGameEvents::EnableSceneSpecialEffect(true);
    EXPECT_TRUE(blur->IsApply);
    EXPECT_NE(blur->MaskTexture, mask);
    EXPECT_EQ(blur->MaskTexture, ScreenDrawer::instance()->DrawingTexture());

    // The next room is clear.
    SceneEvents::OnLeaveScene();
    SceneModule::Instance()->EnterMainScene();
    stage.WaitFor("UI_mainpanel_1", 60);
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
    stage.WaitFor("UI_sence_win", 40);
    EXPECT_EQ(asked, 2);
    stage.GoHome("Panel_win:Button_continue");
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

    stage.Tap("UI_sence_1", "Button_pause");
    stage.WaitFor("UI_sence_pause");
    stage.Run(1);
    before = left();
    stage.Run(20);
    EXPECT_EQ(left(), before);
    stage.Tap("UI_sence_pause", "Button_continue");
    stage.WaitUntilGone("UI_sence_pause");

    MainGameEvents::AddGameTime(true, 3 - left());
    stage.WaitFor("UI_sence_win", 5);
    EXPECT_TRUE(stage.Find("UI_sence_win", "Panel_lose")->IsActive());
    stage.GoHome("Panel_lose:Button_continue");
}

TEST(Search, EndsWithTheSession) {
    SearchStage stage;
    stage.Enter(10101);
    GameRoot::Instance()->GameFSM().GotoState(ClientFSM::LOGIN);
    stage.Run(SearchStage::Search() ? SearchStage::Search()->GameTimer()->RemainTime() + 5 : 5);
    EXPECT_FALSE(SearchStage::Search());
    for (auto& window : stage.Windows()) EXPECT_NE(window, "UI_sence_win");
}
