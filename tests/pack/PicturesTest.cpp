#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "pack/Pack.h"
#include "platform/render/Texture.h"

using testing::Pair, testing::UnorderedElementsAre;

TEST(Pictures, ArePackedOnceForEachExpression) {
    Pack::Bundle bundle;
    Pack::PackPicture({"", "wick.png",
                       R"(<svg xmlns="http://www.w3.org/2000/svg" width="2" height="2"
                               data-cuts="wick_head.png 0 0 1 1">
                          <rect class="face" width="2" height="2" fill="#ff0000"/>
                          <rect class="face sad" display="none" width="2" height="2" fill="#00ff00"/>
                          <rect class="face cross" display="none" width="2" height="2" fill="#0000ff"/></svg>)"},
                      bundle);
    std::map<std::string, std::string> colours;
    for (auto& asset : bundle.assets) {
        auto* bytes = reinterpret_cast<const uint8_t*>(asset.bytes.data());
        auto pixel = Platform::DecodePicture({bytes, asset.bytes.size()}).value().bytes;
        colours[asset.name] = pixel[0] ? "red" : pixel[1] ? "green" : pixel[2] ? "blue" : "none";
    }
    EXPECT_THAT(colours,
                UnorderedElementsAre(Pair("wick.png", "red"), Pair("wick_head.png", "red"),
                                     Pair("wick_sad.png", "green"), Pair("wick_head_sad.png", "green"),
                                     Pair("wick_cross.png", "blue"), Pair("wick_head_cross.png", "blue")));
}
