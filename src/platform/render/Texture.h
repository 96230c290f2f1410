#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "platform/Asset.h"
#include "platform/Math.h"

namespace Platform {

// A decoded picture. Rows from the bottom up, four bytes per pixel: red, green, blue, alpha.
struct Pixels {
    int width = 0, height = 0;
    std::vector<uint8_t> bytes;
    std::vector<Pixels> mipmaps;  // each half as large as the one before
    bool opaque = false;          // false if it has transparent pixels or wasn't checked for them
};
// Can run on any thread. Without mipmaps, a picture flickers when it is drawn at less than half its size.
void CreateMipmaps(Pixels& pixels);
// Decodes PNG or JPG, on any thread. Returns nothing for other data, or if a side is longer than the limit.
std::optional<Pixels> DecodePicture(std::span<const uint8_t> file, int sizeLimit = 4096);
std::vector<uint8_t> EncodePng(const Pixels& pixels);  // empty if it fails

// A picture for drawing. Its pixels are uploaded to the graphics device when they are first needed.
class Texture : public Asset {
public:
    Texture() = default;
    explicit Texture(Pixels pixels);
    Texture(int width, int height);  // transparent
    ~Texture() override;
    // Textures of one pixel, for drawing a plain colour.
    static const Ref<Texture>& White();
    static const Ref<Texture>& Black();
    static const Ref<Texture>& Transparent();

    int Width() const { return m_width; }
    int Height() const { return m_height; }
    Vec2 TexelSize() const { return {1.0f / m_width, 1.0f / m_height}; }
    bool IsOpaque() const { return m_opaque; }

    float density = 1;  // pixels per canvas unit
    // Set `smooth` and `repeats` before the texture is first drawn.
    bool smooth = true;    // interpolates between pixels
    bool repeats = false;  // for coordinates outside 0 to 1; if false, the edge pixels continue there

    // Changes a part of the texture. Only that part is uploaded again.
    void Write(int x, int y, const Pixels& part);
    // A number that changes with each change of the texture, also by drawing into it. No two textures have
    // the same one.
    uint32_t Revision() const { return m_revision; }

protected:
    friend class Device;
    friend class GlDevice;
    friend class RenderTexture;
    void FreeHandle();
    void MarkChanged() { m_revision = ++s_lastRevision; }

    struct Change {
        int x, y;
        Pixels part;
    };
    int m_width = 0, m_height = 0;
    Pixels m_pixels;  // empty once they are uploaded
    std::vector<Change> m_pendingChanges;
    bool m_opaque = false;
    bool m_holdsDepth = false;  // true for the depth buffer of a render texture
    uint32_t m_handle = 0;      // the device's number for this texture; 0 until it is uploaded

private:
    static inline uint32_t s_lastRevision = 0;
    uint32_t m_revision = ++s_lastRevision;
};

// A rectangular part of a texture.
class Sprite final : public Asset {
public:
    Ref<Texture> texture;
    Rectangle rect;  // in pixels of the texture
    // Left, bottom, right, top, in canvas units: the edges that a sliced image doesn't stretch.
    Vec4 border{0};
    Vec2 pivot{0.5f};  // relative to the size, from the bottom left

    static Ref<Sprite> Whole(const Ref<Texture>& texture);  // shows all of the texture
    Vec2 Size() const { return Vec2(rect.width, rect.height) / texture->density; }  // canvas units
    Rectangle UV() const;  // `rect` in texture coordinates, 0 to 1
};

}  // namespace Platform
