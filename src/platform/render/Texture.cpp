#include "platform/render/Texture.h"

#include <SDL2/SDL_image.h>

#include <algorithm>
#include <cstring>

#include "platform/Log.h"
#include "platform/render/Device.h"

namespace Platform {

namespace {
struct FreeSurface {
    void operator()(SDL_Surface* s) const { SDL_FreeSurface(s); }
};
using Surface = std::unique_ptr<SDL_Surface, FreeSurface>;

// Pictures are stored from the top down, textures from the bottom up.
void CopyRowsFlipped(uint8_t* to, size_t toPitch, const uint8_t* from, size_t fromPitch, size_t width,
                     int height) {
    for (int y = 0; y < height; ++y)
        std::memcpy(to + y * toPitch, from + (height - 1 - y) * fromPitch, width);
}

const Ref<Texture> Plain(Colour colour) {
    auto bytes = colour.Bytes();
    return Make<Texture>(Pixels{1, 1, {bytes.begin(), bytes.end()}});
}
}  // namespace

std::optional<Pixels> DecodePicture(std::span<const uint8_t> file, int sizeLimit) {
    auto open = [&] { return SDL_RWFromConstMem(file.data(), static_cast<int>(file.size())); };
    if (file.empty()) return {};
    bool png = file.size() > 24 && std::memcmp(file.data(), "\x89PNG\r\n\x1a\n", 8) == 0;
    bool jpg = file.size() > 3 && file[0] == 0xFF && file[1] == 0xD8;
    if (!png && !jpg) return {};
    if (png) {  // the header tells the size before anything is unpacked
        auto number = [&](int at) {
            return file[at] << 24 | file[at + 1] << 16 | file[at + 2] << 8 | file[at + 3];
        };
        if (number(16) <= 0 || number(20) <= 0 || number(16) > sizeLimit || number(20) > sizeLimit) return {};
    }
    Surface picture(png ? IMG_LoadPNG_RW(open()) : IMG_LoadJPG_RW(open()));
    if (!picture || picture->w > sizeLimit || picture->h > sizeLimit) return {};
    Surface rgba(SDL_ConvertSurfaceFormat(picture.get(), SDL_PIXELFORMAT_RGBA32, 0));
    if (!rgba) return {};
    Pixels pixels{rgba->w, rgba->h, std::vector<uint8_t>(static_cast<size_t>(rgba->w) * rgba->h * 4)};
    CopyRowsFlipped(pixels.bytes.data(), rgba->w * 4, static_cast<uint8_t*>(rgba->pixels), rgba->pitch,
                    rgba->w * 4, rgba->h);
    return pixels;
}

std::vector<uint8_t> EncodePng(const Pixels& pixels) {
    Surface surface(
        SDL_CreateRGBSurfaceWithFormat(0, pixels.width, pixels.height, 32, SDL_PIXELFORMAT_RGBA32));
    if (!surface) return {};
    CopyRowsFlipped(static_cast<uint8_t*>(surface->pixels), surface->pitch, pixels.bytes.data(),
                    pixels.width * 4, pixels.width * 4, pixels.height);
    std::vector<uint8_t> file(pixels.bytes.size() + 65536);
    auto* out = SDL_RWFromMem(file.data(), static_cast<int>(file.size()));
    bool written = IMG_SavePNG_RW(surface.get(), out, 0) == 0;
    file.resize(written ? SDL_RWtell(out) : 0);
    SDL_RWclose(out);
    return file;
}

Texture::Texture(Pixels pixels)
    : m_width(pixels.width), m_height(pixels.height), m_pixels(std::move(pixels)) {
    m_changed = {0, 0, static_cast<float>(m_width), static_cast<float>(m_height)};
}

Texture::~Texture() {
    if (m_handle && Device::Exists()) Device::Get().Forget(*this);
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
    for (int row = 0; row < part.height; ++row)
        std::memcpy(&m_pixels.bytes[(static_cast<size_t>(y + row) * m_width + x) * 4],
                    &part.bytes[static_cast<size_t>(row) * part.width * 4], part.width * 4);
    Rectangle written(x, y, part.width, part.height);
    if (m_changed.width <= 0) {
        m_changed = written;
        return;
    }
    float right = std::max(m_changed.Right(), written.Right()),
          top = std::max(m_changed.Top(), written.Top());
    m_changed.x = std::min(m_changed.x, written.x);
    m_changed.y = std::min(m_changed.y, written.y);
    m_changed.width = right - m_changed.x;
    m_changed.height = top - m_changed.y;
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
