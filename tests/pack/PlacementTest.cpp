#include <gtest/gtest.h>

#include "pack/Pack.h"

using Platform::ParseSourceJson;

namespace {

TEST(Placements, GetTheLightOfTheWallBehindThemByDefault) {
    // Seen from the camera, the same part of the wall is behind all three places.
    auto file = ParseSourceJson("room", R"({"items": [{"itemPos": [
        {"pos": {"x": 2, "y": 1.5, "z": 0}, "scale": {"x": 2, "y": 2}},
        {"pos": {"x": 1, "y": 0.75, "z": -5}, "scale": {"x": 1, "y": 1}},
        {"pos": {"x": 2, "y": 1.5, "z": 0}, "scale": {"x": 2, "y": 2}, "offsetX": 0.25}]}]})");
    Pack::SetLightmapAreas(*file);
    float offsets[]{0.55f, 0.55f, 0.25f};
    auto& places = file->Find("items")->items[0].Find("itemPos")->items;
    for (size_t i = 0; i < places.size(); ++i) {
        auto field = [&](const char* name) { return static_cast<float>(places[i].Find(name)->number); };
        EXPECT_FLOAT_EQ(field("tilingX"), 0.1f);
        EXPECT_FLOAT_EQ(field("tilingY"), 0.4f / 3);
        EXPECT_FLOAT_EQ(field("offsetX"), offsets[i]);
        EXPECT_FLOAT_EQ(field("offsetY"), 0.6f - 0.2f / 3);
    }
}

}  // namespace
