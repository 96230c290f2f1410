#pragma once
#include <optional>
#include <string>

#include "engine/resources/AssetBundleGroup.h"
#include "engine/resources/AssetUpdater.h"
#include "engine/resources/KXELoaderMgr.h"
#include "engine/resources/KXEStringDelegate.h"
#include "engine/resources/SceneBundleGroup.h"
#include "engine/resources/WWWFileGroup.h"

namespace EngineCore {

// The parts that do the resource module's work, and the map by which they find things.
class ResourceMgr final : public ComponentObject {
public:
    BundleInfoMap bundlemap;
    ResBundleList rbl;
    ResIdxMap rim;
    Platform::Ref<AssetUpdater> updater;  // once the map is there

    // In the order of their ticks.
    AssetBundleGroup& abg = AddComponent<AssetBundleGroup>(*this);
    SceneBundleGroup& sbg = AddComponent<SceneBundleGroup>(*this);
    WWWFileGroup& wfg = AddComponent<WWWFileGroup>(*this);
    KXEStringDelegate& gsd = AddComponent<KXEStringDelegate>(*this);
    KXELoaderMgr& glm = AddComponent<KXELoaderMgr>(*this);

    void LoadBundleMap();
    bool HasInitialized() const { return bool(updater); }
    BundleInfo* GetBundle(const std::string& name) { return rbl.GetBundle(name); }
    const std::string& GetBundleName(const std::string& asset) const { return rim.GetBundleName(asset); }

    void ReleaseAsset(const std::string& name, const AssetInfo::Asset& asset);
    void OnLeaveScene();
    void Update() override;

private:
    void OnLoadBundleMap(const std::string& name, const std::optional<std::string>& text);
};

}  // namespace EngineCore
