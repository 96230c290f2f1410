#include "config/data/SceneItemJson.h"

#include <algorithm>
#include <limits>

#include "config/data/JsonField.h"
#include "platform/Log.h"
#include "platform/system/Random.h"

using namespace Platform;
using nlohmann::json;

namespace QuarinGame {

// In a search, the player looks for items in a room. The file of a room lists the possible places of each
// item, and PickPlace() chooses one of them when the search starts.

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

// Perspective: how large an item at this place looks, compared to one on the wall, where z is 0.
static float Magnification(const ItemPosInfoJson& place) {
    constexpr float cameraZ = -SceneItemJson::cameraWallDistance;
    return cameraZ / (cameraZ - place.pos.z);
}
// The distance between the items at two places as the camera sees them, in units of their average width.
static float Distance(const ItemPosInfoJson& a, const ItemPosInfoJson& b) {
    constexpr float width = 0.9f;  // of an item at scale 1
    float averageWidth = (a.scale.x * Magnification(a) + b.scale.x * Magnification(b)) * width / 2;
    return glm::distance(Vec2(a.pos) * Magnification(a), Vec2(b.pos) * Magnification(b)) / averageWidth;
}
static float DistanceToNearest(const ItemPosInfoJson& place, const std::vector<ItemPosInfoJson>& occupied) {
    float nearest = std::numeric_limits<float>::max();
    for (auto& other : occupied) nearest = std::min(nearest, Distance(place, other));
    return nearest;
}

// Picks a random place from itemPos that is far enough from the items that are already in the room, whose
// places are in `occupied`. If there is none, picks the farthest. removePlace also removes the place from
// itemPos: if the player must find several cups, no two of them may get the same place.
std::optional<ItemPosInfoJson> ItemInfoJson::PickPlace(bool removePlace) {
    if (itemPos.empty()) return {};
    using Place = std::pair<float, size_t>;  // distance to the nearest item, index in itemPos
    std::vector<Place> places;
    for (size_t i = 0; i < itemPos.size(); ++i)
        places.emplace_back(DistanceToNearest(itemPos[i], *occupied), i);
    std::sort(places.rbegin(), places.rend());  // greatest distance first
    constexpr float minimumDistance = 0.8f;     // found by trial: more than half of each item stays visible
    auto farEnough = std::count_if(places.begin(), places.end(),
                                   [](const Place& place) { return place.first >= minimumDistance; });
    int choices = std::max(1, static_cast<int>(farEnough));
    size_t chosen = places[static_cast<size_t>(Random::Integer(/*from=*/0, /*below=*/choices))].second;
    auto place = itemPos[chosen];
    occupied->push_back(place);
    if (removePlace) itemPos.erase(itemPos.begin() + static_cast<ptrdiff_t>(chosen));
    return place;
}

SceneItemJson SceneItemJson::Read(const std::string& fileName, const std::string& text) {
    SceneItemJson scene;
    auto occupied = std::make_shared<std::vector<ItemPosInfoJson>>();  // shared by all items of the room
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
