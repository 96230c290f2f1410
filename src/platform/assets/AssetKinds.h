#pragma once
#include <any>

#include "platform/Asset.h"
#include "platform/assets/Prefab.h"
#include "platform/assets/SourceJson.h"
#include "platform/render/Texture.h"

namespace Platform {

// An asset of a bundle. A worker decodes its file to plain data; the main thread then creates the object. The
// kinds are "texture", "sprite", "text", "bytes", "sound", "font", "material", "shader", "mesh", "clip" (a
// video), "prefab" and "scene".
struct PackedAssetInfo {
    std::string name, kind;
    SourceJson details;  // the asset's entry in the bundle's list
};
// Empty if the file is damaged or the kind unknown.
std::any DecodeAsset(const PackedAssetInfo& info, std::string bytes);
// Moves the data out of decoded.
Ref<Object> CreateAsset(const PackedAssetInfo& info, std::any& decoded, const AssetFinder& find);

// A video, as a sequence of pictures.
class VideoClip final : public Asset {
public:
    std::vector<Ref<Texture>> pictures;
    float framesPerSecond = 25;
};

// The root objects of a scene. They are templates until the scene is added.
class SceneAsset final : public Asset {
public:
    SceneContent content;
};

}  // namespace Platform
