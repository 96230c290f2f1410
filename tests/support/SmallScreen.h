#pragma once
#include <vector>

#include "platform/render/Camera.h"
#include "platform/render/Device.h"
#include "platform/render/Texture.h"

// Draws a few real pixels offscreen, with all shaders of the game. The clock only advances through RunFrames.
class SmallScreen {
public:
    SmallScreen(int width, int height, bool draws = true);
    ~SmallScreen();

    void RunFrames(int count, float secondsPerFrame = 0);
    const Platform::Pixels& Picture() const { return m_pixels; }  // after the last frame
    std::vector<int> At(int x, int y) const { return At(m_pixels, x, y); }
    static std::vector<int> At(const Platform::Pixels& pixels, int x, int y);
    static Platform::Pixels Read(Platform::RenderTexture& texture);

private:
    Platform::Pixels m_pixels;
};
