// Reads and writes picture files. The packing tool uses this file without the rest of the drawing code.
#include <SDL2/SDL_image.h>
#include <png.h>

#include <algorithm>
#include <climits>
#include <cstring>
#include <memory>

#include "platform/render/Texture.h"

namespace Platform {

namespace {
struct FreeSurface {
    void operator()(SDL_Surface* s) const { SDL_FreeSurface(s); }
};
using Surface = std::unique_ptr<SDL_Surface, FreeSurface>;

// Copies rows in reverse order: picture files store them from the top down, textures from the bottom up.
// A pitch is the distance from one row to the next, in bytes.
void CopyRowsFlipped(uint8_t* to, size_t toPitch, const uint8_t* from, size_t fromPitch, size_t rowBytes,
                     int height) {
    for (int y = 0; y < height; ++y)
        std::memcpy(to + y * toPitch, from + (height - 1 - y) * fromPitch, rowBytes);
}
}  // namespace

static bool IsPng(std::span<const uint8_t> file) {
    return file.size() > 24 && std::memcmp(file.data(), "\x89PNG\r\n\x1a\n", 8) == 0;
}

// Reads width and height from the header, so that huge pictures are never decoded. Both are 0 if the file is
// neither PNG nor JPG.
static std::pair<int, int> SizeInHeader(std::span<const uint8_t> file) {
    auto bigEndian = [&](size_t at, int bytes) {  // reads a number with the highest byte first
        int64_t value = 0;
        while (bytes--) value = value << 8 | file[at++];
        return static_cast<int>(std::min<int64_t>(value, INT_MAX));
    };
    if (IsPng(file)) return {bigEndian(16, 4), bigEndian(20, 4)};
    // A JPG starts with FF D8. Segments follow: 0xFF, the kind in one byte, the length in two, the content.
    // Height and width are in the segment called frame header.
    if (file.size() < 4 || file[0] != 0xFF || file[1] != 0xD8) return {};
    for (size_t at = 2; at + 9 < file.size() && file[at] == 0xFF;) {
        int kind = file[at + 1];
        if (kind == 0xFF) {  // padding before a segment
            ++at;
            continue;
        }
        // All kinds from C0 to CF are frame headers, except for these three.
        bool isFrameHeader = kind >= 0xC0 && kind <= 0xCF && kind != 0xC4 && kind != 0xC8 && kind != 0xCC;
        if (isFrameHeader) return {bigEndian(at + 7, 2), bigEndian(at + 5, 2)};
        at += 2 + bigEndian(at + 2, 2);
    }
    return {};
}

// Scaling a picture mixes the pixels of an edge with their transparent neighbours, which are often black.
// This gives these neighbours the average colour of the edge, so that the edge doesn't get darker.
static void BleedEdgeColour(Pixels& pixels) {
    const int width = pixels.width;
    auto at = [&](int x, int y) { return &pixels.bytes[(static_cast<size_t>(y) * width + x) * 4]; };
    // For each column, the combined alpha of the current row and those below and above, to find edges
    // quickly. Column x is at x + 1: with a 0 at each end, all columns have two neighbours.
    std::vector<uint8_t> columnAlpha(width + 2);
    for (int y = 0; y < pixels.height; ++y) {
        const int first = std::max(y - 1, 0), last = std::min(y + 1, pixels.height - 1);
        const uint8_t *below = at(0, first), *row = at(0, y), *above = at(0, last);
        for (int x = 0; x < width; ++x)
            columnAlpha[x + 1] = below[x * 4 + 3] | row[x * 4 + 3] | above[x * 4 + 3];
        for (int x = 0; x < width; ++x) {
            if (row[x * 4 + 3] || !(columnAlpha[x] | columnAlpha[x + 1] | columnAlpha[x + 2])) continue;
            int sum[3] = {}, count = 0;
            for (int ny = first; ny <= last; ++ny)
                for (int nx = std::max(x - 1, 0); nx <= std::min(x + 1, width - 1); ++nx) {
                    auto* near = at(nx, ny);
                    if (!near[3]) continue;
                    for (int i = 0; i < 3; ++i) sum[i] += near[i];
                    ++count;
                }
            for (int i = 0; i < 3; ++i) at(x, y)[i] = static_cast<uint8_t>(sum[i] / count);
        }
    }
}

static bool IsOpaque(const Pixels& pixels) {
    for (size_t i = 3; i < pixels.bytes.size(); i += 4)
        if (pixels.bytes[i] != 255) return false;
    return true;
}

// Decodes directly into the pixels. Nearly all pictures are PNG, since the packing tool only writes these.
static bool ReadPng(std::span<const uint8_t> file, Pixels& pixels) {
    png_image picture{};
    picture.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&picture, file.data(), file.size())) return false;
    picture.format = PNG_FORMAT_RGBA;
    const int rowBytes = pixels.width * 4;
    pixels.bytes.resize(static_cast<size_t>(rowBytes) * pixels.height);
    // A negative distance between rows stores them from the bottom up.
    return png_image_finish_read(&picture, /*background=*/nullptr, pixels.bytes.data(), -rowBytes,
                                 /*colormap=*/nullptr);
}

static bool ReadJpg(std::span<const uint8_t> file, Pixels& pixels) {
    static const int loaders = IMG_Init(IMG_INIT_JPG);  // static: only on the first call
    (void)loaders;
    auto* source = SDL_RWFromConstMem(file.data(), static_cast<int>(file.size()));
    Surface picture(IMG_LoadJPG_RW(source));
    SDL_RWclose(source);
    if (picture) picture.reset(SDL_ConvertSurfaceFormat(picture.get(), SDL_PIXELFORMAT_RGBA32, /*flags=*/0));
    if (!picture || picture->w != pixels.width || picture->h != pixels.height) return false;
    const int rowBytes = pixels.width * 4;
    pixels.bytes.resize(static_cast<size_t>(rowBytes) * pixels.height);
    CopyRowsFlipped(pixels.bytes.data(), rowBytes, static_cast<const uint8_t*>(picture->pixels),
                    picture->pitch, rowBytes, pixels.height);
    return true;
}

std::optional<Pixels> DecodePicture(std::span<const uint8_t> file, int sizeLimit) {
    auto [width, height] = SizeInHeader(file);
    if (width <= 0 || height <= 0 || width > sizeLimit || height > sizeLimit) return {};
    Pixels pixels{width, height, {}};
    if (!(IsPng(file) ? ReadPng(file, pixels) : ReadJpg(file, pixels))) return {};
    pixels.opaque = IsOpaque(pixels);
    if (!pixels.opaque) BleedEdgeColour(pixels);
    return pixels;
}

// Halves width and height: each new pixel is the average of a square of four.
static Pixels HalfOf(const Pixels& full) {
    Pixels half{std::max(full.width / 2, 1), std::max(full.height / 2, 1), {}};
    half.bytes.resize(static_cast<size_t>(half.width) * half.height * 4);
    const size_t rowBytes = static_cast<size_t>(full.width) * 4;
    // Distances to the neighbouring pixels. If there is only one column or row, it is counted twice.
    const size_t right = full.width > 1 ? 4 : 0, above = full.height > 1 ? rowBytes : 0;
    auto* to = half.bytes.data();
    for (int y = 0; y < half.height; ++y) {
        const uint8_t* a = &full.bytes[2 * y * rowBytes];
        for (int x = 0; x < half.width; ++x, to += 4, a += 8) {
            const uint8_t *b = a + right, *c = a + above, *d = c + right;
            to[3] = static_cast<uint8_t>((a[3] + b[3] + c[3] + d[3] + 2) / 4);
            if (a[3] == b[3] && a[3] == c[3] && a[3] == d[3]) {  // true for nearly all pixels
                for (int i = 0; i < 3; ++i) to[i] = static_cast<uint8_t>((a[i] + b[i] + c[i] + d[i] + 2) / 4);
                continue;
            }
            // Colours are weighted by their alpha + 1, so that the colour of invisible pixels hardly counts.
            int weights = a[3] + b[3] + c[3] + d[3] + 4;
            for (int i = 0; i < 3; ++i) {
                int sum = a[i] * (a[3] + 1) + b[i] * (b[3] + 1) + c[i] * (c[3] + 1) + d[i] * (d[3] + 1);
                to[i] = static_cast<uint8_t>((sum + weights / 2) / weights);
            }
        }
    }
    return half;
}
void CreateMipmaps(Pixels& pixels) {
    pixels.mipmaps.clear();
    for (auto* last = &pixels; last->width > 1 || last->height > 1; last = &pixels.mipmaps.back()) {
        Pixels half = HalfOf(*last);
        pixels.mipmaps.push_back(std::move(half));
    }
}

std::vector<uint8_t> EncodePng(const Pixels& pixels) {
    if (pixels.bytes.empty()) throw std::runtime_error("no pixels to save as PNG");
    Surface surface(SDL_CreateRGBSurfaceWithFormat(/*flags=*/0, pixels.width, pixels.height, /*depth=*/32,
                                                   SDL_PIXELFORMAT_RGBA32));
    if (!surface) return {};
    CopyRowsFlipped(static_cast<uint8_t*>(surface->pixels), surface->pitch, pixels.bytes.data(),
                    pixels.width * 4, pixels.width * 4, pixels.height);
    std::vector<uint8_t> file(pixels.bytes.size() * 65 / 64 + 65536);  // enough even without any compression
    auto* out = SDL_RWFromMem(file.data(), static_cast<int>(file.size()));
    bool written = IMG_SavePNG_RW(surface.get(), out, /*freedst=*/0) == 0;
    file.resize(written ? SDL_RWtell(out) : 0);
    SDL_RWclose(out);
    return file;
}

}  // namespace Platform
