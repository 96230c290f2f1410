#pragma once
#include <functional>
#include <string>
#include <vector>

#include "platform/SceneObject.h"
#include "platform/assets/SourceJson.h"
#include "platform/render/Texture.h"

namespace Platform {

// Finds an asset by name; null if there is none.
using AssetFinder = std::function<Ref<Object>(const std::string& name)>;

// Builds the objects of a prefab or scene file, as templates. Includes must be resolved before. An unknown
// class, field, path or asset is logged with file and line, and the rest is still built.
//
//     { "name": "title", "tag": "", "layer": "UI", "active": true,
//       "rect": { "sizeDelta": [520, 48] },                 or "transform": { "position": [0, 1, 0] }
//       "components": [ { "Text": { "text": "OK" }, "enabled": true } ],
//       "children": [ ... ] }
//
// An object without "rect" or "transform" gets the same kind as its parent. Without a parent, prefabs get a
// rectangle on the canvas, and scenes a transform. References to other objects are paths from the object that
// contains them: ".", "Background", "../Panel".
Ref<SceneObject> BuildPrefab(const SourceJson& object, const AssetFinder& find);

struct SceneContent {
    std::vector<Ref<SceneObject>> roots;
    std::vector<Ref<Texture>> lightmaps;
};
SceneContent BuildScene(const SourceJson& file, const AssetFinder& find);

// Lists all registered component classes with their fields and types. For the packing tool.
SourceJson DescribeComponents();

}  // namespace Platform
