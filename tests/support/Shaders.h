#pragma once
#include "config/local/GameConst.h"
#include "engine/resources/ResourceModule.h"
#include "main/AutoPlayer.h"

// Loads the shaders. The game does this before it opens windows that use them.
inline void LoadShaders(QuarinGame::AutoPlayer& player) {
    bool areLoaded = false;
    EngineCore::ResourceModule::Instance().PreloadBundle(QuarinGame::GameConst::SHADER_BUNDLE,
                                                         Platform::Bind([&] { areLoaded = true; }),
                                                         EngineCore::LoadPriority::Default);
    player.Until([&] { return areLoaded; });
}
