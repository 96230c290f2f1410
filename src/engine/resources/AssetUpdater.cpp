#include "engine/resources/AssetUpdater.h"

#include <algorithm>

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

constexpr size_t maxDownloads = 4;
constexpr size_t maxMapSize = 4 << 20;  // bytes
constexpr auto mapTimeout = std::chrono::seconds(10), fileTimeout = std::chrono::seconds(3600);

// Holds the digest of the packaged map: downloads belong to one version of the client.
constexpr const char* baseFile = "bundlemap.base.txt";
std::string PackagedMapDigest() {
    return Md5Hex(Folders::Packaged().Read(SysConf::BUNDLEMAP_FILE).value_or(""));
}

// These hold digests of server maps: of the one whose files have all been downloaded, and of the last one
// with which the game couldn't start.
constexpr const char *completeFile = "bundlemap.source.txt", *rejectedFile = "bundlemap.refused.txt";

std::string FileOf(const BundleMapItem& item) { return item.MD5 + ".bundle"; }

void Fail(const std::string& message) {
    DebugUtil::LogError("resource server: ", message);
    ResourceEvent::AssetsServerError(message);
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
    int done = std::max(TotalAssetCount - RemainDownloadAssetCount, 1);
    return static_cast<float>(Clock::SinceStart() - StartDownloadTime) / static_cast<float>(done);
}

// Whether all files of a map exist.
static bool HasAllFiles(const std::optional<std::string>& text) {
    BundlemapParser parser;
    auto& items = parser.bundlemap.Items;
    auto exists = [](const BundleMapItem& item) {
        return Folders::Persistent().Has(item.FinalName) || Folders::Packaged().Has(item.FinalName);
    };
    return text && parser.Read(*text, [](auto&) {}) && !items.empty() &&
           std::all_of(items.begin(), items.end(), exists);
}

std::set<std::string> AssetUpdater::UsableDownloads() {
    auto& downloaded = Folders::Persistent();
    if (!EngineDelegateCore::DynamicResource()) return {};
    bool isForThisVersion = downloaded.Read(baseFile) == PackagedMapDigest();
    bool isInUse = isForThisVersion && HasAllFiles(downloaded.Read(SysConf::BUNDLEMAP_FILE));
    if (!isInUse) downloaded.Delete(SysConf::BUNDLEMAP_FILE);
    if (!isForThisVersion) return {};
    std::set<std::string> usable{baseFile, completeFile, rejectedFile};
    if (isInUse) {
        BundlemapParser parser;
        parser.Read(*downloaded.Read(SysConf::BUNDLEMAP_FILE), [](auto&) {});
        usable.insert(SysConf::BUNDLEMAP_FILE);
        for (auto& item : parser.bundlemap.Items) usable.insert(item.FinalName);
    } else {
        for (auto& file : downloaded.Files())
            if (file.ends_with(".bundle")) usable.insert(file);
    }
    return usable;
}

bool AssetUpdater::RejectDownloads() {
    if (!std::exchange(m_usesDownloads, false)) return false;
    auto& downloaded = Folders::Persistent();
    // A damaged file has been deleted by now. In that case the map itself can be fine.
    auto source =
        HasAllFiles(downloaded.Read(SysConf::BUNDLEMAP_FILE)) ? downloaded.Read(completeFile) : std::nullopt;
    if (source) downloaded.Write(rejectedFile, *source);
    return downloaded.Delete(SysConf::BUNDLEMAP_FILE);
}

AssetUpdater::AssetUpdater(BundlemapParser installed)
    : m_usesDownloads(WWWUtil::IsDownloaded(SysConf::BUNDLEMAP_FILE)),
      m_localBundlemapParser(std::move(installed)) {
    ResourceEvent::CheckUpdate += Bind<&AssetUpdater::CheckUpdate>(this);
    ResourceEvent::BeginUpdateAssets += Bind<&AssetUpdater::BeginUpdateAssets>(this);
}

void AssetUpdater::CheckUpdate() {
    if (!EngineDelegateCore::DynamicResource()) return ResourceEvent::OnHaveUpdateAssets(0);
    m_map = Transfer::Web(WWWUtil::GetPathNew(SysConf::BUNDLEMAP_FILE_SERVER, true), maxMapSize, mapTimeout);
}

void AssetUpdater::OnServerMap(const Transfer& reply) {
    m_serverBundlemapParser = {};
    auto& offered = m_serverBundlemapParser.bundlemap.Items;
    auto onError = [](const std::string& what) {
        DebugUtil::LogError(SysConf::BUNDLEMAP_FILE_SERVER, ": ", what);
    };
    if (!reply.Error().empty()) return Fail(reply.Error());
    if (!m_serverBundlemapParser.Read(reply.Bytes(), onError) || offered.empty())
        return Fail("the bundle map is empty or broken");
    m_offeredDigest = Md5Hex(reply.Bytes());
    if (Folders::Persistent().Read(rejectedFile) == m_offeredDigest) {
        DebugUtil::LogError(
            "resource server: rejected the bundle map, since the game couldn't start with it");
        return ResourceEvent::OnHaveUpdateAssets(0);
    }

    m_updateInfo = {};
    m_planned.clear();
    bool hasInstalled = false;
    for (auto& item : offered) {
        auto* own = m_localBundlemapParser.GetBundleItemFromOriginalName(item.Name);
        if (own && own->MD5 == item.MD5 && own->Size == item.Size) continue;
        if (item.Size < 0 || Folders::Persistent().PathOf(item.FinalName).empty()) {
            DebugUtil::LogError("resource server: refused the file \"", item.FinalName, "\"");
            ++m_updateInfo.ErrorAssetCount;
            continue;
        }
        if (InstallSavedFile(item)) {
            hasInstalled = true;
            continue;
        }
        m_planned.push_back(item);
        m_updateInfo.AddUpdateBundleItem(item);
    }
    if (hasInstalled && m_planned.empty() && m_updateInfo.ErrorAssetCount == 0) FinishUpdate();
    ResourceEvent::OnHaveUpdateAssets(m_updateInfo.TotalAssetCount);
}

void AssetUpdater::BeginUpdateAssets(const SafeAction<>& finish,
                                     const SafeAction<const AssetUpdateInfo&>& progress) {
    if (m_planned.empty()) return finish();
    OnUpdateFinishCallback = finish;
    UpdateProgressCallback = progress;
    m_updateInfo.StartDownloadTime = Clock::SinceStart();
    IsUpdating = true;
}

void AssetUpdater::Update() {
    if (m_map && m_map->IsDone()) OnServerMap(*std::exchange(m_map, nullptr));
    if (!IsUpdating) return;
    for (size_t i = 0; i < m_downloads.size();) {
        if (!m_downloads[i].transfer->IsDone()) {
            ++i;
            continue;
        }
        auto download = std::move(m_downloads[i]);
        m_downloads.erase(m_downloads.begin() + i);
        OnDownloaded(download);
    }
    while (m_downloads.size() < maxDownloads && !m_planned.empty()) {
        auto item = std::move(m_planned.front());
        m_planned.erase(m_planned.begin());
        auto transfer = Transfer::Web(WWWUtil::GetPathNew(item.FinalName, true), item.Size, fileTimeout);
        m_downloads.push_back({std::move(item), std::move(transfer)});
    }
    if (m_downloads.empty()) CheckUpdateEnd();
}

void AssetUpdater::OnDownloaded(const Download& download) {
    auto& [item, transfer] = download;
    auto error = transfer->Error();
    bool isExpected =
        transfer->Bytes().size() == static_cast<size_t>(item.Size) && Md5Hex(transfer->Bytes()) == item.MD5;
    if (error.empty() && !isExpected) error = "it doesn't match the bundle map";
    if (!error.empty()) DebugUtil::LogErrorFormat("download asset {0}: {1}", {item.FinalName, error});
    if (error.empty() && SaveFile(item, transfer->Bytes()))
        m_updateInfo.SetAssetFinishDownload(item);
    else
        m_updateInfo.AddErrorDownloadAsset(item);
    UpdateProgressCallback(m_updateInfo);
}

// Saves the map after each file, so that an interrupted update can continue.
bool AssetUpdater::SaveFile(const BundleMapItem& item, const std::string& bytes) {
    return Folders::Persistent().Write(FileOf(item), bytes) && Install(item);
}
// Uses a file that was downloaded for an earlier map.
bool AssetUpdater::InstallSavedFile(const BundleMapItem& item) {
    auto kept = Folders::Persistent().Read(FileOf(item));
    return kept && Md5Hex(*kept) == item.MD5 && Install(item);
}
bool AssetUpdater::Install(BundleMapItem item) {
    Folders::Persistent().Delete(completeFile);  // the files no longer belong to a single server map
    item.FinalName = FileOf(item);
    m_localBundlemapParser.bundlemap.ReplaceBundleInfoMapItem(item, m_serverBundlemapParser.bundlemap);
    return ForceSaveBundlemap();
}

bool AssetUpdater::ForceSaveBundlemap() const {
    auto& folder = Folders::Persistent();
    return (folder.Read(baseFile) == PackagedMapDigest() || folder.Write(baseFile, PackagedMapDigest())) &&
           folder.Write(SysConf::BUNDLEMAP_FILE, m_localBundlemapParser.bundlemap.ToString());
}

void AssetUpdater::CheckUpdateEnd() {
    IsUpdating = false;
    auto finish = std::exchange(OnUpdateFinishCallback, {});
    UpdateProgressCallback = {};
    if (m_updateInfo.ErrorAssetCount > 0)
        return Fail(
            Join("network error while updating assets, error file count ", m_updateInfo.ErrorAssetCount));
    FinishUpdate();
    finish();
}

// Removes bundles that the server no longer has, and takes over its assignment of assets to bundles.
void AssetUpdater::FinishUpdate() {
    auto& own = m_localBundlemapParser.bundlemap;
    std::erase_if(own.Items, [this](auto& item) {
        return !m_serverBundlemapParser.GetBundleItemFromOriginalName(item.Name);
    });
    own.Bundles = m_serverBundlemapParser.bundlemap.Bundles;
    Folders::Persistent().Write(completeFile, m_offeredDigest);
    ForceSaveBundlemap();
}

}  // namespace EngineCore
