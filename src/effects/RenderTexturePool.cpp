#include "effects/RenderTexturePool.h"

#include <algorithm>
#include <vector>

#include "platform/render/Camera.h"

namespace QuarinGame::RenderTexturePool {

using namespace Platform;

static std::vector<Ref<RenderTexture>> free;  // the longest unused first

Ref<RenderTexture> Get(int width, int height, bool withDepth) {
    auto fits = [=](const Ref<RenderTexture>& t) {
        return t->Width() >= width && t->Height() >= height && bool(t->Depth()) == withDepth;
    };
    auto found = std::find_if(free.begin(), free.end(), fits);
    if (found == free.end()) return RenderTexture::Take(width, height, withDepth);
    auto texture = *found;
    free.erase(found);
    return texture;
}
Ref<RenderTexture> GetFullScreen(bool withDepth) {
    return Get(static_cast<int>(Camera::screenSize.x), static_cast<int>(Camera::screenSize.y), withDepth);
}

Ref<RenderTexture> Get(const RenderTexture& base) {
    return Get(base.Width(), base.Height(), bool(base.Depth()));
}

void Release(const Ref<RenderTexture>& texture) {
    if (texture && std::find(free.begin(), free.end(), texture) == free.end()) free.push_back(texture);
}
void ReleaseAll() {
    for (auto& texture : free) RenderTexture::GiveBack(texture);
    free.clear();
}

void Delete(const Ref<RenderTexture>& texture) {
    if (texture) texture->Free();
}

}  // namespace QuarinGame::RenderTexturePool
