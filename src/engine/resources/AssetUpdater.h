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
    bool IsInstalled = false;      // nothing to download: a restart is enough to use the new files
    double StartDownloadTime = 0;  // in seconds, from Clock::SinceStart()

    void AddUpdateBundleItem(const BundleMapItem& item);
    void SetAssetFinishDownload(const BundleMapItem& item);
    void AddErrorDownloadAsset(const BundleMapItem& item);
    float AveragePerFileTime() const;  // in seconds, of the finished downloads
};

// Updates the bundles (files with assets) from the resource server. A bundle map lists all bundles.
//   1. CheckUpdate() gets the server's map, and OnServerMap() compares it with the local one.
//   2. BeginUpdateAssets() downloads changed files to the persistent folder.
//   3. When all have arrived, AdoptServerMap() replaces the local map.
// The next start uses the local map. If there is none, it uses the packaged map, which came with the client.
class AssetUpdater final : public Platform::Object {
public:
    // Call it before the client reads its bundle map. Deletes the local map if another version of the client
    // has made it, or if one of its files is missing.
    static void DeleteUnusableDownloadedMap();
    // The files in the persistent folder that the client or its next update can use. The caller can delete
    // all others. Call it after DeleteUnusableDownloadedMap().
    static std::set<std::string> FilesToKeep();

    explicit AssetUpdater(BundlemapParser currentMap);  // the map that the client has read
    void Update();                                      // call it in every frame
    // Call it if the game can't start with the downloads. The next start then uses the packaged files. If a
    // download was damaged, the next update gets it again. If not, updates reject the server's map until it
    // changes. Returns false if no downloads are in use, so that a restart can't help.
    bool RejectDownloads();
    const AssetUpdateInfo& Info() const { return m_updateInfo; }

private:
    struct Download {
        BundleMapItem item;
        std::shared_ptr<Platform::Transfer> transfer;
    };
    void CheckUpdate();
    void OnServerMap(const Platform::Transfer& response);
    void BeginUpdateAssets(const SafeAction<>& finish, const SafeAction<const AssetUpdateInfo&>& progress);
    void OnDownloaded(const Download& download);
    static bool SaveFile(const BundleMapItem& item, const std::string& bytes);
    static bool HasEarlierDownload(const BundleMapItem& item);
    static bool SaveClientVersion();
    void CheckUpdateEnd();  // called when all downloads have ended
    bool AdoptServerMap();  // false, after reporting it, if the map can't be saved
    static bool ForceSaveBundlemap(const BundleInfoMap& map);  // for the next start

    bool m_usesDownloads;                    // whether the client uses downloaded files
    BundlemapParser m_localBundlemapParser;  // the local map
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
