#include "config/data/SceneItemJson.h"
#include "pack/Pack.h"

namespace Pack {

namespace {

// In units. The camera of a room looks at the middle of the wall.
constexpr double cameraWallDistance = QuarinGame::SceneItemJson::cameraWallDistance, wallWidth = 20,
                 wallHeight = 15;

double NumberOf(SourceJson& place, const char* vector, const char* member) {
    auto* value = place[vector].Find(member);
    if (value) return value->number;
    place.ReportError("a place needs the ", member, " of its ", vector);
    return 0;
}

}  // namespace

void SetLightmapAreas(SourceJson& placements) {
    auto fill = [](SourceJson& place, const char* name, double value) {
        if (!place.Find(name)) place[name] = {.kind = SourceJson::Kind::Number, .number = value};
    };
    for (auto& item : placements["items"].items)
        for (auto& place : item["itemPos"].items) {
            // Perspective: a nearer exhibit covers a larger area of the wall, farther from its middle.
            double nearness = cameraWallDistance / (cameraWallDistance + NumberOf(place, "pos", "z"));
            double x = NumberOf(place, "pos", "x") * nearness / wallWidth + 0.5,
                   y = NumberOf(place, "pos", "y") * nearness / wallHeight + 0.5,
                   width = NumberOf(place, "scale", "x") * nearness / wallWidth,
                   height = NumberOf(place, "scale", "y") * nearness / wallHeight;
            fill(place, "tilingX", width);
            fill(place, "tilingY", height);
            fill(place, "offsetX", x - width / 2);
            fill(place, "offsetY", y - height / 2);
        }
}

}  // namespace Pack
