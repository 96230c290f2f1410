#pragma once
#include <functional>
#include <string>
#include <vector>

#include "platform/SceneObject.h"
#include "platform/assets/Authored.h"
#include "platform/render/Texture.h"

namespace Platform {

// Finds an asset that a file names; none when there is no such one.
using AssetFinder = std::function<Ref<Object>(const std::string& name)>;

// Builds the objects that a prefab or scene file describes, as templates. Includes are resolved already. An
// unknown class, field, path or asset costs one error line with file and line, and the rest is built.
//
//     { "name": "title", "tag": "", "layer": "UI", "active": true,
//       "rect": { "sizeDelta": [520, 48] },                 or "transform": { "position": [0, 1, 0] }
//       "components": [ { "Text": { "text": "OK" }, "enabled": true } ],
//       "children": [ ... ] }
//
// An object is a rectangle on the canvas unless it, or something above it, has a "transform". Links to other
// objects are paths from the object that holds them: ".", "Background", "../Panel".
Ref<SceneObject> BuildPrefab(const Authored& object, const AssetFinder& find);

struct SceneFile {
    std::vector<Ref<SceneObject>> roots;
    std::vector<Ref<Texture>> lightmaps;
};
SceneFile BuildScene(const Authored& file, const AssetFinder& find);

// Every registered component class with its fields, their kinds and defaults. For the packing tool.
Authored DescribeComponents();

}  // namespace Platform
