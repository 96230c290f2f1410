#include "engine/resources/ResourceModule.h"

#include "engine/kernel/EngineDelegateCore.h"
#include "engine/kernel/StringUtils.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Scene.h"
#include "platform/system/Files.h"
#include "platform/system/SharedFolder.h"

namespace EngineCore {

using namespace Platform;
using namespace EngineCoreEvents;

// A bundle is a file with assets or scenes. `abg` (AssetBundleGroup) loads bundles, `sbg` (SceneBundleGroup)
// loads scenes. The bundle map lists all bundles with their contents. Updates are downloaded into the
// persistent folder, with a new bundle map for the next start.

void ResourceModule::Start() {
    AssetUpdater::DeleteUnusableDownloadedMap();  // if it is outdated or files are missing
    auto downloads = AssetUpdater::FilesToKeep();
    auto deleteOldFiles = [&] {  // keeps logs and usable downloads
        for (auto& name : Folders::Cache().Files())
            if (name.find("output_log") == name.npos && !downloads.contains(name))
                Folders::Cache().Delete(name);
    };
    // Registers this client as a user of the folder. Calls deleteOldFiles if no other client is using it.
    ShareFolder(Folders::Cache(), deleteOldFiles);
    resourceMgr.LoadBundleMap();

    ResourceEvent::GetAssetEvent += Bind<&ResourceModule::GetAsset>(this);
    ResourceEvent::ReleaseAssetEvent += Bind<&ResourceModule::ReleaseAsset>(this);
    ResourceEvent::RemoveAssetEvent +=
        Bind(this, [this](const std::string& name, bool force, bool /*removeInBundleAsset*/) {
            Cache().RemoveAsset(name, force);
        });
    ResourceEvent::ReleaseAndRemoveAssetEvent += Bind<&ResourceModule::ReleaseAndRemoveAsset>(this);
    // In spite of its name, RemoveAllAssetEvent removes nothing that is in use.
    for (auto* event : {&ResourceEvent::TryGCCacheEvent, &ResourceEvent::RemoveAllAssetEvent})
        *event += Bind<&ResourceModule::TryGCCache>(this);
    ResourceEvent::LoadAdditiveScene += Bind<&ResourceModule::LoadAdditiveScene>(this);
    ResourceEvent::LeaveScene += Bind<&ResourceModule::OnLeaveScene>(this);
    ResourceEvent::GetTextAssetEvent +=
        Bind(this, [this](const std::string& name, const TextCallback& callback, bool /*fromStream*/) {
            GetText(name, callback);
        });
    ResourceEvent::PreloadAssetEvent += Bind<&ResourceModule::PreloadAssetInternal>(this);
    Scenes::onLoaded +=
        Bind(this, [this](const std::string& scene) { resourceMgr.sbg.OnSceneLoaded(scene); });
}

bool ResourceModule::Knows(const std::string& bundleOrAsset) {
    return resourceMgr.GetBundle(bundleOrAsset) || !resourceMgr.GetBundleName(bundleOrAsset).empty();
}

void ResourceModule::ReleaseAndRemoveAsset(const std::string& name, const Asset& asset) {
    ReleaseAsset(name, asset);
    Cache().RemoveAsset(name, /*force=*/true);
}

void ResourceModule::PreloadBundle(const std::string& bundleOrAsset, const BundleCallback& callback,
                                   LoadPriority priority) {
    if (StringUtils::IsNullEmptyOrWhiteSpace(bundleOrAsset)) return callback(bundleOrAsset, {});
    resourceMgr.abg.PreloadBundle(bundleOrAsset, callback, priority);
}

void ResourceModule::PreloadAssetInternal(const std::string& asset, const SafeAction<bool>& callback) {
    auto onBundle = [this, callback](const std::string& bundle, const std::shared_ptr<Bundle>&) {
        bool isLoaded = Cache().Find(bundle);  // false if its file is missing or broken
        callback(isLoaded);
    };
    PreloadBundle(asset, Bind(callback.Receiver().Raw(), onBundle), LoadPriority::Default);
}

// Both keep the assets of a bundle in the cache until the client quits. SetAssetBundlePersistent() also keeps
// the bundle's file open.
void ResourceModule::SetAssetPersistent(const std::string& bundle) {
    if (auto* info = resourceMgr.GetBundle(bundle)) info->AssetPersistent = true;
}
void ResourceModule::SetAssetBundlePersistent(const std::string& bundle) {
    if (auto* info = resourceMgr.GetBundle(bundle)) info->BundlePersistent = true;
}

void ResourceModule::Update() {
    resourceMgr.Update();
    m_isStarted = resourceMgr.HasInitialized();
}

void ResourceModule::OnLeaveScene() {
    resourceMgr.sbg.CancelRequest();
    auto scene = Scenes::Active().name;
    if (scene == EngineDelegateCore::GameClientEntrySceneName) return;  // It stays until the client quits.
    Scenes::Unload(scene);
    resourceMgr.OnLeaveScene();
}

// In spite of its name, it replaces the active scene. Only the entry scene always stays.
void ResourceModule::LoadAdditiveScene(const std::string& name, const SafeAction<>& loaded) {
    OnLeaveScene();
    resourceMgr.sbg.GetScene(name, loaded);
}

void ResourceModule::RestartOrQuit(const std::string& error) {
    Log::Critical(error);                     // only writes the log
    if (FrameLoop::restartRequested) return;  // because of an earlier error
    // RejectDownloads() makes the next start ignore downloaded files. False if none are in use.
    if (resourceMgr.updater && resourceMgr.updater->RejectDownloads())
        FrameLoop::RequestRestart();
    else
        FrameLoop::Fail();
}

}  // namespace EngineCore
