#pragma once
#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <optional>

#include "client/services/CommonHelper.h"
#include "config/local/GameConst.h"
#include "events/game/MainGameEvents.h"
#include "events/game/SceneEvents.h"
#include "game/common/PoliceDispatchManager.h"
#include "game/search/GameSceneBase.h"
#include "game/search/SceneModule.h"
#include "support/ClientStage.h"
#include "support/Interceptor.h"

// Test fixture: the whole client, logged in and with all scenes unlocked. In a search, the player looks for
// objects that are hidden in a scene. These windows open one after the other:
// - UI_start_1, the entry panel: the player chooses a team of officers ("police" in names) and starts
// - UI_sence_1: the running search
// - UI_sence_win: the result
// - UI_mainpanel_1: the main screen
class SearchStage : public ClientStage {
public:
    // Simulates lost responses: losesResponse is called for each request, with the path after "/api-web/",
    // and returns whether the client gets no response.
    explicit SearchStage(const std::function<bool(const std::string& path)>& losesResponse = {}) {
        if (losesResponse) {
            m_proxy.emplace(server.Address());
            m_proxy->losesResponse = losesResponse;
            QuarinGame::GameConst::SetServerIP(m_proxy->Address());
        }
        EnterCityAndCollectReward();  // The window of the daily reward would cover the main screen.
        UnlockAllScenes();
    }

    // Opens the entry panel. If the team is empty, adds the first officer.
    void ChooseTeam(int64_t scene) {
        QuarinGame::CommonHelper::OpenEnterGameSceneUI(scene, /*chapter=*/{});
        WaitFor("UI_start_1");
        bool hasTeam = !QuarinGame::PoliceDispatchManager::Instance().GetAll().empty();
        if (hasTeam) return;                           // The team is kept from search to search.
        Tap("UI_start_1", "Panel_role_1:RawImage_1");  // a free slot; opens the list of officers
        WaitFor("UI_select_police2");
        Tap("UI_select_police2", "Button_send");  // adds the officer who is shown
        WaitUntilGone("UI_select_police2");
    }
    void Enter(int64_t scene) {
        ChooseTeam(scene);
        Tap("UI_start_1", "Button_action");
        WaitFor("UI_sence_1");
        ASSERT_TRUE(Until([] { return CurrentSearch()->CurGameStatus() == QuarinGame::GameStatus::GAMING; }));
    }
    // Taps a button of the result window. If the rewards have raised the player's level, a window that
    // reports this opens before the main screen.
    void ReturnToMainScreen(const std::string& button) {
        Tap("UI_sence_win", button);
        auto isOpen = [this](const char* window) {
            auto windows = Windows();
            return std::find(windows.begin(), windows.end(), window) != windows.end();
        };
        ASSERT_TRUE(Until([&] { return isOpen("UI_mainpanel_1") || isOpen("UI_levelup"); },
                          /*seconds=*/60));
        if (isOpen("UI_levelup")) Tap("UI_levelup", "btnSure");
        WaitFor("UI_mainpanel_1", /*seconds=*/60);
    }
    // Aborts the search and returns to the main screen.
    void Leave() {
        QuarinGame::GameEvents::SceneEvents::OnLeaveScene();
        QuarinGame::SceneModule::Instance()->EnterMainScene();
        WaitFor("UI_mainpanel_1", /*seconds=*/60);
    }
    static Platform::Weak<QuarinGame::GameSceneBase> CurrentSearch() {
        return QuarinGame::SceneModule::Instance()->CurrentGameScene();
    }
    // Time on the clock of the search, in seconds.
    static float RemainingTime() { return CurrentSearch()->GameTimer()->RemainTime(); }
    static void SetRemainingTime(float seconds) {
        // isTime: the amount is in seconds, not in per cent of the remaining time.
        QuarinGame::GameEvents::MainGameEvents::AddGameTime(/*isTime=*/true, seconds - RemainingTime());
    }

private:
    std::optional<Interceptor> m_proxy;  // only if responses can get lost
};
