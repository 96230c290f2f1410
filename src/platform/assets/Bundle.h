#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "platform/Asset.h"
#include "platform/SceneObject.h"

namespace Platform {

// The result of loading an asset.
struct AssetLoad {
    bool done = false;  // becomes true in a later frame; true at once if the asset was loaded before
    Ref<Object> asset;  // null until done, and if the asset is unknown or damaged
};

// A zip archive of assets, which are listed in its file contents.json. Worker threads read and decode the
// assets; the main thread then creates the objects, for a few milliseconds per frame.
class Bundle {
public:
    Bundle();  // only for Open()
    ~Bundle();
    // Returns null and sets error if the bytes aren't a bundle. Any thread.
    static std::shared_ptr<Bundle> Open(const std::string& fileName, std::string bytes, std::string& error);

    std::vector<std::string> AssetNames() const;
    bool Has(const std::string& asset) const;
    bool HoldsScene() const;

    // Loads an asset of the bundle, or returns a built-in one (see BuiltIns). A prefab is loaded as a
    // template: a SceneObject outside all scenes. With asSprite, a texture is loaded as a Sprite that shows
    // all of it. Loaded assets stay in memory as long as the bundle, and longer while they are referenced.
    std::shared_ptr<AssetLoad> Load(const std::string& name, bool asSprite = false);
    void DropFromCache(const std::string& name);  // the next Load() reads the asset again
    // Loads a scene and adds it to Scenes, in a later frame.
    std::shared_ptr<AssetLoad> LoadScene(const std::string& name);

    // The number of assets and scenes that are being loaded, in all bundles.
    static int LoadingCount();

private:
    struct Archive;
    struct Entry;
    std::shared_ptr<AssetLoad> StartLoading(const std::string& name, const Entry& entry);

    std::shared_ptr<Archive> m_archive;  // shared with the threads that read it
    std::map<std::string, Entry> m_entries;
    std::map<std::string, std::shared_ptr<AssetLoad>> m_loads;  // the cache: running and finished loads
};

// Assets that are available without a bundle: "EmptySprite", the meshes "Quad" and "Cube" (one unit wide),
// and the materials "Unlit/Mesh" and "Unlit/Cutout".
const std::map<std::string, Ref<Object>>& BuiltIns();
Ref<Object> BuiltIn(const std::string& name);  // null for other names

}  // namespace Platform
