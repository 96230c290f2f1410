#include "config/data/SceneItemJson.h"
#include "pack/Pack.h"

namespace Pack {

namespace {

// In units. The camera of a room looks at the middle of the wall.
constexpr double eyeBeforeWall = QuarinGame::SceneItemJson::eyeBeforeWall, wallWidth = 20, wallHeight = 15;

double NumberOf(Authored& place, const char* vector, const char* member) {
    auto* value = place[vector].Find(member);
    if (value) return value->number;
    place.Complain("a place needs the ", member, " of its ", vector);
    return 0;
}

}  // namespace

void FillInLight(Authored& placements) {
    auto fill = [](Authored& place, const char* name, double value) {
        if (!place.Find(name)) place[name] = {.kind = Authored::Kind::Number, .number = value};
    };
    for (auto& item : placements["items"].items)
        for (auto& place : item["itemPos"].items) {
            // Perspective: a nearer exhibit covers a larger area of the wall, farther from its middle.
            double nearness = eyeBeforeWall / (eyeBeforeWall + NumberOf(place, "pos", "z"));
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
