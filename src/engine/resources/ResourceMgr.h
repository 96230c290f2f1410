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

// The map of all bundles, and the parts that bring what lies in them. They find each other here.
class ResourceMgr {
public:
    BundlemapParser m_localBundlemapParser;
    ResBundleList rbl;                    // each bundle by its name
    ResIdxMap rim;                        // the bundle that an asset lies in
    Platform::Ref<AssetUpdater> updater;  // once the map is there

    WWWFileGroup wfg;                            // plain files
    KXEAssetBundleCache cache{rim};              // what is loaded
    KXEAssetBundleCacheManager cacheMgr{*this};  // who waits
    AssetBundleGroup abg{*this};                 // assets and bundles, for whoever asks
    SceneBundleGroup sbg{*this};                 // scenes
    KXEStringDelegate gsd{*this};                // what text assets say
    KXELoaderMgr glm{*this};                     // reads the bundles' files

    void LoadBundleMap();
    bool HasInitialized() const { return bool(updater); }
    void ReleaseAsset(const std::string& name, const AssetInfo::Asset& asset);
    void OnLeaveScene();
    void Update();

private:
    void OnLoadBundleMap(const std::string& name, const std::optional<std::string>& text);
};

}  // namespace EngineCore
