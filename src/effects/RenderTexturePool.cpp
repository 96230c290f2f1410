#include "effects/RenderTexturePool.h"

#include <algorithm>
#include <vector>

#include "platform/render/Camera.h"

namespace QuarinGame::RenderTexturePool {

using namespace Platform;

// Released textures, for reuse by Get(). The engine has a pool too (RenderTexture::Take), but that one only
// reuses textures of exactly the requested size.
static std::vector<Ref<RenderTexture>> m_TemporaryRTs;

// Returns a texture with at least this size and undefined contents.
Ref<RenderTexture> Get(int width, int height, bool withDepth) {
    auto fits = [=](const Ref<RenderTexture>& t) {
        return t->Width() >= width && t->Height() >= height && bool(t->Depth()) == withDepth;
    };
    auto found = std::find_if(m_TemporaryRTs.begin(), m_TemporaryRTs.end(), fits);
    if (found == m_TemporaryRTs.end()) return RenderTexture::Take(width, height, withDepth);
    auto texture = *found;
    m_TemporaryRTs.erase(found);
    return texture;
}
Ref<RenderTexture> GetFullScreen(bool withDepth) {
    return Get(static_cast<int>(Camera::screenSize.x), static_cast<int>(Camera::screenSize.y), withDepth);
}

// Returns a texture with at least the size of `base`, and with a depth buffer if `base` has one.
Ref<RenderTexture> Get(const RenderTexture& base) {
    return Get(base.Width(), base.Height(), bool(base.Depth()));
}

// Keeps the texture for later calls of Get(). Releasing it twice has no further effect.
void Release(const Ref<RenderTexture>& texture) {
    if (texture && std::find(m_TemporaryRTs.begin(), m_TemporaryRTs.end(), texture) == m_TemporaryRTs.end())
        m_TemporaryRTs.push_back(texture);
}
// Returns all released textures to the engine's pool.
void ReleaseAll() {
    for (auto& texture : m_TemporaryRTs) RenderTexture::GiveBack(texture);
    m_TemporaryRTs.clear();
}

// For textures from Get() that won't be needed again: frees their memory, while Release() keeps it for reuse.
void Delete(const Ref<RenderTexture>& texture) {
    if (texture) texture->Free();
}

}  // namespace QuarinGame::RenderTexturePool
