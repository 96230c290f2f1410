#include "engine/resources/ResourceMgr.h"

#include "engine/resources/WWWUtil.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"

namespace EngineCore {

using namespace Platform;

// ResourceMgr owns the parts that load assets from bundles (files with assets). `cache` keeps the loaded
// bundles and assets, and `cacheMgr` loads requested assets into it. Update() explains the other parts.

void ResourceMgr::LoadBundleMap() {
    auto onText = [this](const std::string& name, const auto& text) { OnLoadBundleMap(name, text); };
    wfg.GetTextFile(SysConf::BUNDLEMAP_FILE, Bind(onText));  // WWWFileGroup: reads files outside of bundles
}

void ResourceMgr::OnLoadBundleMap(const std::string& name, const std::optional<std::string>& text) {
    auto path = WWWUtil::GetPathNew(name);
    auto onError = [&](const std::string& error) { DebugUtil::LogError(path, ": ", error); };
    if (!text || !m_localBundlemapParser.Read(*text, onError)) {
        // Without the map, which tells where assets are, the client can't show anything.
        Log::Critical("the bundle map ", path, text ? " is broken" : " is missing");
        FrameLoop::Fail();
        return;
    }
    // Index the bundles by name (rbl, a ResBundleList), and their names by asset (rim, a ResIdxMap).
    for (auto& bundle : m_localBundlemapParser.bundlemap.Bundles) {
        rbl.RegisterBundleIdx(bundle);
        for (auto& asset : bundle.Assets) rim.RegResIdx(asset, bundle.Name);
    }
    updater = Make<AssetUpdater>(m_localBundlemapParser);  // makes HasInitialized() true
}

void ResourceMgr::ReleaseAsset(const std::string& name, const AssetInfo::Asset& asset) {
    if (cache.ReleaseAssetReference(name, asset)) return;
    // The cache would keep an instance of a prefab for reuse, but it has dropped that prefab in the meantime.
    if (auto* instance = dynamic_cast<SceneObject*>(asset.Get())) Destroy(instance);
}

void ResourceMgr::OnLeaveScene() {
    cache.ReleaseCacheHasNoReference();  // releases bundles if the cache is nearly full
    gsd.Clear();                         // KXEStringDelegate: drops the contents of text assets
}

void ResourceMgr::Update() {
    wfg.Update();                    // WWWFileGroup: reads files outside of bundles
    if (updater) updater->Update();  // downloads newer bundles
    cacheMgr.Update();               // loads requested assets, then calls back
    sbg.Update();                    // SceneBundleGroup: reports scenes that couldn't be loaded
    glm.Update();                    // KXELoaderMgr: reads bundle files
}

}  // namespace EngineCore
