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

static ItemPosInfoJson ReadPlace(const json& place) {
    return {.pos = ReadVector(place, "pos"),
            .rotate = ReadVector(place, "rotate"),
            .scale = ReadVector(place, "scale"),
            .tiling = {JsonField(place, "tilingX", 0.f), JsonField(place, "tilingY", 0.f)},
            .offset = {JsonField(place, "offsetX", 0.f), JsonField(place, "offsetY", 0.f)}};
}

// The distance between two items as the camera sees them, in widths of an item.
static float Gap(const ItemPosInfoJson& one, const ItemPosInfoJson& other) {
    constexpr float eye = -SceneItemJson::cameraWallDistance, width = 0.9f;  // width of an item at scale 1
    float near = eye / (eye - one.pos.z), otherNear = eye / (eye - other.pos.z);
    float widths = (one.scale.x * near + other.scale.x * otherNear) * width;
    return 2 * glm::distance(Vec2(one.pos) * near, Vec2(other.pos) * otherNear) / widths;
}
static float RoomAt(const ItemPosInfoJson& place, const std::vector<ItemPosInfoJson>& taken) {
    float room = std::numeric_limits<float>::max();
    for (auto& other : taken) room = std::min(room, Gap(place, other));
    return room;
}

std::optional<ItemPosInfoJson> ItemInfoJson::PickPlace(bool keep) {
    if (itemPos.empty()) return {};
    constexpr float enough = 0.8f;  // more than half of each item is visible
    std::vector<std::pair<float, size_t>> places;
    for (size_t i = 0; i < itemPos.size(); ++i) places.emplace_back(RoomAt(itemPos[i], *taken), i);
    std::sort(places.rbegin(), places.rend());
    int free = 1;
    while (free < static_cast<int>(places.size()) && places[static_cast<size_t>(free)].first >= enough)
        ++free;
    size_t chosen = places[static_cast<size_t>(Random::Integer(0, free))].second;
    auto place = itemPos[chosen];
    taken->push_back(place);
    if (keep) itemPos.erase(itemPos.begin() + static_cast<ptrdiff_t>(chosen));
    return place;
}

SceneItemJson SceneItemJson::Read(const std::string& fileName, const std::string& text) {
    SceneItemJson scene;
    auto taken = std::make_shared<std::vector<ItemPosInfoJson>>();
    Guarded(fileName, [&] {
        auto file = json::parse(text);
        scene.lightMapName = JsonField<std::string>(file, "lightMapName");
        for (auto& item : JsonField<json::array_t>(file, "items"))
            Guarded(fileName, [&] {
                auto info = std::make_shared<ItemInfoJson>();
                info->itemID = JsonField<int64_t>(item, "itemID");
                info->itemName = JsonField<std::string>(item, "itemName");
                info->taken = taken;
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
