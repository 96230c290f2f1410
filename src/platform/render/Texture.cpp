#include "platform/render/Texture.h"

#include <cstring>

#include "platform/Log.h"
#include "platform/render/Device.h"

namespace Platform {

// Creates a texture of one pixel.
static const Ref<Texture> Plain(Colour colour) {
    auto bytes = colour.Bytes();
    return Make<Texture>(
        Pixels{.width = 1, .height = 1, .bytes = {bytes.begin(), bytes.end()}, .opaque = colour.a == 1});
}

Texture::Texture(Pixels pixels)
    : m_width(pixels.width),
      m_height(pixels.height),
      m_pixels(std::move(pixels)),
      m_opaque(m_pixels.opaque) {}

Texture::Texture(int width, int height) : m_width(width), m_height(height) {}

Texture::~Texture() { FreeHandle(); }

void Texture::FreeHandle() {
    if (m_handle && Device::Exists()) Device::Get().DeleteTexture(m_handle);
    m_handle = 0;
}

const Ref<Texture>& Texture::White() {
    static const auto texture = Plain({1, 1, 1, 1});
    return texture;
}
const Ref<Texture>& Texture::Black() {
    static const auto texture = Plain({0, 0, 0, 1});
    return texture;
}
const Ref<Texture>& Texture::Transparent() {
    static const auto texture = Plain({0, 0, 0, 0});
    return texture;
}

void Texture::Write(int x, int y, const Pixels& part) {
    ASSERT(x >= 0 && y >= 0 && x + part.width <= m_width && y + part.height <= m_height);
    MarkChanged();
    m_opaque = m_opaque && part.opaque;
    if (m_pixels.bytes.empty()) {  // already uploaded, or never had any pixels
        m_pendingChanges.push_back({x, y, part});
        return;
    }
    for (int row = 0; row < part.height; ++row)
        std::memcpy(&m_pixels.bytes[(static_cast<size_t>(y + row) * m_width + x) * 4],
                    &part.bytes[static_cast<size_t>(row) * part.width * 4],
                    static_cast<size_t>(part.width) * 4);
}

Ref<Sprite> Sprite::Whole(const Ref<Texture>& texture) {
    auto sprite = Make<Sprite>();
    sprite->name = texture->name;
    sprite->texture = texture;
    sprite->rect = {0, 0, static_cast<float>(texture->Width()), static_cast<float>(texture->Height())};
    return sprite;
}

Rectangle Sprite::UV() const {
    if (!texture) return {0, 0, 1, 1};
    Vec2 texel = texture->TexelSize();
    return {rect.x * texel.x, rect.y * texel.y, rect.width * texel.x, rect.height * texel.y};
}

}  // namespace Platform
