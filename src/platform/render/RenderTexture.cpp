#include "platform/render/RenderTexture.h"

#include <algorithm>

#include "platform/Clock.h"
#include "platform/render/Device.h"

namespace Platform {

namespace {
// A temporary texture that was given back, and waits for the next Take() of its size.
struct Unused {
    Ref<RenderTexture> texture;
    uint64_t since;  // number of the frame in which it was given back
};
std::vector<Unused> unused;
}  // namespace

RenderTexture::RenderTexture(int width, int height, bool withDepth) : Texture(width, height) {
    if (!withDepth) return;
    m_depth = Make<Texture>(width, height);
    m_depth->m_holdsDepth = true;
    m_depth->smooth = false;
}

RenderTexture::~RenderTexture() { Free(); }

// The texture can still be used: the next drawing into it allocates new graphics memory.
void RenderTexture::Free() {
    if (!Device::Exists()) return;
    if (m_frameBuffer) Device::Get().DeleteFrameBuffer(m_frameBuffer);
    m_frameBuffer = 0;
    MarkChanged();  // its content is lost
    FreeHandle();
    if (m_depth) m_depth->FreeHandle();
}

Ref<RenderTexture> RenderTexture::Take(int width, int height, bool withDepth) {
    auto fits = [=](const Unused& entry) {
        return entry.texture->Width() == width && entry.texture->Height() == height &&
               bool(entry.texture->m_depth) == withDepth;
    };
    auto found = std::find_if(unused.begin(), unused.end(), fits);
    if (found == unused.end()) return Make<RenderTexture>(width, height, withDepth);
    auto texture = found->texture;
    unused.erase(found);
    return texture;
}
void RenderTexture::GiveBack(const Ref<RenderTexture>& texture) {
    if (texture) unused.push_back({texture, Clock::FrameCount()});
}
// Called in each frame.
void RenderTexture::FreeUnused() {
    constexpr uint64_t keptFrames = 30;  // half a second at the usual frame rate
    std::erase_if(unused, [](const Unused& entry) { return entry.since + keptFrames < Clock::FrameCount(); });
}

}  // namespace Platform
