#pragma once
#include "game/search/GameSceneBase.h"

namespace QuarinGame {

// A search in the dark, by the light of a torch that follows the finger.
class DarkerGame final : public GameSceneBase {
public:
    explicit DarkerGame(int32_t sceneId) : GameSceneBase(SceneMode::DARKER, sceneId) {}
    void DestroyScene() override;

private:
    void OnLoadedScene() override;
    void EnableDarkMode(bool isEnable);  // a tool can light the room for a while
};

}  // namespace QuarinGame
