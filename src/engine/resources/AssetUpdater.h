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

// The size and the progress of an update.
struct AssetUpdateInfo {
    int64_t TotalAssetSize = 0, RemainDownloadSize = 0;  // bytes
    int TotalAssetCount = 0, RemainDownloadAssetCount = 0;
    int ErrorAssetCount = 0;       // includes files that were refused because of their names
    double StartDownloadTime = 0;  // in seconds, from Clock::SinceStart()

    void AddUpdateBundleItem(const BundleMapItem& item);
    void SetAssetFinishDownload(const BundleMapItem& item);
    void AddErrorDownloadAsset(const BundleMapItem& item);
    float AveragePerFileTime() const;  // in seconds, over the finished downloads
};

// Downloads the bundles that differ on the resource server to the persistent folder, and saves a bundle map
// next to them. File names are digests, so downloads never replace a file that this run uses. The next start
// uses everything that has been downloaded by then.
class AssetUpdater final : public Platform::Object {
public:
    // The downloaded files to keep. Files for another version of the client are outdated. If a file is
    // missing, this start uses none of them, and the next update downloads only the missing ones.
    static std::set<std::string> UsableDownloads();

    explicit AssetUpdater(BundlemapParser installed);
    void Update();
    // Call it if the game can't start with the downloaded files. The next start ignores them, and their map
    // is never downloaded again. False if this start uses only the files that came with the client.
    bool RejectDownloads();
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
    bool SaveFile(const BundleMapItem& item, const std::string& bytes);
    bool Install(BundleMapItem item);
    bool InstallSavedFile(const BundleMapItem& item);
    bool ForceSaveBundlemap() const;
    void FinishUpdate();
    void CheckUpdateEnd();

    bool m_usesDownloads;                    // whether this start uses downloaded files
    BundlemapParser m_localBundlemapParser;  // includes the finished downloads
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
