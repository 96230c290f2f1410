#pragma once
#include <memory>
#include <string>
#include <vector>

#include "platform/Asset.h"
#include "platform/SceneObject.h"

namespace Platform {

// An asset on its way out of a bundle. Done in a later frame, or at once when it is loaded already.
class AssetLoad {
public:
    bool done = false;
    Ref<Object> asset;  // none when the bundle lacks it, or it is broken
};

// A file full of assets. They are read and decoded on other threads; the main thread finishes them, a few
// milliseconds a frame.
class Bundle {
public:
    // From the bytes of a bundle file; none when they are none. Any thread.
    static std::shared_ptr<Bundle> Open(std::string fileName, std::string bytes);

    const std::string& FileName() const { return m_fileName; }
    std::vector<std::string> AssetNames() const;
    bool Has(const std::string& asset) const;

    // By full name. A prefab comes as the template, a SceneObject in no scene.
    std::shared_ptr<AssetLoad> Load(const std::string& name, bool asSprite = false);

    // Closes the file. What was loaded lives on while somebody holds it; else the next load reads it again.
    void Close(bool dropLoaded);
    ~Bundle();

private:
    struct Contents;
    std::string m_fileName;
    std::shared_ptr<Contents> m_contents;
};

// Scenes lie in bundles, under their own names. Loading adds one to those that play and takes at least a
// frame.
namespace SceneLoader {
bool Load(const std::string& scene);  // false when no open bundle lists it
int UnderWay();
}  // namespace SceneLoader

// Assets that lie in no bundle, at once and by path: "EmptySprite", "Prefabs/torch"; none for others.
Ref<Object> BuiltIn(const std::string& path);

// Drops every asset that only the platform still holds.
void FreeUnusedAssets();

}  // namespace Platform
