#include "engine/resources/ResourceMgr.h"

#include "engine/resources/WWWUtil.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"

namespace EngineCore {

using namespace Platform;

void ResourceMgr::LoadBundleMap() {
    auto read = [this](const std::string& name, const auto& text) { OnLoadBundleMap(name, text); };
    wfg.GetTextFile(SysConf::BUNDLEMAP_FILE, Bind(nullptr, read));
    glm.Update();  // it begins at once
}

void ResourceMgr::OnLoadBundleMap(const std::string& name, const std::optional<std::string>& text) {
    auto path = WWWUtil::GetPathNew(name);
    auto complain = [&](const std::string& what) { Log::Error(path, ": ", what); };
    if (!text || !bundlemap.Read(*text, complain)) {
        // Nothing can be shown without it.
        Log::Fatal("the bundle map ", path, text ? " is broken" : " is missing");
        FrameLoop::Fail();
        return;
    }
    for (auto& bundle : bundlemap.Bundles) {
        rbl.RegisterBundleIdx(bundle);
        for (auto& asset : bundle.Assets) rim.RegResIdx(asset, bundle.Name);
    }
    updater = Make<AssetUpdater>(bundlemap);
}

void ResourceMgr::ReleaseAsset(const std::string& name, const AssetInfo::Asset& asset) {
    if (abg.Cache().ReleaseAssetReference(name, asset)) return;
    if (auto* object = dynamic_cast<SceneObject*>(asset.Get())) Destroy(object);
}

void ResourceMgr::OnLeaveScene() {
    for (auto* part : GetComponents<ResComponent>()) part->OnLeaveScene();
}

void ResourceMgr::Update() {
    ComponentObject::Update();
    if (updater) updater->Update();
}

}  // namespace EngineCore
