#pragma once
#include "platform/render/Texture.h"

namespace Platform {

// A picture that is drawn into. Row 0 is the bottom, as everywhere.
class RenderTexture final : public Texture {
public:
    RenderTexture(int width, int height, bool withDepth = false);

    bool HasDepth() const { return m_withDepth; }
    const Ref<Texture>& Depth() const { return m_depth; }  // to read distances from; none without depth

    // For a few passes: taken by size, given back after use.
    static Ref<RenderTexture> Take(int width, int height, bool withDepth = false);
    static void GiveBack(const Ref<RenderTexture>& texture);

private:
    friend class GlDevice;
    bool m_withDepth;
    Ref<Texture> m_depth;
    uint32_t m_frameBuffer = 0;
};

}  // namespace Platform
