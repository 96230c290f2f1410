#include "game/search/DarkerGame.h"

#include "effects/BlurEffects.h"
#include "events/game/MainGameEvents.h"
#include "game/scenes/CameraManager.h"
#include "game/search/ScreenDrawer.h"

namespace QuarinGame {

using namespace Platform;
using GameEvents::MainGameEvents::EnableSceneSpecialEffect;

void DarkerGame::OnLoadedScene() {
    GameSceneBase::OnLoadedScene();
    ScreenDrawer::instance()->Begin(ScreenDrawer::PaintBrushMode::SINGLE);  // one brush: the torch
    EnableDarkMode(true);
    EnableSceneSpecialEffect += Bind<&DarkerGame::EnableDarkMode>(this);
}
void DarkerGame::EnableDarkMode(bool isEnable) {
    auto drawer = ScreenDrawer::instance();  // paints the light of the torch into a mask
    drawer->SetEnabled(isEnable);
    auto darkness = CameraManager::GetPostFX<DarkSceneWithMask>(EffectType::DarkSceneWithMask);
    if (!darkness) return;
    darkness->IsApply = isEnable;
    darkness->maskTex = drawer->DrawingTexture();
    darkness->moonlight = {0.1f, 0.13f, 0.2f, 1};  // shows faint outlines in the dark
}
void DarkerGame::DestroyScene() {
    GameSceneBase::DestroyScene();
    EnableSceneSpecialEffect -= Bind<&DarkerGame::EnableDarkMode>(this);
}

}  // namespace QuarinGame
