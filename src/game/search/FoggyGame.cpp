#include "game/search/FoggyGame.h"

#include "events/game/MainGameEvents.h"
#include "game/search/SceneBlur.h"
#include "game/search/ScreenDrawer.h"

namespace QuarinGame {

using namespace Platform;
using GameEvents::MainGameEvents::EnableSceneSpecialEffect;

void FoggyGame::OnLoadedScene() {
    GameSceneBase::OnLoadedScene();
    ScreenDrawer::instance()->Begin(ScreenDrawer::PaintBrushMode::MULTIPLE);
    EnableFoggyMode(true);
    EnableSceneSpecialEffect += Bind<&FoggyGame::EnableFoggyMode>(this);
}
void FoggyGame::EnableFoggyMode(bool isEnable) {
    auto board = ScreenDrawer::instance();
    board->SetEnabled(isEnable);
    SceneBlur::Instance().ReplacementMaskTexture = board->DrawingTexture();
    SceneBlur::Instance().HandleBlurScene(isEnable);
}
void FoggyGame::DestroyScene() {
    GameSceneBase::DestroyScene();
    EnableSceneSpecialEffect -= Bind<&FoggyGame::EnableFoggyMode>(this);
    SceneBlur::Instance().ReplacementMaskTexture = nullptr;
    SceneBlur::Instance().HandleBlurScene(false);
}

}  // namespace QuarinGame
