#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/SceneObject.h"

namespace Platform {

// Finds an asset that a file names; none when there is no such one.
using AssetFinder = std::function<Ref<Object>(const std::string& name)>;

// Builds the objects that a prefab or scene file describes, as templates. An unknown class, field, path or
// asset costs one error line with file and line, and the rest is built.
Ref<SceneObject> BuildPrefab(const std::string& fileName, std::string_view json, const AssetFinder& find);

struct SceneFile {
    std::vector<Ref<SceneObject>> roots;
    std::vector<std::string> lightmaps;
};
SceneFile BuildScene(const std::string& fileName, std::string_view json, const AssetFinder& find);

// The names of the assets that a file mentions, for whoever has to load them first.
std::vector<std::string> MentionedAssets(std::string_view json);

// Every registered component class with its fields, their kinds and defaults, as JSON. For the packing tool.
std::string DescribeComponents();

}  // namespace Platform
