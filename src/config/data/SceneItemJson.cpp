#include "config/data/SceneItemJson.h"

#include <algorithm>
#include <limits>

#include "config/data/JsonField.h"
#include "platform/Log.h"
#include "platform/system/Random.h"

using namespace Platform;
using nlohmann::json;

namespace QuarinGame {

static Vec3 ReadVector(const json& place, const char* key) {
    auto& value = place.at(key);
    return {JsonField(value, "x", 0.f), JsonField(value, "y", 0.f), JsonField(value, "z", 0.f)};
}

// Tiling and offset select the item's section of the scene's light map.
static ItemPosInfoJson ReadPlace(const json& place) {
    return {.pos = ReadVector(place, "pos"),
            .rotate = ReadVector(place, "rotate"),
            .scale = ReadVector(place, "scale"),
            .tiling = {JsonField(place, "tilingX", 0.f), JsonField(place, "tilingY", 0.f)},
            .offset = {JsonField(place, "offsetX", 0.f), JsonField(place, "offsetY", 0.f)}};
}

// The distance between two items as the camera sees them, in units of their average width.
static float Distance(const ItemPosInfoJson& item, const ItemPosInfoJson& other) {
    constexpr float cameraZ = -SceneItemJson::cameraWallDistance,
                    width = 0.9f;  // width of an item at scale 1
    // Perspective: how large an item looks compared to one on the wall, where z is 0.
    float magnification = cameraZ / (cameraZ - item.pos.z),
          otherMagnification = cameraZ / (cameraZ - other.pos.z);
    float widths = (item.scale.x * magnification + other.scale.x * otherMagnification) * width;
    return 2 * glm::distance(Vec2(item.pos) * magnification, Vec2(other.pos) * otherMagnification) / widths;
}
static float DistanceToNearest(const ItemPosInfoJson& place, const std::vector<ItemPosInfoJson>& occupied) {
    float nearest = std::numeric_limits<float>::max();
    for (auto& other : occupied) nearest = std::min(nearest, Distance(place, other));
    return nearest;
}

// `occupied` has the picked places of all items in the scene. They are only picked again if none is free.
std::optional<ItemPosInfoJson> ItemInfoJson::PickPlace(bool reserve) {
    if (itemPos.empty()) return {};
    constexpr float minimumDistance = 0.8f;        // so that more than half of each item is visible
    std::vector<std::pair<float, size_t>> places;  // distance to the nearest item, index in itemPos
    for (size_t i = 0; i < itemPos.size(); ++i)
        places.emplace_back(DistanceToNearest(itemPos[i], *occupied), i);
    std::sort(places.rbegin(), places.rend());  // greatest distance first
    // Choose among the places with enough distance; if there is none, take the first one.
    int choices = 1;
    while (choices < static_cast<int>(places.size()) &&
           places[static_cast<size_t>(choices)].first >= minimumDistance)
        ++choices;
    size_t chosen = places[static_cast<size_t>(Random::Integer(0, choices))].second;
    auto place = itemPos[chosen];
    occupied->push_back(place);
    if (reserve) itemPos.erase(itemPos.begin() + static_cast<ptrdiff_t>(chosen));  // never picked again
    return place;
}

SceneItemJson SceneItemJson::Read(const std::string& fileName, const std::string& text) {
    SceneItemJson scene;
    auto occupied = std::make_shared<std::vector<ItemPosInfoJson>>();
    // If a function throws, Guarded() only logs the error, prefixed with the given text.
    Guarded(fileName, [&] {
        auto file = json::parse(text);
        scene.lightMapName = JsonField<std::string>(file, "lightMapName");
        for (auto& item : JsonField<json::array_t>(file, "items"))
            Guarded(fileName, [&] {
                auto info = std::make_shared<ItemInfoJson>();
                info->itemID = JsonField<int64_t>(item, "itemID");
                info->itemName = JsonField<std::string>(item, "itemName");
                info->occupied = occupied;
                for (auto& place : JsonField<json::array_t>(item, "itemPos"))
                    Guarded(Join(fileName, ", ", info->itemName),
                            [&] { info->itemPos.push_back(ReadPlace(place)); });
                if (!scene.items.emplace(info->itemID, info).second)
                    DebugUtil::LogError("item id duplicate ,item id:", info->itemID,
                                        ", config info :", fileName);
            });
    });
    return scene;
}

}  // namespace QuarinGame
