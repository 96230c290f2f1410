#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/Math.h"

namespace QuarinGame {

// A place where an exhibit can lie in a search scene. Exhibits are the items that players look for.
struct ItemPosInfoJson {
    // World position; rotation in degrees; scale relative to the object's own.
    Platform::Vec3 pos{0}, rotate{0}, scale{1};
    Platform::Vec2 tiling{0}, offset{0};  // its section of the scene's light texture
};

// An exhibit with all its possible places. A scene can show several copies of it, which share this object.
struct ItemInfoJson {
    int64_t itemID = 0;
    std::string itemName;                  // for error messages
    std::vector<ItemPosInfoJson> itemPos;  // the places from which PickPlace chooses
    // The places that PickPlace has returned for any exhibit of the scene. All exhibits share this list.
    std::shared_ptr<std::vector<ItemPosInfoJson>> occupied = std::make_shared<std::vector<ItemPosInfoJson>>();

    // Picks a random place that is far enough from the occupied ones or, if there is none, the farthest.
    // Returns nothing if itemPos is empty. removePlace removes the place from itemPos, so that no other copy
    // of this exhibit can get it.
    std::optional<ItemPosInfoJson> PickPlace(bool removePlace);
};

// The file with the exhibits of a search scene and their places. Read it again for each search, since
// PickPlace changes the lists of places.
struct SceneItemJson {
    // Distance of the camera from the wall (z = 0) in all rooms, as in kit_room.prefab.
    static constexpr float cameraWallDistance = 10;

    std::string lightMapName;                                // the light texture
    std::map<int64_t, std::shared_ptr<ItemInfoJson>> items;  // by the exhibit's id

    // Invalid parts are logged with the name of the file and skipped.
    static SceneItemJson Read(const std::string& fileName, const std::string& text);
};

}  // namespace QuarinGame
