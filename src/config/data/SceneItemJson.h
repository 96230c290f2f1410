#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/Math.h"

namespace QuarinGame {

// A place where an exhibit of a search scene may lie.
struct ItemPosInfoJson {
    Platform::Vec3 pos{0}, rotate{0}, scale{1};  // in the world; degrees; relative to its own object
    Platform::Vec2 tiling{0}, offset{0};         // its piece of the scene's light texture
};

// All places of one exhibit. Its entities share them.
struct ItemInfoJson {
    int64_t itemID = 0;
    std::string itemName;  // for messages
    std::vector<ItemPosInfoJson> itemPos;
    // Where something lies by now. All exhibits of a scene share this list.
    std::shared_ptr<std::vector<ItemPosInfoJson>> taken = std::make_shared<std::vector<ItemPosInfoJson>>();

    // One of the places that are left, by chance among those on which nothing else lies; when there is none,
    // the freest. Whoever is to be found keeps it for itself.
    std::optional<ItemPosInfoJson> TakePlace(bool keep);
};

// What may lie in a search scene, and where. Read anew for each search, since searches use places up.
struct SceneItemJson {
    static constexpr float eyeBeforeWall = 10;  // where the camera of each room stands: kit_room.prefab

    std::string lightMapName;
    std::map<int64_t, std::shared_ptr<ItemInfoJson>> items;  // by the exhibit's id

    // Whatever is wrong costs an error line with the file's name, and the rest is read.
    static SceneItemJson Read(const std::string& fileName, const std::string& text);
};

}  // namespace QuarinGame
