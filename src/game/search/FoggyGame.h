#pragma once
#include "game/search/GameSceneBase.h"

namespace QuarinGame {

// A search in the fog: the room is clear only where a finger has wiped, and grows dim again.
class FoggyGame final : public GameSceneBase {
public:
    explicit FoggyGame(int32_t sceneId) : GameSceneBase(SceneMode::FOGGY, sceneId) {}
    void DestroyScene() override;

private:
    void OnLoadedScene() override;
    void EnableFoggyMode(bool isEnable);  // a tool can lift the fog for a while
};

}  // namespace QuarinGame
