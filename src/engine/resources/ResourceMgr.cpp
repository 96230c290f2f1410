#include "engine/resources/ResourceMgr.h"

#include "engine/resources/WWWUtil.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"

namespace EngineCore {

using namespace Platform;

void ResourceMgr::LoadBundleMap() {
    auto onText = [this](const std::string& name, const auto& text) { OnLoadBundleMap(name, text); };
    // `wfg`, the WWWFileGroup, reads files outside of bundles (a bundle is a file with assets).
    wfg.GetTextFile(SysConf::BUNDLEMAP_FILE, Bind(onText));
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
    // The asset is no longer cached. So an instance of a prefab can't be kept for reuse, and is destroyed.
    if (auto* object = dynamic_cast<SceneObject*>(asset.Get())) Destroy(object);
}

void ResourceMgr::OnLeaveScene() {
    cache.ReleaseCacheHasNoReference();  // if the cache is nearly full, releases bundles that no other needs
    gsd.Clear();                         // KXEStringDelegate: drops the contents of text assets
}

void ResourceMgr::Update() {
    wfg.Update();                    // WWWFileGroup: reads files outside of bundles
    if (updater) updater->Update();  // downloads newer bundles
    cacheMgr.Update();               // loads requested assets into `cache`, then calls back
    sbg.Update();                    // SceneBundleGroup: reports scenes that couldn't be loaded
    glm.Update();                    // KXELoaderMgr: reads bundle files
}

}  // namespace EngineCore
