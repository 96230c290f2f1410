#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "platform/Asset.h"
#include "platform/SceneObject.h"

namespace Platform {

// An asset on its way out of a bundle. Done in a later frame, or at once when it is loaded already.
struct AssetLoad {
    bool done = false;
    Ref<Object> asset;  // none when the bundle lacks it, or it is broken
};

// A file full of assets: a zip with a list of them. They are read and decoded on other threads; the main
// thread finishes them, a few milliseconds a frame.
class Bundle {
public:
    Bundle();
    ~Bundle();
    // None, with a reason, for bytes that are no bundle. Any thread.
    static std::shared_ptr<Bundle> Open(const std::string& fileName, std::string bytes, std::string& error);

    std::vector<std::string> AssetNames() const;
    bool Has(const std::string& asset) const;
    bool HoldsScene() const;

    // By full name. A prefab comes as the template, a SceneObject in no scene. What was loaded stays until
    // the bundle goes, and lives on while somebody holds it.
    std::shared_ptr<AssetLoad> Load(const std::string& name, bool asSprite = false);
    void Forget(const std::string& name);  // the next load reads it again
    // Adds a scene to those that play, in a later frame.
    std::shared_ptr<AssetLoad> LoadScene(const std::string& name);

    // How many assets and scenes are under way, in all bundles.
    static int UnderWay();

private:
    struct Archive;
    struct Entry;
    std::shared_ptr<AssetLoad> Begin(const std::string& name, const Entry& entry);

    std::shared_ptr<Archive> m_archive;  // shared with the threads that read it
    std::map<std::string, Entry> m_entries;
    std::map<std::string, std::shared_ptr<AssetLoad>> m_loads;
};

// Assets that lie in no bundle, at once and by name: "EmptySprite", the meshes "Quad" and "Cube", one unit
// wide, and materials for meshes that no light falls on.
const std::map<std::string, Ref<Object>>& BuiltIns();
Ref<Object> BuiltIn(const std::string& name);  // none for others

}  // namespace Platform
