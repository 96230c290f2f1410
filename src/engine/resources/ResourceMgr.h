#pragma once
#include <optional>
#include <string>

#include "engine/resources/AssetBundleGroup.h"
#include "engine/resources/AssetUpdater.h"
#include "engine/resources/KXEAssetBundleCache.h"
#include "engine/resources/KXELoaderMgr.h"
#include "engine/resources/KXEStringDelegate.h"
#include "engine/resources/SceneBundleGroup.h"
#include "engine/resources/WWWFileGroup.h"

namespace EngineCore {

// Owns the parts of the resource system, which loads assets from bundles (files with assets). The parts reach
// each other through this class.
class ResourceMgr {
public:
    // The bundle map, which lists all bundles with their files and assets. It is read once, at the start.
    BundlemapParser m_localBundlemapParser;
    ResBundleList rbl;                    // the index for GetBundle()
    ResIdxMap rim;                        // the index for GetBundleName()
    Platform::Ref<AssetUpdater> updater;  // downloads newer bundles; null until the bundle map has been read

    WWWFileGroup wfg;                            // files outside of bundles
    KXEAssetBundleCache cache{rim};              // loaded bundles and assets
    KXEAssetBundleCacheManager cacheMgr{*this};  // queues requests, and loads their assets into the cache
    AssetBundleGroup abg{*this};                 // entry point for requests
    SceneBundleGroup sbg{*this};                 // scenes
    KXEStringDelegate gsd{*this};                // contents of text assets
    KXELoaderMgr glm{*this};                     // reads bundle files

    void LoadBundleMap();                                  // starts to read it
    bool HasInitialized() const { return bool(updater); }  // whether the bundle map has been read
    // The bundle of an asset or a scene; empty if unknown.
    const std::string& GetBundleName(const std::string& asset) const { return rim.GetBundleName(asset); }
    BundleInfo* GetBundle(const std::string& name) { return rbl.GetBundle(name); }  // null if unknown
    // Returns an asset to the cache. If the cache no longer has it, an instance of a prefab is destroyed.
    void ReleaseAsset(const std::string& name, const AssetInfo::Asset& asset);
    void OnLeaveScene();  // releases what the cache kept for the scene
    void Update();

private:
    void OnLoadBundleMap(const std::string& name, const std::optional<std::string>& text);
};

}  // namespace EngineCore
