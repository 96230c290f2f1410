#include "config/data/SceneItemJson.h"
#include "pack/Pack.h"

namespace Pack {

namespace {

// All search scenes have a wall of this size at z = 0, and a camera that looks at its middle. In world units.
constexpr double cameraWallDistance = QuarinGame::SceneItemJson::cameraWallDistance, wallWidth = 20,
                 wallHeight = 15;

double NumberOf(SourceJson& place, const char* vector, const char* member) {
    auto* value = place[vector].Find(member);
    if (value) return value->number;
    place.ReportError("a place needs ", vector, ".", member);
    return 0;
}

}  // namespace

// The lightmap covers the whole wall. An area of the lightmap has a size (tilingX, tilingY) and a lower left
// corner (offsetX, offsetY), as fractions of the wall. In the file, "items" are the exhibits, and "itemPos"
// are the places of an exhibit.
void SetLightmapAreas(SourceJson& placements) {
    auto setDefault = [](SourceJson& place, const char* name, double value) {
        if (!place.Find(name)) place[name] = {.kind = SourceJson::Kind::Number, .number = value};
    };
    for (auto& item : placements["items"].items)
        for (auto& place : item["itemPos"].items) {
            // An exhibit gets the light of the part of the wall that it hides from the camera. The nearer the
            // exhibit is to the camera, the larger this part is, and the farther from the wall's middle.
            double magnification = cameraWallDistance / (cameraWallDistance + NumberOf(place, "pos", "z"));
            double x = NumberOf(place, "pos", "x") * magnification / wallWidth + 0.5,
                   y = NumberOf(place, "pos", "y") * magnification / wallHeight + 0.5,
                   width = NumberOf(place, "scale", "x") * magnification / wallWidth,
                   height = NumberOf(place, "scale", "y") * magnification / wallHeight;
            setDefault(place, "tilingX", width);
            setDefault(place, "tilingY", height);
            setDefault(place, "offsetX", x - width / 2);
            setDefault(place, "offsetY", y - height / 2);
        }
}

}  // namespace Pack
