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

// Updates the bundles (files with assets) from the resource server. Saves changed bundles to the persistent
// folder, and with them a bundle map: it lists the files that the client uses from its next start on. Without
// this map, the client uses the packaged files, which came with it.
class AssetUpdater final : public Platform::Object {
public:
    // Call it before the client reads its bundle map. Deletes the saved map if it is for another version of
    // the client or if one of its files is missing. The client then uses the packaged files.
    static void DeleteUnusableDownloadedMap();
    // The files in the persistent folder that the client or its next update can use. The caller can delete
    // all others. Call it after DeleteUnusableDownloadedMap().
    static std::set<std::string> FilesToKeep();

    explicit AssetUpdater(BundlemapParser currentMap);  // the map that the client has read
    void Update();                                      // call it in every frame
    // Call it if the game can't start with the downloaded files. The next start uses the packaged ones. Later
    // updates ignore the server's map that listed the downloads, unless the cause was a damaged file: they
    // download that again. Returns false if a restart can't help, since no downloads are in use.
    bool RejectDownloads();
    const AssetUpdateInfo& Info() const { return m_updateInfo; }

private:
    struct Download {
        BundleMapItem item;
        std::shared_ptr<Platform::Transfer> transfer;
    };
    void CheckUpdate();  // requests the server's map, to compare it with the local one
    void OnServerMap(const Platform::Transfer& response);
    void BeginUpdateAssets(const SafeAction<>& finish, const SafeAction<const AssetUpdateInfo&>& progress);
    void OnDownloaded(const Download& download);
    bool SaveFile(const BundleMapItem& item, const std::string& bytes);
    bool ReuseEarlierDownload(const BundleMapItem& item);  // false if there is none
    bool AddToLocalMap(BundleMapItem item);                // false if the map can't be saved
    bool ForceSaveBundlemap() const;                       // saves the local map
    void CheckUpdateEnd();                                 // ends the update, after the last download
    void AdoptServerMap();                                 // after an update: drops old bundles from the map

    bool m_usesDownloads;                    // whether the client uses downloaded files
    BundlemapParser m_localBundlemapParser;  // the map for the next start: includes finished downloads
    BundlemapParser m_serverBundlemapParser;
    std::string m_serverMapDigest;                      // to recognise a rejected map
    std::shared_ptr<Platform::Transfer> m_mapTransfer;  // null unless the server's map is being downloaded
    std::vector<BundleMapItem> m_waitingDownloads;
    std::vector<Download> m_runningDownloads;
    AssetUpdateInfo m_updateInfo;
    SafeAction<> OnUpdateFinishCallback;
    SafeAction<const AssetUpdateInfo&> UpdateProgressCallback;
    bool IsUpdating = false;  // whether files are being downloaded
};

}  // namespace EngineCore
