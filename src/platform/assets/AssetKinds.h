#pragma once
#include <any>

#include "platform/Asset.h"
#include "platform/assets/Authored.h"
#include "platform/assets/Prefab.h"
#include "platform/render/Texture.h"

namespace Platform {

// Each kind of asset is decoded on a worker, into plain data, and finished on the main thread. "texture",
// "sprite", "text", "bytes", "sound", "font", "material", "shader", "prefab", "scene", "clip".
struct AssetFacts {
    std::string name, kind;
    Authored details;  // what the bundle's list says of it
};
std::any DecodeAsset(const AssetFacts& facts, std::string bytes);  // empty for what is broken
Ref<Object> FinishAsset(const AssetFacts& facts, std::any& decoded, const AssetFinder& find);  // empties it

// Pictures that follow each other.
class MovingClip final : public Asset {
public:
    std::vector<Ref<Texture>> pictures;
    float framesPerSecond = 25;
};

// The roots of a scene, as templates, until it plays.
class SceneAsset final : public Asset {
public:
    SceneFile file;
};

}  // namespace Platform
