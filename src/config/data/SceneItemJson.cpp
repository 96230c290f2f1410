#include "config/data/SceneItemJson.h"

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
        scene.lightMapName = JsonField<std::string>(file, "lightMapName");
        for (auto& item : JsonField<json::array_t>(file, "items"))
            Guarded(fileName, [&] {
                auto info = std::make_shared<ItemInfoJson>();
                info->itemID = JsonField<int64_t>(item, "itemID");
                info->itemName = JsonField<std::string>(item, "itemName");
                for (auto& place : JsonField<json::array_t>(item, "itemPos"))
                    Guarded(Join(fileName, ", ", info->itemName),
                            [&] { info->itemPos.push_back(ReadPlace(place)); });
                if (!scene.items.emplace(info->itemID, info).second)
                    Log::Error("item id duplicate ,item id:", info->itemID, ", config info :", fileName);
            });
    });
    return scene;
}

}  // namespace QuarinGame
