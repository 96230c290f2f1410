#include "client/services/Analytics.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "config/data/PlayMode.h"
#include "config/tables/SceneTables.h"
#include "engine/kernel/TimeModule.h"
#include "events/game/LoadingEvents.h"
#include "game/search/GameSceneBase.h"
#include "game/search/SceneModule.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/GameUIEffect.h"
#include "ui/windows/UIDefine.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using Platform::Bind;

namespace {

// The window between the loading screen and the start of a search, in which the player looks for hidden
// items. It shows a countdown and explains the rules of special play modes.
class GameReadyUILogic final : public UILogicBase {
    void OnShow(const Value&) override {
        m_readyEffect->SetEffectPrefabName("UI_youxikaishi.prefab");
        m_readyEffect->SetVisible(false);
        m_howToPlay->SetVisible(false);
        WhileShown(GameEvents::UIEvents::UI_Loading_Event::OnLoadingOver,
                   Bind<&GameReadyUILogic::PlaySceneReady>(this));
        // This window can load so late that the loading screen has already closed.
        if (FrameMgr::Instance().IsOpenOrLoading(UIDefine::UI_Loading)) return;
        bool isInSearch = bool(SceneModule::Instance()->CurrentGameScene());
        if (isInSearch) PlaySceneReady();
    }
    // Hides the backgrounds for the tutorial. If PlaySceneReady() runs later, it shows them again.
    void OnGuidShow(int) override { ShowBackgrounds(false); }

    void ShowBackgrounds(bool show) {
        m_bg->SetVisible(show);
        m_bg01->SetVisible(show);
    }
    void PlaySceneReady() {  // starts the countdown
        ShowBackgrounds(true);
        auto scenes = SceneModule::Instance();
        if (auto scene = scenes->CurrentScene()) scene->PlaySceneBGM(GameCustomeMusicKey::Game_01);
        if (auto* row = scenes->SceneData()) {  // the scene's row in the table of searches
            LogEvent(UBSEventKeyName::game_start, {}, UBSParams{{UBSParamKeyName::SceneID, row->id}});
            auto* textKey = PlayMode(row->playMode).HowToPlay();  // null for a normal search
            m_howToPlay->SetVisible(textKey);
            if (textKey) m_howToPlay->SetText(LocalizeModule::GetString(textKey));
        }
        m_readyEffect->SetVisible(true);
        constexpr float countdownSeconds = 3.8f;  // duration of the effect
        TimeModule::Instance().SetTimeout(Bind<&GameReadyUILogic::StartSearch>(this), countdownSeconds);
    }
    void StartSearch() {
        SceneModule::Instance()->StartGame();
        CloseFrame();
    }

    Weak<GameUIEffect> m_readyEffect = Make<GameUIEffect>("UI_youxikaishi");
    Weak<GameLabel> m_howToPlay = Make<GameLabel>("Image:Text_how");
    Weak<GameImage> m_bg = Make<GameImage>("Image_bg"), m_bg01 = Make<GameImage>("Image");
};
REGISTER_WINDOW(GameReadyUILogic, "UI_sence_ready.prefab")

}  // namespace
}  // namespace QuarinGame
