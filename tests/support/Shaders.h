#pragma once
#include "config/local/GameConst.h"
#include "engine/resources/ResourceModule.h"
#include "main/AutoPlayer.h"

// The game has its shaders before it opens anything that is drawn with them.
inline void LoadShaders(QuarinGame::AutoPlayer& player) {
    bool areThere = false;
    EngineCore::ResourceModule::Instance().PreloadBundle(QuarinGame::GameConst::SHADER_BUNDLE,
                                                         Platform::Bind(nullptr, [&] { areThere = true; }),
                                                         EngineCore::LoadPriority::Default);
    player.Until([&] { return areThere; });
}
