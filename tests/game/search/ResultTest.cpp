#include <gmock/gmock.h>

#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/services/CommonHelper.h"
#include "client/session/GlobalInfo.h"
#include "events/game/GuidEvents.h"
#include "game/common/GuidNewNodeManager.h"
#include "game/common/TimedGames.h"
#include "game/search/SearchNames.h"
#include "support/ManualServerStage.h"
#include "ui/toolkit/LazyLoad.h"
#include "ui/windows/UILogicBase.h"

using namespace QuarinGame;
using Kind = EUNM_BASE_REWARD;
using Mode = ENUM_SEARCH_MODE;

// All games share this window, but each has its own reply with the rewards.
TEST(ResultWindow, ShowsTheRewardsOfEachGame) {
    constexpr int exp = 1, energy = 2, coins = 3, diamonds = 4;
    auto search = std::make_shared<SCSceneRewardResponse>();
    search->set_sceneid(normalScene);
    search->set_outputexp(exp);
    search->set_outputvit(energy);
    search->set_outputcoin(coins);
    search->set_outputcash(diamonds);
    auto jigsaw = std::make_shared<SCFinishResponse>();
    for (auto [kind, amount] : {std::pair(Kind::E_EXP, exp),
                                {Kind::E_VIT, energy},
                                {Kind::E_COIN, coins},
                                {Kind::E_CASH, diamonds}}) {
        auto* reward = jigsaw->add_rewards();
        reward->set_type(static_cast<int>(kind));
        reward->set_num(amount);
    }
    auto fill = [&](auto reply) {
        reply->set_exp(exp);
        reply->set_vit(energy);
        reply->set_coin(coins);
        reply->set_cash(diamonds);
        return reply;
    };
    auto incident = fill(std::make_shared<SCEventRewardResponse>());
    incident->set_valuation(1);  // won
    auto comic = fill(std::make_shared<SCCartoonRewardReqsponse>());

    ManualServerStage stage;
    // The tutorial holds rewards back, but only in a search that belongs to it.
    GuidNewNodeManager::Instance().sceneShowResult = false;
    for (auto& data : {WinFailData{Mode::E_SEARCH_ROOM, search}, WinFailData{Mode::E_JIGSAW, jigsaw},
                       WinFailData{Mode::E_EVENTGAME, incident}, WinFailData{Mode::E_CARTOON, comic}}) {
        SCOPED_TRACE(data.m_msg->GetTypeName());
        stage.Open(resultWindow, std::make_shared<WinFailData>(data));
        if (data.m_mode == Mode::E_EVENTGAME) {  // The first page tells how the incident ended.
            auto button = stage.Find(resultWindow, "Panel_win:Button_continue");
            for (int clicks = 0; clicks < 2; ++clicks) stage.TapAt(AutoPlayer::CentreOf(*button));
            stage.WaitSeconds(0.5f);  // A double click must not close the rewards.
        }
        for (auto [cell, kind, amount] : {std::tuple("Image_3", Kind::E_EXP, exp),
                                          {"Image_2", Kind::E_VIT, energy},
                                          {"Image_4", Kind::E_COIN, coins},
                                          {"Image_1", Kind::E_CASH, diamonds}}) {
            auto reward = std::string("Panel_win:Panel_2:rewards:") + cell;
            EXPECT_EQ(stage.Find(resultWindow, reward + ":Image")->Get<KXGUI::LazyLoadImage>()->SpriteName(),
                      CommonHelper::GetOutputIconName(kind));
            EXPECT_EQ(stage.Text(resultWindow, reward + ":Text_1"),
                      CommonHelper::GetOutputColorNum(kind, amount));
        }
        EngineCore::EngineCoreEvents::UIEvent::HideUIEvent(resultWindow + ".prefab");
        stage.WaitUntilGone(resultWindow);
    }
}

TEST(ResultWindow, HoldsBackTheRewardsOfATutorialSearch) {
    ManualServerStage stage;
    auto search = Platform::SceneObject::Create("search");
    GuidNewNodeManager::Instance().guidedSearch = search;
    GuidNewNodeManager::Instance().sceneShowResult = false;
    auto won = std::make_shared<SCSceneRewardResponse>();
    won->set_sceneid(normalScene);
    stage.Open(resultWindow, std::make_shared<WinFailData>(Mode::E_SEARCH_ROOM, won));
    EXPECT_FALSE(stage.Find(resultWindow, "Panel_win")->IsActive());
    GameEvents::UI_Guid_Event::OnSceneShowResult();
    EXPECT_TRUE(stage.Find(resultWindow, "Panel_win")->IsActive());
}

// The tutorial calls OnGuidShow() to make a window hide what would distract the player. The window is kept
// for the next time, when the tutorial may be over.
TEST(SearchWindows, ShowAgainWhatTheTutorialHasHidden) {
    ManualServerStage stage;
    // The close button is only hidden if the player can choose an officer instead.
    auto player = Platform::Make<PlayerInfo>(GlobalInfo::MY_PLAYER_ID = 1);
    player->SetOfficerInfos({std::make_shared<OfficerInfo>()});
    PlayerInfoManager::Instance().AddPlayerInfo(player);
    auto won = std::make_shared<SCSceneRewardResponse>();
    won->set_sceneid(normalScene);
    const struct {
        std::string window, hiddenPart;
        Platform::Value param;
    } cases[] = {{officersWindow, "Button_close"},
                 {resultWindow, "Panel_win:Panel_2:Scroll View:Viewport",
                  std::make_shared<WinFailData>(Mode::E_SEARCH_ROOM, won)}};
    for (auto& [window, hiddenPart, param] : cases) {
        SCOPED_TRACE(window);
        const std::string asset = window + ".prefab";
        stage.Open(window, param);
        EngineCore::FrameMgr::Instance().GetFrame(asset)->LogicHandler()->OnGuidShow(/*type=*/0);
        EXPECT_FALSE(stage.Find(window, hiddenPart)->IsActive());
        EngineCore::EngineCoreEvents::UIEvent::HideUIEvent(asset);
        stage.WaitUntilGone(window);
        stage.Open(window, param);
        EXPECT_TRUE(stage.Find(window, hiddenPart)->IsActive());
        EngineCore::EngineCoreEvents::UIEvent::HideUIEvent(asset);
        stage.WaitUntilGone(window);
    }
}

TEST(SearchWindows, CanBeClosedDuringALessonIfThereIsNoOfficerToChoose) {
    ManualServerStage stage;
    stage.Open(officersWindow);
    EngineCore::FrameMgr::Instance()
        .GetFrame(officersWindow + ".prefab")
        ->LogicHandler()
        ->OnGuidShow(/*type=*/0);
    EXPECT_TRUE(stage.Find(officersWindow, "Button_close")->IsActive());
}
