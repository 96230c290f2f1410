#include "config/data/SceneItemJson.h"
#include "pack/Pack.h"

namespace Pack {

namespace {

// In units. The camera of a search scene looks at the middle of the wall.
constexpr double cameraWallDistance = QuarinGame::SceneItemJson::cameraWallDistance, wallWidth = 20,
                 wallHeight = 15;

double NumberOf(SourceJson& place, const char* vector, const char* member) {
    auto* value = place[vector].Find(member);
    if (value) return value->number;
    place.ReportError("a place needs ", vector, ".", member);
    return 0;
}

}  // namespace

void SetLightmapAreas(SourceJson& placements) {
    auto setDefault = [](SourceJson& place, const char* name, double value) {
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
            setDefault(place, "tilingX", width);
            setDefault(place, "tilingY", height);
            setDefault(place, "offsetX", x - width / 2);
            setDefault(place, "offsetY", y - height / 2);
        }
}

}  // namespace Pack
