#pragma once
#include "platform/render/Texture.h"

namespace Platform {

// A picture that is drawn into. Row 0 is the bottom, as everywhere.
class RenderTexture final : public Texture {
public:
    RenderTexture(int width, int height, bool withDepth = false);
    ~RenderTexture() override;

    const Ref<Texture>& Depth() const { return m_depth; }  // to read distances from; none without depth
    // Gives the hardware's memory back. Drawing into it takes new memory.
    void Free();

    // For a few passes: of that size, with anything in it. Give it back after use; then it is taken again, or
    // freed after some frames.
    static Ref<RenderTexture> Take(int width, int height, bool withDepth = false);
    static void GiveBack(const Ref<RenderTexture>& texture);

private:
    friend class Device;
    friend class GlDevice;
    static void FreeForgotten();

    Ref<Texture> m_depth;
    uint32_t m_frameBuffer = 0;  // of the device
};

}  // namespace Platform
