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
    int64_t TotalAssetSize = 0, RemainDownloadSize = 0;     // bytes
    int TotalAssetCount = 0, RemainDownloadAssetCount = 0;  // files to download
    int ErrorAssetCount = 0;       // failed downloads, and files with an invalid name or size
    double StartDownloadTime = 0;  // in seconds, from Clock::SinceStart()

    void AddUpdateBundleItem(const BundleMapItem& item);
    void SetAssetFinishDownload(const BundleMapItem& item);
    void AddErrorDownloadAsset(const BundleMapItem& item);
    float AveragePerFileTime() const;  // in seconds, of the finished downloads
};

// Updates the bundles (files with assets) from the resource server. Downloads those that differ from the
// installed ones to the persistent folder, and saves a bundle map there, which lists the files to use. The
// new files are used from the next start on.
class AssetUpdater final : public Platform::Object {
public:
    // Call it before the bundle map is read. Deletes the downloaded map if it is for another version of the
    // client or if one of its files is missing. This start then uses the files that came with the client.
    static void DeleteUnusableMap();
    // The files in the persistent folder that this start or the next update can use. Call it after
    // DeleteUnusableMap().
    static std::set<std::string> FilesToKeep();

    explicit AssetUpdater(BundlemapParser installedMap);
    void Update();
    // Call it if the game can't start with the downloaded files. The next start doesn't use them, and their
    // map is never installed again. Returns whether a restart can help: false if this start uses only files
    // that came with the client.
    bool RejectDownloads();
    const AssetUpdateInfo& Info() const { return m_updateInfo; }

private:
    struct Download {
        BundleMapItem item;
        std::shared_ptr<Platform::Transfer> transfer;
    };
    void CheckUpdate();  // requests the server's map
    void OnServerMap(const Platform::Transfer& response);
    void BeginUpdateAssets(const SafeAction<>& finish, const SafeAction<const AssetUpdateInfo&>& progress);
    void OnDownloaded(const Download& download);
    bool SaveFile(const BundleMapItem& item, const std::string& bytes);
    bool InstallExistingFile(const BundleMapItem& item);
    bool AddToLocalMap(BundleMapItem item);
    bool ForceSaveBundlemap() const;  // saves the local map
    void CheckUpdateEnd();
    void CompleteLocalMap();

    bool m_usesDownloads;                    // whether this start uses downloaded files
    BundlemapParser m_localBundlemapParser;  // the installed bundles, including finished downloads
    BundlemapParser m_serverBundlemapParser;
    std::string m_serverMapDigest;
    std::shared_ptr<Platform::Transfer> m_mapTransfer;  // null unless the server's map is being read
    std::vector<BundleMapItem> m_waitingDownloads;
    std::vector<Download> m_runningDownloads;
    AssetUpdateInfo m_updateInfo;
    SafeAction<> OnUpdateFinishCallback;
    SafeAction<const AssetUpdateInfo&> UpdateProgressCallback;
    bool IsUpdating = false;  // whether files are being downloaded
};

}  // namespace EngineCore
