#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "platform/Math.h"

namespace QuarinGame {

// What may lie in a search scene, as its designer knows it. The client and the game server get a file each.
struct SceneItemInfo {
    enum class ItemType { Normal, Task };
    struct ItemPosInfo {
        Platform::Vec3 pos{0};
        ItemType type = ItemType::Normal;
        Platform::Vec3 rotate{0}, scale{1};  // degrees; relative to its own object
        float percent = 100;                 // how likely it is, for the server
        int32_t lightIndex = 0;
        Platform::Vec2 tiling{0}, offset{0};  // its piece of the light texture
    };
    struct ItemInfo {
        int64_t itemID = 0;  // an exhibit
        std::string itemName;
        std::vector<ItemPosInfo> itemPos;
    };

    std::string lightMapName;
    std::vector<ItemInfo> items;

    // For SceneItemJson.
    std::string Write() const;
    // All scenes in one file, by their group.
    static std::string WriteForServer(const std::map<int64_t, SceneItemInfo>& scenes);
};

}  // namespace QuarinGame
