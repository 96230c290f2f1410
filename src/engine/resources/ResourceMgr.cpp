#include "engine/resources/ResourceMgr.h"

#include "engine/resources/WWWUtil.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"

namespace EngineCore {

using namespace Platform;

void ResourceMgr::LoadBundleMap() {
    auto read = [this](const std::string& name, const auto& text) { OnLoadBundleMap(name, text); };
    wfg.GetTextFile(SysConf::BUNDLEMAP_FILE, Bind(nullptr, read));
}

void ResourceMgr::OnLoadBundleMap(const std::string& name, const std::optional<std::string>& text) {
    auto path = WWWUtil::GetPathNew(name);
    auto onError = [&](const std::string& what) { DebugUtil::LogError(path, ": ", what); };
    if (!text || !m_localBundlemapParser.Read(*text, onError)) {
        // The client can't show anything without the map.
        Log::Fatal("the bundle map ", path, text ? " is broken" : " is missing");
        FrameLoop::Fail();
        return;
    }
    for (auto& bundle : m_localBundlemapParser.bundlemap.Bundles) {
        rbl.RegisterBundleIdx(bundle);
        for (auto& asset : bundle.Assets) rim.RegResIdx(asset, bundle.Name);
    }
    updater = Make<AssetUpdater>(m_localBundlemapParser);
}

void ResourceMgr::ReleaseAsset(const std::string& name, const AssetInfo::Asset& asset) {
    if (cache.ReleaseAssetReference(name, asset)) return;
    if (auto* object = dynamic_cast<SceneObject*>(asset.Get())) Destroy(object);
}

void ResourceMgr::OnLeaveScene() {
    cache.ReleaseCacheHasNoReference();
    gsd.Clear();
}

void ResourceMgr::Update() {
    wfg.Update();
    if (updater) updater->Update();
    cacheMgr.Update();
    sbg.Update();
    glm.Update();
}

}  // namespace EngineCore
