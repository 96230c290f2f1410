#include "engine/resources/ResourceModule.h"

#include "engine/kernel/EngineDelegateCore.h"
#include "engine/kernel/StringUtils.h"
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
    m_mgr.LoadBundleMap();

    ResourceEvent::GetAssetEvent += Bind<&ResourceModule::GetAsset>(this);
    ResourceEvent::ReleaseAssetEvent += Bind<&ResourceModule::ReleaseAsset>(this);
    ResourceEvent::RemoveAssetEvent +=
        Bind(this, [this](const std::string& name, bool, bool) { Cache().RemoveAsset(name); });
    ResourceEvent::ReleaseAndRemoveAssetEvent += Bind<&ResourceModule::ReleaseAndRemoveAsset>(this);
    for (auto* event : {&ResourceEvent::TryGCCacheEvent, &ResourceEvent::RemoveAllAssetEvent})
        *event += Bind(this, [this] { Cache().TryGC(m_mgr.glm.IsFree()); });
    ResourceEvent::LoadAdditiveScene += Bind<&ResourceModule::LoadAdditiveScene>(this);
    ResourceEvent::LeaveScene += Bind<&ResourceModule::OnLeaveScene>(this);
    ResourceEvent::GetTextAssetEvent += Bind(
        this,
        [this](const std::string& name, const TextCallback& callback, bool) { GetText(name, callback); });
    ResourceEvent::PreloadAssetEvent += Bind<&ResourceModule::PreloadAssetInternal>(this);
    Scenes::onLoaded += Bind(this, [this](const std::string& scene) { m_mgr.sbg.OnSceneLoaded(scene); });
}

bool ResourceModule::Knows(const std::string& name) {
    return m_mgr.rbl.GetBundle(name) || !m_mgr.rbl.GetBundleName(name).empty();
}

void ResourceModule::ReleaseAndRemoveAsset(const std::string& name, const Asset& asset) {
    ReleaseAsset(name, asset);
    Cache().RemoveAsset(name);
}

void ResourceModule::PreloadBundle(const std::string& name, const BundleCallback& callback,
                                   LoadPriority priority) {
    if (StringUtils::IsNullEmptyOrWhiteSpace(name)) return callback(name, {});
    m_mgr.abg.PreloadBundle(name, callback, priority);
}

void ResourceModule::PreloadAssetInternal(const std::string& name, const SafeAction<bool>& done) {
    PreloadBundle(name,
                  Bind(done.Receiver().Raw(),
                       [this, done](const std::string& bundle, const std::shared_ptr<Bundle>&) {
                           done(Cache().Find(bundle) != nullptr);
                       }),
                  LoadPriority::Default);
}

void ResourceModule::SetAssetPersistent(const std::string& bundle) {
    if (auto* info = m_mgr.rbl.GetBundle(bundle)) info->AssetPersistent = true;
}
void ResourceModule::SetAssetBundlePersistent(const std::string& bundle) {
    if (auto* info = m_mgr.rbl.GetBundle(bundle)) info->BundlePersistent = true;
}

void ResourceModule::Update() {
    m_mgr.Update();
    m_isStarted = m_mgr.HasInitialized();
}

void ResourceModule::OnLeaveScene() {
    m_mgr.sbg.Withdraw();
    auto scene = Scenes::Active().name;
    if (scene == EngineDelegateCore::GameClientEntrySceneName) return;
    Scenes::Unload(scene);
    m_mgr.OnLeaveScene();
}

void ResourceModule::LoadAdditiveScene(const std::string& name, const SafeAction<>& loaded) {
    OnLeaveScene();
    m_mgr.sbg.GetScene(name, loaded);
}

}  // namespace EngineCore
