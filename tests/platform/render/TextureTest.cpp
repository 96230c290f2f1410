#include "platform/render/Texture.h"

#include <gmock/gmock.h>

#include "platform/render/Device.h"

using namespace Platform;

namespace {
const Pixels twoByTwo{2, 2, {255, 0, 0, 255, 0, 255, 0, 255, 0, 0, 255, 255, 9, 8, 7, 128}};

// Draws the texture in one frame, and returns the device's counts for this frame. The first call also uploads
// the white texture of the default shader.
Device::Counts DrawOnce(const Texture& texture) {
    static const auto mesh = Make<Mesh>();
    mesh->vertices.resize(3);
    mesh->indices = {0, 1, 2};
    DrawCall call{.mesh = mesh.Get(), .indexCount = 3, .texture = &texture};
    Device::Get().BeginFrame();
    Device::Get().Draw(call);
    return Device::Get().frame;
}
}  // namespace

TEST(Texture, EncodesAndDecodesPng) {
    auto decoded = DecodePicture(EncodePng(twoByTwo));
    ASSERT_TRUE(decoded);
    EXPECT_EQ(decoded->width, 2);
    EXPECT_EQ(decoded->bytes, twoByTwo.bytes);
}

TEST(Texture, TransparentPixelsGetTheColourOfTheirOpaqueNeighbours) {
    auto decoded = DecodePicture(EncodePng({3, 1, {0, 0, 0, 0, 200, 100, 50, 255, 0, 0, 0, 0}}));
    ASSERT_TRUE(decoded);
    EXPECT_THAT(decoded->bytes, testing::ElementsAre(200, 100, 50, 0, 200, 100, 50, 255, 200, 100, 50, 0));
}

TEST(Texture, MipmapsWeightColoursByAlpha) {
    // Each row: red, transparent, grey. The odd third column has no influence. Transparent pixels count very
    // little: the red only falls from 200 to 199.
    Pixels pixels{3, 2, {200, 0, 0, 255, 0, 0, 0, 0, 9, 9, 9, 255, 200, 0, 0, 255, 0, 0, 0, 0, 9, 9, 9, 255}};
    CreateMipmaps(pixels);
    ASSERT_EQ(pixels.mipmaps.size(), 1);
    EXPECT_THAT(pixels.mipmaps[0].bytes, testing::ElementsAre(199, 0, 0, 128));
}

TEST(Texture, RejectsInvalidAndTooLargeFiles) {
    auto png = EncodePng(twoByTwo);
    EXPECT_FALSE(DecodePicture(png, /*sizeLimit=*/1));
    EXPECT_FALSE(DecodePicture({}));
    EXPECT_FALSE(DecodePicture(std::span(png).first(40))) << "must reject an incomplete file";
    std::vector<uint8_t> text(100, 'a');
    EXPECT_FALSE(DecodePicture(text));
    // A JPG header for 65535 x 65535 pixels, which would need 16 GB.
    std::vector<uint8_t> huge{0xFF, 0xD8, 0xFF, 0xE0, 0,   4,   1,   1,   0xFF,
                              0xC0, 0,    17,   8,    255, 255, 255, 255, 3};
    huge.resize(100);
    EXPECT_FALSE(DecodePicture(huge));
}

TEST(Texture, UploadsOnlyChangedParts) {
    auto texture = Make<Texture>(Pixels{64, 64, std::vector<uint8_t>(64 * 64 * 4)});
    EXPECT_GE(DrawOnce(*texture).uploadedTexels, 64 * 64);
    EXPECT_EQ(DrawOnce(*texture).uploads, 0);
    texture->Write(10, 10, twoByTwo);
    EXPECT_EQ(DrawOnce(*texture).uploadedTexels, 4);
    EXPECT_EQ(DrawOnce(*texture).uploads, 0);
}

TEST(Texture, AnEmptyTextureUploadsOnlyWrittenParts) {
    auto texture = Make<Texture>(512, 512);
    texture->Write(0, 0, twoByTwo);
    DrawOnce(*Texture::White());  // so that the next call uploads only `texture`
    EXPECT_EQ(DrawOnce(*texture).uploadedTexels, 4);
}
