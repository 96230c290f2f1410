#include "config/data/SceneItemJson.h"

#include <nlohmann/json.hpp>

#include "platform/Log.h"
#include "platform/system/Random.h"

using namespace Platform;
using nlohmann::json;

namespace QuarinGame {

static Vec3 ReadVector(const json& place, const char* key) {
    auto& value = place.at(key);
    return {value.value("x", 0.f), value.value("y", 0.f), value.value("z", 0.f)};
}

static ItemPosInfoJson ReadPlace(const json& place) {
    return {.pos = ReadVector(place, "pos"),
            .rotate = ReadVector(place, "rotate"),
            .scale = ReadVector(place, "scale"),
            .tiling = {place.value("tilingX", 0.f), place.value("tilingY", 0.f)},
            .offset = {place.value("offsetX", 0.f), place.value("offsetY", 0.f)}};
}

std::optional<ItemPosInfoJson> ItemInfoJson::TakePlace(bool keep) {
    if (itemPos.empty()) return {};
    auto chosen = itemPos.begin() + Random::Integer(0, static_cast<int>(itemPos.size()));
    auto place = *chosen;
    if (keep) itemPos.erase(chosen);
    return place;
}

SceneItemJson SceneItemJson::Read(const std::string& fileName, const std::string& text) {
    SceneItemJson scene;
    Guarded(fileName, [&] {
        auto file = json::parse(text);
        scene.lightMapName = file.value("lightMapName", "");
        for (auto& item : file.value("items", json::array()))
            Guarded(fileName, [&] {
                auto info = std::make_shared<ItemInfoJson>();
                info->itemID = item.value("itemID", int64_t{0});
                info->itemName = item.value("itemName", "");
                for (auto& place : item.value("itemPos", json::array()))
                    Guarded(Join(fileName, ", ", info->itemName),
                            [&] { info->itemPos.push_back(ReadPlace(place)); });
                if (!scene.items.emplace(info->itemID, info).second)
                    Log::Error("item id duplicate ,item id:", info->itemID, ", config info :", fileName);
            });
    });
    return scene;
}

}  // namespace QuarinGame
