#pragma once
#include "platform/render/RenderTexture.h"

namespace QuarinGame::RenderTexturePool {

// Returns a texture with at least the given size and undefined contents. Released textures are kept for reuse
// until ReleaseAll(), which is called when the camera is disabled.
Platform::Ref<Platform::RenderTexture> Get(int width, int height, bool withDepth = false);
Platform::Ref<Platform::RenderTexture> GetFullScreen(bool withDepth = false);
// Returns a texture with at least the size of the given one, and also with a depth buffer if that has one.
Platform::Ref<Platform::RenderTexture> Get(const Platform::RenderTexture& baseRenderTexture);
void Release(const Platform::Ref<Platform::RenderTexture>& texture);
void ReleaseAll();
// Frees the memory of a texture from Get() instead of keeping it.
void Delete(const Platform::Ref<Platform::RenderTexture>& texture);

}  // namespace QuarinGame::RenderTexturePool
