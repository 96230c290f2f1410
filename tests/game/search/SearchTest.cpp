// A search as a player sees it: from the team's departure to the result.
#include <gtest/gtest.h>

#include <algorithm>

#include "client/player/PlayerInfo.h"
#include "client/session/GlobalInfo.h"
#include "events/game/MainGameEvents.h"
#include "events/game/NetWorkEvents.h"
#include "game/search/CameraManager.h"
#include "game/search/GameSceneBase.h"
#include "game/search/SceneModule.h"
#include "support/ClientStage.h"

using namespace QuarinGame;
using namespace Platform;
using namespace GameEvents;

namespace {

class SearchStage : public ClientStage {
public:
    SearchStage() {
        EnterCity();
        WaitFor("UI_dailyattendance");
        Tap("UI_dailyattendance", "btn_buy");
        WaitFor("UI_GiftResult");
        Tap("UI_GiftResult", "btnSure");
    }

    void Enter(int64_t scene) {
        ASSERT_TRUE(SceneModule::Instance()->TryCreateGameScene(scene));
        auto request = std::make_shared<CSSceneEnterRequest>();
        request->set_playerid(GlobalInfo::MY_PLAYER_ID);
        request->set_sceneid(scene);
        request->add_officerids(GlobalInfo::MY_PLAYER_INFO()->OfficerInfos().front()->playerofficerid());
        NetWorkEvents::SendMsg(request);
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
