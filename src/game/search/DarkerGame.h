#pragma once
#include "game/search/GameSceneBase.h"

namespace QuarinGame {

// A search in the dark: the scene is visible only within a torch light that follows swipes.
class DarkerGame final : public GameSceneBase {
public:
    explicit DarkerGame(int32_t sceneId) : GameSceneBase(SceneMode::DARKER, sceneId) {}
    void DestroyScene() override;

private:
    void OnLoadedScene() override;
    void EnableDarkMode(bool isEnable);  // A skill can switch the darkness off for some seconds.
};

}  // namespace QuarinGame
