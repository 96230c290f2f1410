#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "platform/Asset.h"
#include "platform/Math.h"

namespace Platform {

// Rows from the bottom up, four bytes each: red, green, blue, alpha.
struct Pixels {
    int width = 0, height = 0;
    std::vector<uint8_t> bytes;
    std::vector<Pixels> smaller;  // each half as large as the one before, for pictures that are often seen so
    bool opaque = false;          // nothing shows through; only files are looked through for that
};
// Without the smaller ones a picture flickers when it is drawn at less than half its size. Any thread.
void AddSmaller(Pixels& pixels);
// PNG or JPG, on any thread. None for what is no picture, or larger than the limit on either side.
std::optional<Pixels> DecodePicture(std::span<const uint8_t> file, int sizeLimit = 4096);
std::vector<uint8_t> EncodePng(const Pixels& pixels);

// A picture that can be drawn. Its pixels go to the graphics device when it is first needed.
class Texture : public Asset {
public:
    Texture() = default;
    explicit Texture(Pixels pixels);
    Texture(int width, int height);  // transparent; only what is written into it is ever sent
    ~Texture() override;
    // One pixel of a colour, for whatever has no picture of its own.
    static const Ref<Texture>& White();
    static const Ref<Texture>& Black();
    static const Ref<Texture>& Transparent();

    int Width() const { return m_width; }
    int Height() const { return m_height; }
    Vec2 TexelSize() const { return {1.0f / m_width, 1.0f / m_height}; }
    bool IsOpaque() const { return m_opaque; }

    bool smooth = true, repeats = false;  // set before it is first drawn
    float density = 1;                    // pixels for one unit of the canvas

    // Changes a part of it; only that part is sent again.
    void Write(int x, int y, const Pixels& part);
    // Another number after each change, also by drawing into it; no two textures have the same one.
    uint32_t Changes() const { return m_changes; }

protected:
    friend class Device;
    friend class GlDevice;
    friend class RenderTexture;
    void FreeHandle();
    void MarkChanged() { m_changes = ++s_changes; }

    struct Change {
        int x, y;
        Pixels part;
    };
    int m_width = 0, m_height = 0;
    Pixels m_pixels;  // until the device has them
    std::vector<Change> m_unsent;
    bool m_opaque = false;
    bool m_holdsDepth = false;  // of a render texture
    uint32_t m_handle = 0;      // of the device; 0: not sent yet

private:
    static inline uint32_t s_changes = 0;
    uint32_t m_changes = ++s_changes;
};

// A part of a texture, as a picture on the canvas.
class Sprite final : public Asset {
public:
    Ref<Texture> texture;
    Rectangle rect;  // pixels of the texture
    Vec4 border{0};  // left, bottom, right, top, in canvas units: what a sliced image doesn't stretch
    Vec2 pivot{0.5f};

    static Ref<Sprite> Whole(const Ref<Texture>& texture);
    Vec2 Size() const { return Vec2(rect.width, rect.height) / texture->density; }  // canvas units
    Rectangle UV() const;
};

}  // namespace Platform
