#include "game/search/FoggyGame.h"

#include "events/game/MainGameEvents.h"
#include "game/search/SceneBlur.h"
#include "game/search/ScreenDrawer.h"

namespace QuarinGame {

using namespace Platform;
using GameEvents::MainGameEvents::EnableSceneSpecialEffect;

void FoggyGame::OnLoadedScene() {
    GameSceneBase::OnLoadedScene();
    ScreenDrawer::instance()->Begin(ScreenDrawer::PaintBrushMode::MULTIPLE);  // swipes leave trails
    EnableFoggyMode(true);
    EnableSceneSpecialEffect += Bind<&FoggyGame::EnableFoggyMode>(this);
}
void FoggyGame::EnableFoggyMode(bool isEnable) {
    auto drawer = ScreenDrawer::instance();  // paints the swipes into a mask
    drawer->SetEnabled(isEnable);
    SceneBlur::Instance().ReplacementMaskTexture = drawer->DrawingTexture();
    SceneBlur::Instance().HandleBlurScene(isEnable);
}
void FoggyGame::DestroyScene() {
    GameSceneBase::DestroyScene();
    EnableSceneSpecialEffect -= Bind<&FoggyGame::EnableFoggyMode>(this);
    // SceneBlur also serves the following scenes.
    SceneBlur::Instance().ReplacementMaskTexture = nullptr;
    SceneBlur::Instance().HandleBlurScene(false);
}

}  // namespace QuarinGame
