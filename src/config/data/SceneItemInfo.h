#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "platform/Math.h"

namespace QuarinGame {

// The items of a search scene with all their places. Two files are written from it, for the
// client and for the game server.
struct SceneItemInfo {
    enum class ItemType { Normal, Task };
    struct ItemPosInfo {
        Platform::Vec3 pos{0};
        ItemType type = ItemType::Normal;
        Platform::Vec3 rotate{0}, scale{1};  // in degrees; relative to the object's own scale
        float percent = 100;                 // probability that the server uses it
        int32_t lightIndex = 0;
        Platform::Vec2 tiling{0}, offset{0};  // its section of the light texture
    };
    struct ItemInfo {
        int64_t itemID = 0;  // id of an exhibit
        std::string itemName;
        std::vector<ItemPosInfo> itemPos;
    };

    std::string lightMapName;
    std::vector<ItemInfo> items;

    // The file that SceneItemJson reads.
    std::string Write() const;
    // A file with all scenes, by their group id.
    static std::string WriteForServer(const std::map<int64_t, SceneItemInfo>& scenes);
};

}  // namespace QuarinGame
