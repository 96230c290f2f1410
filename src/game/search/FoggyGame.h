#pragma once
#include "game/search/GameSceneBase.h"

namespace QuarinGame {

// A search in fog: the scene is blurred except where the player has swiped within the last seconds.
class FoggyGame final : public GameSceneBase {
public:
    explicit FoggyGame(int32_t sceneId) : GameSceneBase(SceneMode::FOGGY, sceneId) {}
    void DestroyScene() override;

private:
    void OnLoadedScene() override;
    void EnableFoggyMode(bool isEnable);  // A skill can switch the fog off for some seconds.
};

}  // namespace QuarinGame
