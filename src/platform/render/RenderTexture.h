#pragma once
#include "platform/render/Texture.h"

namespace Platform {

// A texture to draw into. As in all textures, row 0 is the bottom.
class RenderTexture final : public Texture {
public:
    RenderTexture(int width, int height, bool withDepth = false);
    ~RenderTexture() override;

    // The depth buffer as a texture; null without depth.
    const Ref<Texture>& Depth() const { return m_depth; }
    // Frees the graphics memory. It is allocated again when the texture is next drawn into.
    void Free();

    // Temporary textures. Take returns one of this size, with undefined content. GiveBack makes it available
    // to the next Take; it is freed if it isn't taken for some frames.
    static Ref<RenderTexture> Take(int width, int height, bool withDepth = false);
    static void GiveBack(const Ref<RenderTexture>& texture);

private:
    friend class Device;
    friend class GlDevice;
    static void FreeUnused();

    Ref<Texture> m_depth;
    uint32_t m_frameBuffer = 0;  // of the device
};

}  // namespace Platform
