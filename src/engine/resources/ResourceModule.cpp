#include "engine/resources/ResourceModule.h"

#include "engine/kernel/EngineDelegateCore.h"
#include "engine/kernel/StringUtils.h"
#include "engine/resources/WWWUtil.h"
#include "events/BridgeEvent.h"
#include "platform/Asset.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Scene.h"
#include "platform/system/Files.h"
#include "platform/system/SharedFolder.h"

namespace EngineCore {

using namespace Platform;
using namespace EngineCoreEvents;

void ResourceModule::Start() {
    // Working files of the last run.
    auto kept = AssetUpdater::UsableFiles();
    UseTogether(Folders::Persistent(), [&] {
        for (auto& name : Folders::Persistent().Files())
            if (name.find("output_log") == name.npos && !kept.contains(name))
                Folders::Persistent().Delete(name);
    });

    GetText(SysConf::BUNDLEMAP_FILE, Bind<&ResourceModule::OnLoadBundleMap>(this), true);

    ResourceEvent::GetAssetEvent += Bind<&ResourceModule::GetAsset>(this);
    ResourceEvent::ReleaseAssetEvent += Bind<&ResourceModule::ReleaseAsset>(this);
    ResourceEvent::RemoveAssetEvent += Bind<&ResourceModule::RemoveAsset>(this);
    ResourceEvent::ReleaseAndRemoveAssetEvent += Bind<&ResourceModule::ReleaseAndRemoveAsset>(this);
    ResourceEvent::TryGCCacheEvent += Bind(this, [this] { m_bundles.TryGCCache(); });
    ResourceEvent::LoadAdditiveScene += Bind<&ResourceModule::LoadAdditiveScene>(this);
    ResourceEvent::LeaveScene += Bind<&ResourceModule::OnLeaveScene>(this);
    ResourceEvent::GetTextAssetEvent += Bind<&ResourceModule::GetText>(this);
    ResourceEvent::PreloadAssetEvent += Bind<&ResourceModule::PreloadAssetInternal>(this);
    Scenes::onLoaded += Bind(this, [this](const std::string& scene) { m_scenes.OnLoaded(scene); });
}

void ResourceModule::OnLoadBundleMap(const std::string& name, const std::optional<std::string>& text) {
    auto path = WWWUtil::GetPathNew(name);
    BundleInfoMap map;
    auto complain = [&](const std::string& what) { Log::Error(path, ": ", what); };
    if (!text || !map.Read(*text, complain)) {
        // Nothing can be shown without it.
        Log::Fatal("the bundle map ", path, text ? " is broken" : " is missing");
        FrameLoop::Fail();
        return;
    }
    m_updater = Make<AssetUpdater>(map);
    m_bundles.SetMap(std::move(map));
    m_isStarted = true;
}

bool ResourceModule::Knows(const std::string& name) {
    return m_bundles.GetBundle(name) || !m_bundles.GetBundleName(name).empty();
}

void ResourceModule::GetText(const std::string& name, const TextCallback& callback, bool) {
    m_files.GetTextFile(name, callback);
}

void ResourceModule::GetString(const std::string& name, const TextCallback& callback) {
    auto take = [this, callback](const std::string& asked, const Asset& asset) {
        auto* text = dynamic_cast<TextAsset*>(asset.Get());
        auto words = text ? std::optional(text->text) : std::nullopt;
        ReleaseAsset(asked, asset);
        callback(asked, words);
    };
    auto* receiver = callback.Receiver().Raw();
    GetAsset(name, Bind(receiver ? receiver : this, take), LoadPriority::MostPrior);
}

void ResourceModule::GetAsset(const std::string& name, const AssetCallback& callback, LoadPriority priority) {
    if (name.empty()) return callback(name, {});
    auto bundle = m_bundles.GetBundleName(name);
    auto* info = m_bundles.Cached(name);
    bool isLoaded = info && info->IsLoaded();
    if (bundle.empty() && !isLoaded) {
        Log::Error("can not find asset: ", name);
        return callback(name, {});
    }
    if (auto* cached = Cache().Find(bundle)) cached->Touch();
    // A copy waits for its turn.
    if (isLoaded && !info->NeedInstance()) {
        if (callback.Reaches()) callback(name, info->GetAsset());
        return;
    }
    m_bundles.AddCallbackToDic(name, callback, priority);
    if (!isLoaded) m_bundles.Load(bundle, priority);
}

void ResourceModule::ReleaseAssetCallback(const std::string& name, const AssetCallback& callback) {
    m_bundles.RemoveAssetLoadCallback(name, callback);
}

void ResourceModule::RegisterAsset(const std::string& name, const Asset& asset) {
    auto* own = Cache().Find("");
    if (!own) own = &Cache().CacheAssetBundle({.isPersistent = true});
    std::erase_if(own->assetList, [&](auto& info) { return info->Name() == name; });
    auto load = std::make_shared<AssetLoad>(true, asset);
    own->assetList.push_back(std::make_unique<AssetInfo>(name, load));
}

void ResourceModule::ReleaseAsset(const std::string& name, const Asset& asset) {
    if (auto* info = m_bundles.Cached(name))
        info->ReleaseAssetReference(asset);
    else if (auto* object = dynamic_cast<SceneObject*>(asset.Get()))
        Destroy(object);
}

void ResourceModule::RemoveAsset(const std::string& name, bool, bool) {
    auto* info = m_bundles.Cached(name);
    if (!info || !info->CanRelease()) return;
    info->ReleaseAsset();
    if (auto& file = Cache().Find(m_bundles.GetBundleName(name))->file) file->Forget(name);
}

void ResourceModule::ReleaseAndRemoveAsset(const std::string& name, const Asset& asset) {
    ReleaseAsset(name, asset);
    RemoveAsset(name);
}

void ResourceModule::SetAssetReleasePriority(const std::string& name, ReleasePriority priority,
                                             const Asset& asset) {
    auto* cached = Cache().Find(m_bundles.GetBundleName(name));
    if (!cached) return;
    cached->releasePriority = priority;
    ReleaseAsset(name, asset);
}

void ResourceModule::PreloadBundle(const std::string& name, const BundleCallback& callback,
                                   LoadPriority priority) {
    if (StringUtils::IsNullEmptyOrWhiteSpace(name)) return callback(name, {});
    auto bundle = m_bundles.GetBundle(name) ? name : m_bundles.GetBundleName(name);
    if (bundle.empty()) {
        Log::Error("Cannot find asset:", name);
        return callback(name, {});
    }
    if (auto* cached = Cache().Find(bundle)) return callback(bundle, cached->file);
    m_bundles.AddCallbackToDic(bundle, callback);
    m_bundles.Load(bundle, priority);
}

void ResourceModule::PreloadAssetInternal(const std::string& name, const SafeAction<bool>& done) {
    PreloadBundle(name,
                  Bind(done.Receiver().Raw() ? done.Receiver().Raw() : this,
                       [this, done](const std::string& bundle, const std::shared_ptr<Bundle>&) {
                           done(Cache().Find(bundle) != nullptr);
                       }),
                  LoadPriority::Default);
}

void ResourceModule::EnsureDependencies(const std::string& asset) {
    auto* info = m_bundles.GetBundle(m_bundles.GetBundleName(asset));
    if (!info) return;
    for (auto& dependency : info->Dependencies)
        if (!Cache().Find(dependency)) m_bundles.Load(dependency, LoadPriority::Default);
}

void ResourceModule::SetAssetPersistent(const std::string& bundle) {
    if (auto* info = m_bundles.GetBundle(bundle)) info->AssetPersistent = true;
    if (auto* cached = Cache().Find(bundle)) cached->releasePriority = ReleasePriority::SaveAsset;
}

void ResourceModule::SetAssetBundlePersistent(const std::string& bundle) {
    if (auto* info = m_bundles.GetBundle(bundle)) info->BundlePersistent = true;
    if (auto* cached = Cache().Find(bundle)) cached->isPersistent = true;
}

void ResourceModule::Update() {
    m_files.Update();
    if (m_updater) m_updater->Update();
    m_bundles.Update();
    m_scenes.Update();
}

void ResourceModule::OnLeaveScene() {
    m_scenes.Withdraw();
    auto scene = Scenes::Active().name;
    if (scene == EngineDelegateCore::GameClientEntrySceneName) return;
    Scenes::Unload(scene);
    m_bundles.OnLeaveScene();
}

void ResourceModule::LoadAdditiveScene(const std::string& name, const SafeAction<>& loaded) {
    OnLeaveScene();
    auto bundle = m_bundles.GetBundleName(name);
    if (bundle.empty()) bundle = m_bundles.GetBundleName(name + ".scene");
    if (bundle.empty()) {
        Log::Error("can not find scene: ", name);
        return BridgeEvent::OnSceneBroken(name);
    }
    m_scenes.GetScene(name, loaded);
    auto begin = [this, name](const std::string& from, const std::shared_ptr<Bundle>& file) {
        if (auto* cached = Cache().Find(from)) {
            cached->IsSceneBundle = cached->holdsScene = true;
            cached->Touch();
        }
        m_scenes.OnLoadAssetBundle(name, file);
    };
    if (auto* cached = Cache().Find(bundle); cached && cached->file) return begin(bundle, cached->file);
    // No receiver: the module would hold itself.
    m_bundles.AddCallbackToDic(bundle, Bind(nullptr, begin));
    m_bundles.Load(bundle, LoadPriority::MostPrior, true);
}

}  // namespace EngineCore
