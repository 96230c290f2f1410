#include "engine/resources/AssetUpdater.h"

#include <algorithm>
#include <filesystem>

#include "engine/kernel/EngineDelegateCore.h"
#include "engine/resources/WWWUtil.h"
#include "events/ResourceEvent.h"
#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/system/Digest.h"
#include "platform/system/Files.h"

namespace EngineCore {

using namespace Platform;
using namespace EngineCoreEvents;

namespace {

// A bundle is a file with assets. The bundle map is a text file that lists all bundles: `Files` has the name
// of each bundle (Name) and the name (FinalName), size and digest (MD5) of its file, `Bundles` its assets and
// dependencies. The packaged map and files came with the client; downloads are in the persistent folder.
constexpr size_t maxBundleMapBytes = 4 << 20;
constexpr size_t maxParallelDownloads = 4;
constexpr auto bundleMapTimeout = std::chrono::seconds(10), bundleTimeout = std::chrono::seconds(3600);

// Updates leave this space on the disk, in bytes. Without it, the game server couldn't save any progress.
constexpr int64_t spaceForProgress = 50'000'000;

// Each of the next three files contains the digest of a bundle map. Don't rename them: clients that are
// already installed have these files.

// The packaged map of the client version that made the downloads. Other versions don't use them.
constexpr const char* packagedMapDigestFile = "bundlemap.base.txt";
// The server's map of the last update. The file doesn't exist while an update is incomplete. Its downloads
// are then not in the local map yet, but FilesToKeep() keeps them.
constexpr const char* installedServerMapDigestFile = "bundlemap.source.txt";
// The last server map with which the game couldn't start. It isn't installed again.
constexpr const char* rejectedMapDigestFile = "bundlemap.refused.txt";

std::string PackagedMapDigest() {
    return Md5Hex(Folders::Packaged().Read(SysConf::BUNDLEMAP_FILE).value_or(""));
}

// Downloads are named after their content, so that a new version of a bundle never replaces a file in use.
std::string DownloadedFileName(const BundleMapItem& item) { return item.MD5 + ".bundle"; }

constexpr auto ignoreErrors = [](const std::string&) {};

void ReportError(const std::string& message) {
    DebugUtil::LogError("resource server: ", message);
    ResourceEvent::AssetsServerError(message);
}

bool HasSpaceFor(int64_t bytes) {
    std::error_code error;
    auto space = std::filesystem::space(Folders::Cache().Path(), error);
    return error || space.available >= static_cast<uintmax_t>(bytes + spaceForProgress);
}

bool IsSameFile(const BundleMapItem& a, const BundleMapItem& b) { return a.MD5 == b.MD5 && a.Size == b.Size; }

// Whether the map can be read and all its files exist, as downloads or packaged.
bool HasAllFiles(const std::optional<std::string>& bundleMap) {
    BundlemapParser parser;
    auto& files = parser.bundlemap.Files;
    auto exists = [](const BundleMapItem& item) {
        return Folders::Cache().Has(item.FinalName) || Folders::Packaged().Has(item.FinalName);
    };
    return bundleMap && parser.Read(*bundleMap, ignoreErrors) && !files.empty() &&
           std::all_of(files.begin(), files.end(), exists);
}

}  // namespace

void AssetUpdateInfo::AddUpdateBundleItem(const BundleMapItem& item) {
    ++TotalAssetCount;
    ++RemainDownloadAssetCount;
    TotalAssetSize += item.Size;
    RemainDownloadSize += item.Size;
}
void AssetUpdateInfo::SetAssetFinishDownload(const BundleMapItem& item) {
    --RemainDownloadAssetCount;
    RemainDownloadSize -= item.Size;
}
void AssetUpdateInfo::AddErrorDownloadAsset(const BundleMapItem& item) {
    SetAssetFinishDownload(item);
    ++ErrorAssetCount;
}
float AssetUpdateInfo::AveragePerFileTime() const {
    int finished = std::max(TotalAssetCount - RemainDownloadAssetCount, 1);
    return static_cast<float>(Clock::SinceStart() - StartDownloadTime) / static_cast<float>(finished);
}

void AssetUpdater::DeleteUnusableDownloadedMap() {
    auto& folder = Folders::Cache();
    if (!EngineDelegateCore::DynamicResource()) return;  // Without a server, the client ignores downloads.
    bool isForThisVersion = folder.Read(packagedMapDigestFile) == PackagedMapDigest();
    if (!isForThisVersion || !HasAllFiles(folder.Read(SysConf::BUNDLEMAP_FILE)))
        folder.Delete(SysConf::BUNDLEMAP_FILE);
}

// At each start, ResourceModule keeps only these downloads: none if there is no resource server, or if
// another version of the client made them.
std::set<std::string> AssetUpdater::FilesToKeep() {
    auto& folder = Folders::Cache();
    if (!EngineDelegateCore::DynamicResource()) return {};
    if (folder.Read(packagedMapDigestFile) != PackagedMapDigest()) return {};
    std::set<std::string> kept{packagedMapDigestFile, installedServerMapDigestFile, rejectedMapDigestFile};
    if (auto bundleMap = folder.Read(SysConf::BUNDLEMAP_FILE)) {
        BundlemapParser parser;
        parser.Read(*bundleMap, ignoreErrors);
        kept.insert(SysConf::BUNDLEMAP_FILE);
        for (auto& item : parser.bundlemap.Files) kept.insert(item.FinalName);
    }
    // The next update can use the downloads of an interrupted or rejected one.
    if (!kept.contains(SysConf::BUNDLEMAP_FILE) || !folder.Has(installedServerMapDigestFile))
        for (auto& file : folder.Files())
            if (file.ends_with(".bundle")) kept.insert(file);
    return kept;
}

// Called if the game can't start. After a restart, it uses only packaged files. False if it does so already.
bool AssetUpdater::RejectDownloads() {
    if (!std::exchange(m_usesDownloads, false)) return false;
    auto& folder = Folders::Cache();
    // ResourceLoader deletes damaged files. So if a file is missing, the next update can repair that. If all
    // files are there, the map itself must be the problem, and is rejected.
    bool hasAllFiles = HasAllFiles(folder.Read(SysConf::BUNDLEMAP_FILE));
    auto serverMapDigest = folder.Read(installedServerMapDigestFile);
    if (hasAllFiles && serverMapDigest) folder.Write(rejectedMapDigestFile, *serverMapDigest);
    return folder.Delete(SysConf::BUNDLEMAP_FILE);
}

// If an earlier update has saved a map, the client uses downloads. IsDownloaded() is then true for the map.
AssetUpdater::AssetUpdater(BundlemapParser currentMap)
    : m_usesDownloads(WWWUtil::IsDownloaded(SysConf::BUNDLEMAP_FILE)),
      m_localBundlemapParser(std::move(currentMap)) {
    ResourceEvent::CheckUpdate += Bind<&AssetUpdater::CheckUpdate>(this);
    ResourceEvent::BeginUpdateAssets += Bind<&AssetUpdater::BeginUpdateAssets>(this);
}

void AssetUpdater::CheckUpdate() {
    // Without a resource server, there are 0 files to download.
    if (!EngineDelegateCore::DynamicResource()) return ResourceEvent::OnHaveUpdateAssets(0);
    auto address = WWWUtil::GetPathNew(SysConf::BUNDLEMAP_FILE_SERVER, /*fromWeb=*/true);
    m_mapTransfer = Transfer::Web(address, maxBundleMapBytes, bundleMapTimeout);
}

void AssetUpdater::OnServerMap(const Transfer& response) {
    m_serverBundlemapParser = {};
    auto& serverFiles = m_serverBundlemapParser.bundlemap.Files;
    auto onError = [](const std::string& error) {
        DebugUtil::LogError(SysConf::BUNDLEMAP_FILE_SERVER, ": ", error);
    };
    if (!response.Error().empty()) return ReportError(response.Error());
    if (!m_serverBundlemapParser.Read(response.Bytes(), onError) || serverFiles.empty())
        return ReportError("the bundle map is empty or broken");
    m_serverMapDigest = Md5Hex(response.Bytes());
    if (Folders::Cache().Read(rejectedMapDigestFile) == m_serverMapDigest) {
        DebugUtil::LogError("no update: the game couldn't start with the server's bundle map");
        return ResourceEvent::OnHaveUpdateAssets(0);
    }

    for (auto& local : m_localBundlemapParser.bundlemap.Files)
        if (!m_serverBundlemapParser.GetBundleItemFromOriginalName(local.Name))
            DebugUtil::LogWarning(" local file ", local.Name, " ,no bundleinfo at remote server");
    m_updateInfo = {};
    m_waitingDownloads.clear();
    bool hasChanges = false;
    for (auto& item : serverFiles) {
        auto* local = m_localBundlemapParser.GetBundleItemFromOriginalName(item.Name);
        if (local && IsSameFile(*local, item)) continue;
        hasChanges = true;
        if (item.Size < 0 || Folders::Cache().PathOf(item.FinalName).empty()) {
            DebugUtil::LogError("the server's bundle map has an invalid file name or size: \"",
                                item.FinalName, "\", ", item.Size, " bytes");
            ++m_updateInfo.ErrorAssetCount;
        } else if (!HasEarlierDownload(item)) {
            m_waitingDownloads.push_back(item);
            m_updateInfo.AddUpdateBundleItem(item);
        }
    }
    if (!m_waitingDownloads.empty() && !HasSpaceFor(m_updateInfo.TotalAssetSize))
        return ReportError("the disk is too full for the update");
    // If earlier downloads complete the update, finish it here: CheckUpdateEnd() only runs after new
    // downloads. Also finish an interrupted update if the server has returned to the files in use. Otherwise,
    // the local map stays as it is if no file has changed.
    bool isInterrupted = m_usesDownloads && !Folders::Cache().Has(installedServerMapDigestFile);
    if ((hasChanges || isInterrupted) && m_waitingDownloads.empty() && m_updateInfo.ErrorAssetCount == 0) {
        if (!AdoptServerMap()) return;
        m_updateInfo.IsInstalled = hasChanges;
    }
    ResourceEvent::OnHaveUpdateAssets(m_updateInfo.TotalAssetCount);
}

void AssetUpdater::BeginUpdateAssets(const SafeAction<>& finish,
                                     const SafeAction<const AssetUpdateInfo&>& progress) {
    if (m_waitingDownloads.empty()) return finish();
    OnUpdateFinishCallback = finish;
    UpdateProgressCallback = progress;
    m_updateInfo.StartDownloadTime = Clock::SinceStart();
    IsUpdating = true;
}

void AssetUpdater::Update() {
    if (m_mapTransfer && m_mapTransfer->IsDone()) OnServerMap(*std::exchange(m_mapTransfer, nullptr));
    if (!IsUpdating) return;
    for (size_t i = 0; i < m_runningDownloads.size();) {
        if (!m_runningDownloads[i].transfer->IsDone()) {
            ++i;
            continue;
        }
        auto download = std::move(m_runningDownloads[i]);
        m_runningDownloads.erase(m_runningDownloads.begin() + i);
        OnDownloaded(download);
    }
    while (m_runningDownloads.size() < maxParallelDownloads && !m_waitingDownloads.empty()) {
        auto item = std::move(m_waitingDownloads.front());
        m_waitingDownloads.erase(m_waitingDownloads.begin());
        auto address = WWWUtil::GetPathNew(item.FinalName, /*fromWeb=*/true);
        auto transfer = Transfer::Web(address, item.Size, bundleTimeout);
        m_runningDownloads.push_back({std::move(item), std::move(transfer)});
    }
    if (m_runningDownloads.empty()) CheckUpdateEnd();
}

void AssetUpdater::OnDownloaded(const Download& download) {
    auto& [item, transfer] = download;
    auto error = transfer->Error();
    bool matchesMap =
        transfer->Bytes().size() == static_cast<size_t>(item.Size) && Md5Hex(transfer->Bytes()) == item.MD5;
    if (error.empty() && !matchesMap) error = "it doesn't match the bundle map";
    if (!error.empty()) DebugUtil::LogErrorFormat("can't download {0}: {1}", {item.FinalName, error});
    if (error.empty() && SaveFile(item, transfer->Bytes()))
        m_updateInfo.SetAssetFinishDownload(item);
    else
        m_updateInfo.AddErrorDownloadAsset(item);
    UpdateProgressCallback(m_updateInfo);
}

// The local map stays as it is until the update is complete. A mixture of old and new bundles could lack
// texts or scenes that some of them need.
bool AssetUpdater::SaveFile(const BundleMapItem& item, const std::string& bytes) {
    auto& folder = Folders::Cache();
    folder.Delete(installedServerMapDigestFile);
    return SaveClientVersion() && folder.Write(DownloadedFileName(item), bytes);
}
bool AssetUpdater::HasEarlierDownload(const BundleMapItem& item) {
    auto bytes = Folders::Cache().Read(DownloadedFileName(item));
    return bytes && Md5Hex(*bytes) == item.MD5;
}
// Records the version of the client to which the downloads belong.
bool AssetUpdater::SaveClientVersion() {
    auto& folder = Folders::Cache();
    auto versionDigest = PackagedMapDigest();
    return folder.Read(packagedMapDigestFile) == versionDigest ||
           folder.Write(packagedMapDigestFile, versionDigest);
}

void AssetUpdater::CheckUpdateEnd() {
    IsUpdating = false;
    auto finish = std::exchange(OnUpdateFinishCallback, {});
    UpdateProgressCallback = {};
    // The message says "network error" for damaged files, too. The log has the reason for each file.
    if (m_updateInfo.ErrorAssetCount > 0)
        return ReportError(
            Join("network error while updating assets, error file count ", m_updateInfo.ErrorAssetCount));
    if (AdoptServerMap()) finish();
}

// Call it when all files of the server's map exist. The next start then uses them.
bool AssetUpdater::AdoptServerMap() {
    auto& serverMap = m_serverBundlemapParser.bundlemap;
    BundleInfoMap newMap;
    for (auto item : serverMap.Files) {
        auto* local = m_localBundlemapParser.GetBundleItemFromOriginalName(item.Name);
        // Replaces the name that the file has on the server.
        item.FinalName = local && IsSameFile(*local, item) ? local->FinalName : DownloadedFileName(item);
        newMap.ReplaceBundleInfoMapItem(item, serverMap);
    }
    auto& folder = Folders::Cache();
    folder.Delete(installedServerMapDigestFile);
    if (!ForceSaveBundlemap(newMap)) {
        ReportError("the bundle map can't be saved");
        return false;
    }
    folder.Write(installedServerMapDigestFile, m_serverMapDigest);
    m_localBundlemapParser.bundlemap = std::move(newMap);
    return true;
}
bool AssetUpdater::ForceSaveBundlemap(const BundleInfoMap& map) {
    return SaveClientVersion() && Folders::Cache().Write(SysConf::BUNDLEMAP_FILE, map.ToString());
}

}  // namespace EngineCore
