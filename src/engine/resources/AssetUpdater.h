#pragma once
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "engine/resources/BundlemapParser.h"
#include "events/SafeAction.h"
#include "platform/Object.h"
#include "platform/system/Transfer.h"

namespace EngineCore {

// What is to be fetched, and how far it is.
struct AssetUpdateInfo {
    int64_t TotalAssetSize = 0, RemainDownloadSize = 0;  // bytes
    int TotalAssetCount = 0, RemainDownloadAssetCount = 0;
    int ErrorAssetCount = 0;       // also those whose names were refused before
    double StartDownloadTime = 0;  // real seconds since the start

    void AddUpdateBundleItem(const BundleMapItem& item);
    void SetAssetFinishDownload(const BundleMapItem& item);
    void AddErrorDownloadAsset(const BundleMapItem& item);
    float AveragePerFileTime() const;  // seconds, of those that are done
};

// Brings the bundles that differ on the resource server into the persistent folder, with our own map of all
// bundles beside them. A file is kept under its digest: so this run goes on with what it has, and the next
// start uses whatever has arrived.
class AssetUpdater final : public Platform::Object {
public:
    // The files of the persistent folder that are worth keeping: none that were fetched for another version
    // of the client. This start uses them if none is missing; else the next update fetches only what is.
    static std::set<std::string> UsableFiles();

    explicit AssetUpdater(BundlemapParser installed);
    void Update();
    // With what was fetched no game begins: the next start does without it, and its map is never taken again.
    // False when this start has used nothing but what came with the client.
    bool GiveUpWhatIsInUse();
    const AssetUpdateInfo& Info() const { return m_updateInfo; }

private:
    struct Download {
        BundleMapItem item;
        std::shared_ptr<Platform::Transfer> transfer;
    };
    void CheckUpdate();
    void OnServerMap(const Platform::Transfer& reply);
    void BeginUpdateAssets(const SafeAction<>& finish, const SafeAction<const AssetUpdateInfo&>& progress);
    void OnDownloaded(const Download& download);
    bool Keep(const BundleMapItem& item, const std::string& bytes);
    bool Install(BundleMapItem item);
    bool InstallKept(const BundleMapItem& item);
    bool ForceSaveBundlemap() const;
    void Settle();
    void CheckUpdateEnd();

    bool m_isInUse;                          // what was fetched before, by this start
    BundlemapParser m_localBundlemapParser;  // with what has arrived
    BundlemapParser m_serverBundlemapParser;
    std::string m_offeredDigest;
    std::shared_ptr<Platform::Transfer> m_map;
    std::vector<BundleMapItem> m_planned;
    std::vector<Download> m_downloads;
    AssetUpdateInfo m_updateInfo;
    SafeAction<> OnUpdateFinishCallback;
    SafeAction<const AssetUpdateInfo&> UpdateProgressCallback;
    bool IsUpdating = false;
};

}  // namespace EngineCore
