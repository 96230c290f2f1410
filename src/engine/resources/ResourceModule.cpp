#include "engine/resources/ResourceModule.h"

#include <algorithm>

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
    ResourceEvent::TryGCCacheEvent += Bind(this, [this] { m_cache.TryGC(m_loader.IsFree()); });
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
    for (auto& item : map.Items) {
        m_files[item.Name] = item.FinalName;
        m_digests[item.Name] = item.MD5;
    }
    m_updater = Make<AssetUpdater>(map);
    m_records = std::move(map.Bundles);
    for (auto& record : m_records)
        for (auto& asset : record.Assets) m_bundleOf.emplace(asset, record.Name);
    m_isStarted = true;
}

const BundleInfo* ResourceModule::RecordOf(const std::string& bundle) const {
    auto found = std::find_if(m_records.begin(), m_records.end(), [&](auto& r) { return r.Name == bundle; });
    return found == m_records.end() ? nullptr : &*found;
}
std::string ResourceModule::BundleOf(const std::string& asset) const {
    auto found = m_bundleOf.find(asset);
    return found == m_bundleOf.end() ? "" : found->second;
}
bool ResourceModule::Knows(const std::string& name) const {
    return RecordOf(name) || !BundleOf(name).empty();
}
AssetInfo* ResourceModule::Cached(const std::string& asset) const {
    auto* bundle = m_cache.Find(BundleOf(asset));
    return bundle ? bundle->Find(asset) : nullptr;
}

void ResourceModule::GetText(const std::string& name, const TextCallback& callback, bool) {
    if (name.empty()) return;
    auto same = std::find_if(m_textRequests.begin(), m_textRequests.end(),
                             [&](auto& request) { return request.file == name; });
    auto transfer = same == m_textRequests.end() ? Transfer::File(WWWUtil::GetPathNew(name)) : same->transfer;
    m_textRequests.push_back({name, callback, callback.Receiver(), transfer});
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

void ResourceModule::AnswerTexts() {
    for (size_t i = 0; i < m_textRequests.size();) {
        if (!m_textRequests[i].transfer->IsDone()) {
            ++i;
            continue;
        }
        auto request = std::move(m_textRequests[i]);
        m_textRequests.erase(m_textRequests.begin() + i);
        auto& file = *request.transfer;
        Guarded("text", [&] {
            request.callback(request.file, file.Error().empty() ? std::optional(file.Bytes()) : std::nullopt);
        });
    }
}

void ResourceModule::GetAsset(const std::string& name, const AssetCallback& callback, LoadPriority priority) {
    if (name.empty()) return callback(name, {});
    auto bundle = BundleOf(name);
    auto* record = Cached(name);
    bool isLoaded = record && record->IsLoaded();
    if (bundle.empty() && !isLoaded) {
        Log::Error("can not find asset: ", name);
        return callback(name, {});
    }
    if (auto* cached = m_cache.Find(bundle)) cached->Touch();
    // A copy waits for its turn.
    if (isLoaded && !record->NeedInstance()) {
        if (callback.Reaches()) callback(name, record->GetAsset());
        return;
    }
    m_requests.push_back({name, callback, callback.Receiver(), priority});
    if (!isLoaded) Load(bundle, priority);
}

void ResourceModule::ReleaseAssetCallback(const std::string& name, const AssetCallback& callback) {
    auto found = std::find_if(m_requests.begin(), m_requests.end(), [&](auto& request) {
        return request.asset == name && request.callback == callback;
    });
    if (found != m_requests.end()) m_requests.erase(found);
}

void ResourceModule::RegisterAsset(const std::string& name, const Asset& asset) {
    auto* own = m_cache.Find("");
    if (!own) own = &m_cache.CacheAssetBundle({.isPersistent = true});
    std::erase_if(own->assetList, [&](auto& record) { return record->Name() == name; });
    auto load = std::make_shared<AssetLoad>(true, asset);
    own->assetList.push_back(std::make_unique<AssetInfo>(name, load));
}

void ResourceModule::ReleaseAsset(const std::string& name, const Asset& asset) {
    if (auto* record = Cached(name))
        record->ReleaseAssetReference(asset);
    else if (auto* object = dynamic_cast<SceneObject*>(asset.Get()))
        Destroy(object);
}

void ResourceModule::RemoveAsset(const std::string& name, bool, bool) {
    auto* record = Cached(name);
    if (!record || !record->CanRelease()) return;
    record->ReleaseAsset();
    if (auto& file = m_cache.Find(BundleOf(name))->file) file->Forget(name);
}

void ResourceModule::ReleaseAndRemoveAsset(const std::string& name, const Asset& asset) {
    ReleaseAsset(name, asset);
    RemoveAsset(name);
}

void ResourceModule::SetAssetReleasePriority(const std::string& name, ReleasePriority priority,
                                             const Asset& asset) {
    auto* cached = m_cache.Find(BundleOf(name));
    if (!cached) return;
    cached->releasePriority = priority;
    ReleaseAsset(name, asset);
}

void ResourceModule::PreloadBundle(const std::string& name, const BundleCallback& callback,
                                   LoadPriority priority) {
    if (StringUtils::IsNullEmptyOrWhiteSpace(name)) return callback(name, {});
    auto bundle = RecordOf(name) ? name : BundleOf(name);
    if (bundle.empty()) {
        Log::Error("Cannot find asset:", name);
        return callback(name, {});
    }
    if (auto* cached = m_cache.Find(bundle)) return callback(bundle, cached->file);
    m_bundleRequests.push_back({bundle, callback, callback.Receiver()});
    Load(bundle, priority);
}

void ResourceModule::PreloadAssetInternal(const std::string& name, const SafeAction<bool>& done) {
    PreloadBundle(name,
                  Bind(done.Receiver().Raw() ? done.Receiver().Raw() : this,
                       [this, done](const std::string& bundle, const std::shared_ptr<Bundle>&) {
                           done(m_cache.Find(bundle) != nullptr);
                       }),
                  LoadPriority::Default);
}

void ResourceModule::EnsureDependencies(const std::string& asset) {
    auto* record = RecordOf(BundleOf(asset));
    if (!record) return;
    for (auto& dependency : record->Dependencies)
        if (!m_cache.Find(dependency)) Load(dependency, LoadPriority::Default);
}

void ResourceModule::SetAssetPersistent(const std::string& bundle) {
    m_assetsPersistent.insert(bundle);
    if (auto* cached = m_cache.Find(bundle)) cached->releasePriority = ReleasePriority::SaveAsset;
}

void ResourceModule::SetAssetBundlePersistent(const std::string& bundle) {
    m_persistent.insert(bundle);
    if (auto* cached = m_cache.Find(bundle)) cached->isPersistent = true;
}

// A bundle whose file was closed is read again, and keeps the assets that it has.
void ResourceModule::Load(const std::string& bundle, LoadPriority priority, bool isScene) {
    if (auto* cached = m_cache.Find(bundle); cached && cached->file) return;
    bool isUnderWay = m_loader.IsLoading(bundle) || std::any_of(m_opening.begin(), m_opening.end(),
                                                                [&](auto& o) { return o.bundle == bundle; });
    // They become more wanted with the bundle that waits for them. Those that can't be read are not tried
    // again and again.
    if (auto* record = RecordOf(bundle))
        for (auto& dependency : record->Dependencies)
            if (isUnderWay ? m_loader.IsLoading(dependency) : !m_cache.Find(dependency))
                Load(dependency, priority);
    if (isUnderWay) return m_loader.SetLoaderPriority(bundle, priority);
    auto file = m_files.contains(bundle) ? m_files[bundle] : bundle;
    m_loader.AddLoader({bundle, WWWUtil::GetPathNew(file), m_digests[bundle]}, priority,
                       [this, bundle, file, isScene](auto& opened) {
                           // The next start misses it, and fetches it again.
                           if (!opened && EngineDelegateCore::DynamicResource())
                               Folders::Persistent().Delete(file);
                           OnFile(bundle, isScene, opened);
                       });
}

void ResourceModule::OnFile(const std::string& bundle, bool isScene, const std::shared_ptr<Bundle>& file) {
    if (!file) return Fail(bundle);
    if (auto* cached = m_cache.Find(bundle)) {
        cached->file = file;
        return AnswerBundles(bundle, file);
    }
    Opening opening{bundle, file, {}, isScene};
    auto* record = RecordOf(bundle);
    // A scene is built when it begins, not before.
    if (record && !isScene)
        for (auto& asset : record->Assets)
            opening.loads.emplace_back(asset, file->Load(asset, asset.find('.') == asset.npos));
    m_opening.push_back(std::move(opening));
}

void ResourceModule::Fail(const std::string& bundle) {
    // Whoever waits for one of its assets learns that there is none.
    std::vector<Request> failed;
    for (size_t i = 0; i < m_requests.size();) {
        auto* record = Cached(m_requests[i].asset);
        bool isThere = record && record->IsLoaded();
        if (!isThere && BundleOf(m_requests[i].asset) == bundle) {
            failed.push_back(std::move(m_requests[i]));
            m_requests.erase(m_requests.begin() + i);
        } else {
            ++i;
        }
    }
    for (auto& request : failed) Guarded("asset", [&] { request.callback(request.asset, {}); });
    AnswerBundles(bundle, nullptr);
}

void ResourceModule::FinishOpening() {
    for (size_t i = 0; i < m_opening.size();) {
        auto& loads = m_opening[i].loads;
        bool ready = std::all_of(loads.begin(), loads.end(), [](auto& load) { return load.second->done; });
        auto* record = RecordOf(m_opening[i].bundle);
        // Its dependencies come first. One that can't be read holds nobody up.
        if (record)
            for (auto& dependency : record->Dependencies)
                ready = ready && !m_loader.IsLoading(dependency) &&
                        std::none_of(m_opening.begin(), m_opening.end(),
                                     [&](auto& o) { return o.bundle == dependency; });
        if (!ready) {
            ++i;
            continue;
        }
        auto opening = std::move(m_opening[i]);
        m_opening.erase(m_opening.begin() + i);
        BundleInfoResource cached{opening.bundle, record ? record->Size : 0, opening.file, {}, {},
                                  opening.isScene};
        cached.isPersistent = m_persistent.contains(opening.bundle);
        if (m_assetsPersistent.contains(opening.bundle)) cached.releasePriority = ReleasePriority::SaveAsset;
        if (record) cached.dependencies = record->Dependencies;
        for (auto& [name, load] : opening.loads)
            cached.assetList.push_back(std::make_unique<AssetInfo>(name, load));
        m_cache.CacheAssetBundle(std::move(cached));
        AnswerBundles(opening.bundle, opening.file);
    }
}

void ResourceModule::AnswerBundles(const std::string& bundle, const std::shared_ptr<Bundle>& file) {
    for (size_t i = 0; i < m_bundleRequests.size();) {
        if (m_bundleRequests[i].bundle != bundle) {
            ++i;
            continue;
        }
        auto request = std::move(m_bundleRequests[i]);
        m_bundleRequests.erase(m_bundleRequests.begin() + i);
        Guarded("bundle", [&] { request.callback(bundle, file); });
    }
}

void ResourceModule::Answer() {
    // The most wanted first. A prefab makes one new copy a frame, so that a crowd doesn't cost one long
    // frame.
    auto waiting = std::exchange(m_requests, {});  // an answer may ask for more
    std::stable_sort(waiting.begin(), waiting.end(),
                     [](auto& a, auto& b) { return a.priority > b.priority; });
    std::vector<Request> left;
    std::set<std::string> copied;
    for (auto& request : waiting) {
        if (!request.callback.Reaches()) continue;
        bool answered = true;
        Guarded("asset", [&] { answered = TryToAnswer(request, copied); });
        if (!answered) left.push_back(std::move(request));
    }
    left.insert(left.end(), std::make_move_iterator(m_requests.begin()),
                std::make_move_iterator(m_requests.end()));
    m_requests = std::move(left);
}

// False: it must wait on.
bool ResourceModule::TryToAnswer(const Request& request, std::set<std::string>& copied) {
    auto& name = request.asset;
    auto* cached = m_cache.Find(BundleOf(name));
    auto* record = cached ? cached->Find(name) : nullptr;
    if (!record || !record->IsLoaded()) {
        // The cache may have let go of it since it was asked for.
        if (!cached || !cached->file) return Load(BundleOf(name), request.priority), false;
        // What a scene's bundle holds is made when it is asked for.
        if (!record)
            record = cached->assetList.emplace_back(std::make_unique<AssetInfo>(name, nullptr)).get();
        record->Reload(cached->file->Load(name, name.find('.') == name.npos));
        if (!record->IsLoaded()) return false;
    }
    if (record->NeedInstance() && !copied.insert(name).second) return false;
    request.callback(name, record->GetAsset());
    return true;
}

void ResourceModule::Update() {
    AnswerTexts();
    if (m_updater) m_updater->Update();
    FinishOpening();
    Answer();
    m_loader.Update();
    m_scenes.Update();
    if (m_loader.IsFree() && m_opening.empty() && m_requests.empty()) m_cache.CollectIfDue();
}

void ResourceModule::OnLeaveScene() {
    m_scenes.Withdraw();
    auto scene = Scenes::Active().name;
    if (scene == EngineDelegateCore::GameClientEntrySceneName) return;
    Scenes::Unload(scene);
    // Requests of what belonged to the scene go with it. The others go on.
    std::erase_if(m_requests, [](auto& request) { return !request.callback.Reaches(); });
    std::erase_if(m_bundleRequests, [](auto& request) { return !request.callback.Reaches(); });
    m_cache.ReleaseCacheHasNoReference();
}

void ResourceModule::LoadAdditiveScene(const std::string& name, const SafeAction<>& loaded) {
    OnLeaveScene();
    auto bundle = BundleOf(name);
    if (bundle.empty()) bundle = BundleOf(name + ".scene");
    if (bundle.empty()) {
        Log::Error("can not find scene: ", name);
        return BridgeEvent::OnSceneBroken(name);
    }
    m_scenes.GetScene(name, loaded);
    auto begin = [this, name](const std::string& from, const std::shared_ptr<Bundle>& file) {
        if (auto* cached = m_cache.Find(from)) {
            cached->IsSceneBundle = cached->holdsScene = true;
            cached->Touch();
        }
        m_scenes.OnLoadAssetBundle(name, file);
    };
    if (auto* cached = m_cache.Find(bundle); cached && cached->file) return begin(bundle, cached->file);
    m_bundleRequests.push_back({bundle, Bind(this, begin), {}});
    Load(bundle, LoadPriority::MostPrior, true);
}

}  // namespace EngineCore
