#include "config/data/SceneItemInfo.h"

#include <nlohmann/json.hpp>

using nlohmann::json;

namespace QuarinGame {

using ItemPosInfo = SceneItemInfo::ItemPosInfo;

static json ToJson(const Platform::Vec3& vector) {
    return {{"x", vector.x}, {"y", vector.y}, {"z", vector.z}};
}

// Writes a place where an item can lie. The server doesn't draw the items, and so only needs these fields.
// `percent` is the probability that the server puts the item there.
static json ForServer(const ItemPosInfo& place) {
    return {{"pos", ToJson(place.pos)}, {"type", static_cast<int>(place.type)}, {"percent", place.percent}};
}

static json ForClient(const ItemPosInfo& place) {
    auto fields = ForServer(place);  // The client needs them too.
    fields.update({{"rotate", ToJson(place.rotate)},
                   {"scale", ToJson(place.scale)},
                   {"lightIndex", place.lightIndex},
                   {"tilingX", place.tiling.x},
                   {"tilingY", place.tiling.y},
                   {"offsetX", place.offset.x},
                   {"offsetY", place.offset.y}});
    return fields;
}

// `writePlace` is ForServer or ForClient.
static json ToJson(const std::vector<SceneItemInfo::ItemInfo>& items,
                   json (*writePlace)(const ItemPosInfo&)) {
    auto list = json::array();
    for (auto& item : items) {
        auto places = json::array();
        for (auto& place : item.itemPos) places.push_back(writePlace(place));
        list.push_back({{"itemID", item.itemID}, {"itemName", item.itemName}, {"itemPos", places}});
    }
    return list;
}

std::string SceneItemInfo::Write() const {
    return json{{"lightMapName", lightMapName}, {"items", ToJson(items, ForClient)}}.dump();
}

std::string SceneItemInfo::WriteForServer(const std::map<int64_t, SceneItemInfo>& scenes) {
    auto list = json::array();
    for (auto& [groupId, scene] : scenes)  // groupId identifies the scene's group of items.
        list.push_back({{"groupId", groupId}, {"items", ToJson(scene.items, ForServer)}});
    return json{{"sceneDatas", list}}.dump();
}

}  // namespace QuarinGame
