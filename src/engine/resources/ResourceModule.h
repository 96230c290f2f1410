#pragma once
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/kernel/AbstractModule.h"
#include "engine/resources/AssetUpdater.h"
#include "engine/resources/KXEAssetBundleCache.h"
#include "engine/resources/KXELoaderMgr.h"
#include "engine/resources/SceneBundleGroup.h"
#include "events/ResourceEvent.h"

namespace EngineCore {

// The one door to assets, bundles and scenes. Assets go by their full names, and so do bundles; which lies
// where is told by the bundle map. The module counts as started once that is read: until then it knows no
// asset.
//
// An answer can come inside the request, when the asset is there already or unknown, or frames later. The
// receiver is held until then; an asset whose receiver has retired meanwhile is taken back.
class ResourceModule final : public SingletonModule<ResourceModule> {
public:
    using AssetCallback = EngineCoreEvents::ResourceEvent::AssetCallback;
    using TextCallback = EngineCoreEvents::ResourceEvent::TextCallback;
    using Asset = AssetInfo::Asset;
    using BundleCallback = SafeAction<const std::string& /*bundle*/, std::shared_ptr<Platform::Bundle>>;

    void Start() override;
    void Update() override;

    void GetAsset(const std::string& name, const AssetCallback& callback, LoadPriority priority);
    // A request that is not wanted any more. Without it a retired receiver is enough.
    void ReleaseAssetCallback(const std::string& name, const AssetCallback& callback);
    void ReleaseAsset(const std::string& name, const Asset& asset);
    // An asset of the caller's own, for everybody who asks for it by name. What a bundle holds goes before.
    void RegisterAsset(const std::string& name, const Asset& asset);
    // Unless somebody uses it.
    void RemoveAsset(const std::string& name, bool force = false, bool removeInBundleAsset = true);
    // How dear the asset's bundle is to the cache, for as long as it stays there. Gives the asset back too.
    void SetAssetReleasePriority(const std::string& name, ReleasePriority priority, const Asset& asset);
    // Read anew each time; who asks meanwhile shares the read.
    void GetText(const std::string& name, const TextCallback& callback, bool fromStream = false);
    void GetByteFile(const std::string& name, const TextCallback& callback) { GetText(name, callback); }
    // What a text asset says; none when there is no such text.
    void GetString(const std::string& name, const TextCallback& callback);
    // By its own name, or that of an asset in it. Comes with all its assets loaded. One that can't be
    // read is not in the cache when the answer comes.
    void PreloadBundle(const std::string& name, const BundleCallback& callback, LoadPriority priority);
    void EnsureDependencies(const std::string& asset);         // loads what its bundle needs
    void SetAssetBundlePersistent(const std::string& bundle);  // never let go of
    void SetAssetPersistent(const std::string& bundle);        // nor are its assets, but its file is closed
    bool Knows(const std::string& name) const;                 // a bundle or an asset

    // Adds a scene to those that play and makes it the active one, after leaving the present one. The answer
    // comes before any of its objects has started.
    void LoadAdditiveScene(const std::string& name, const SafeAction<>& loaded);
    // A scene under way is not wanted any more. The entry scene is never left.
    void OnLeaveScene();

    KXEAssetBundleCache& Cache() { return m_cache; }
    const AssetUpdateInfo& UpdateInfo() const { return m_updater->Info(); }

private:
    struct Request {
        std::string asset;
        AssetCallback callback;
        Platform::AnyRef receiver;
        LoadPriority priority;
    };
    struct BundleRequest {
        std::string bundle;
        BundleCallback callback;
        Platform::AnyRef receiver;
    };
    struct TextRequest {
        std::string file;
        TextCallback callback;
        Platform::AnyRef receiver;
        std::shared_ptr<Platform::Transfer> transfer;
    };
    // A file that has arrived, while its assets are being decoded.
    struct Opening {
        std::string bundle;
        std::shared_ptr<Platform::Bundle> file;
        std::vector<std::pair<std::string, AssetInfo::Load>> loads;
        bool isScene = false;
    };

    void OnLoadBundleMap(const std::string& name, const std::optional<std::string>& text);
    const BundleInfo* RecordOf(const std::string& bundle) const;
    std::string BundleOf(const std::string& asset) const;  // empty for an unknown one
    AssetInfo* Cached(const std::string& asset) const;     // none when its bundle is not here

    void Load(const std::string& bundle, LoadPriority priority, bool isScene = false);
    void OnFile(const std::string& bundle, bool isScene, const std::shared_ptr<Platform::Bundle>& file);
    void FinishOpening();
    void AnswerTexts();
    void Answer();
    bool TryToAnswer(const Request& request, std::set<std::string>& copied);
    void AnswerBundles(const std::string& bundle, const std::shared_ptr<Platform::Bundle>& file);
    void Fail(const std::string& bundle);

    void ReleaseAndRemoveAsset(const std::string& name, const Asset& asset);
    void PreloadAssetInternal(const std::string& name, const SafeAction<bool>& done);

    std::vector<BundleInfo> m_records;
    std::map<std::string, std::string> m_files, m_digests;   // by bundle
    std::map<std::string, std::string> m_bundleOf;           // by asset
    std::set<std::string> m_persistent, m_assetsPersistent;  // bundles
    KXEAssetBundleCache m_cache;
    KXELoaderMgr m_loader;
    SceneBundleGroup m_scenes;
    Platform::Ref<AssetUpdater> m_updater;  // once the map is there
    std::vector<Opening> m_opening;
    std::vector<Request> m_requests;  // in the order of asking
    std::vector<BundleRequest> m_bundleRequests;
    std::vector<TextRequest> m_textRequests;
};

}  // namespace EngineCore
