#pragma once
#include "platform/render/RenderTexture.h"

namespace QuarinGame::RenderTexturePool {

// One that is large enough, with anything in it; it may be larger than asked for. Those that were given back
// stay here until the effects are switched off with their camera.
Platform::Ref<Platform::RenderTexture> Get(int width, int height, bool withDepth = false);
Platform::Ref<Platform::RenderTexture> GetFullScreen(bool withDepth = false);
// Like that one, but for what is in it.
Platform::Ref<Platform::RenderTexture> Get(const Platform::RenderTexture& baseRenderTexture);
void Release(const Platform::Ref<Platform::RenderTexture>& texture);
void ReleaseAll();
// One that was handed out and will not be wanted again: its memory is free at once.
void Delete(const Platform::Ref<Platform::RenderTexture>& texture);

}  // namespace QuarinGame::RenderTexturePool
