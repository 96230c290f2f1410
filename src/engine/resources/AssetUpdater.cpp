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

constexpr size_t mostAtOnce = 4;
constexpr size_t largestMap = 4 << 20;  // bytes
constexpr auto mapPatience = std::chrono::seconds(10), filePatience = std::chrono::seconds(3600);

// Holds the digest of the packaged map: downloads belong to one version of the client.
constexpr const char* baseFile = "bundlemap.base.txt";
std::string Base() { return Md5Hex(Folders::Packaged().Read(SysConf::BUNDLEMAP_FILE).value_or("")); }

// These hold digests of server maps: of the one whose files have all been downloaded, and of the last one
// with which the game couldn't start.
constexpr const char *sourceFile = "bundlemap.source.txt", *refusedFile = "bundlemap.refused.txt";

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
static bool IsWhole(const std::optional<std::string>& text) {
    BundlemapParser parser;
    auto& items = parser.bundlemap.Items;
    auto isThere = [](const BundleMapItem& item) {
        return Folders::Persistent().Has(item.FinalName) || Folders::Packaged().Has(item.FinalName);
    };
    return text && parser.Read(*text, [](auto&) {}) && !items.empty() &&
           std::all_of(items.begin(), items.end(), isThere);
}

std::set<std::string> AssetUpdater::UsableFiles() {
    auto& fetched = Folders::Persistent();
    if (!EngineDelegateCore::DynamicResource()) return {};
    bool isOurs = fetched.Read(baseFile) == Base();
    bool isInUse = isOurs && IsWhole(fetched.Read(SysConf::BUNDLEMAP_FILE));
    if (!isInUse) fetched.Delete(SysConf::BUNDLEMAP_FILE);
    if (!isOurs) return {};
    std::set<std::string> usable{baseFile, sourceFile, refusedFile};
    if (isInUse) {
        BundlemapParser parser;
        parser.Read(*fetched.Read(SysConf::BUNDLEMAP_FILE), [](auto&) {});
        usable.insert(SysConf::BUNDLEMAP_FILE);
        for (auto& item : parser.bundlemap.Items) usable.insert(item.FinalName);
    } else {
        for (auto& file : fetched.Files())
            if (file.ends_with(".bundle")) usable.insert(file);
    }
    return usable;
}

bool AssetUpdater::GiveUpWhatIsInUse() {
    if (!std::exchange(m_isInUse, false)) return false;
    auto& fetched = Folders::Persistent();
    // A damaged file has been deleted by now. In that case the map itself can be fine.
    auto source = IsWhole(fetched.Read(SysConf::BUNDLEMAP_FILE)) ? fetched.Read(sourceFile) : std::nullopt;
    if (source) fetched.Write(refusedFile, *source);
    return fetched.Delete(SysConf::BUNDLEMAP_FILE);
}

AssetUpdater::AssetUpdater(BundlemapParser installed)
    : m_isInUse(WWWUtil::IsFetched(SysConf::BUNDLEMAP_FILE)), m_localBundlemapParser(std::move(installed)) {
    ResourceEvent::CheckUpdate += Bind<&AssetUpdater::CheckUpdate>(this);
    ResourceEvent::BeginUpdateAssets += Bind<&AssetUpdater::BeginUpdateAssets>(this);
}

void AssetUpdater::CheckUpdate() {
    if (!EngineDelegateCore::DynamicResource()) return ResourceEvent::OnHaveUpdateAssets(0);
    m_map = Transfer::Web(WWWUtil::GetPathNew(SysConf::BUNDLEMAP_FILE_SERVER, true), largestMap, mapPatience);
}

void AssetUpdater::OnServerMap(const Transfer& reply) {
    m_serverBundlemapParser = {};
    auto& offered = m_serverBundlemapParser.bundlemap.Items;
    auto complain = [](const std::string& what) {
        DebugUtil::LogError(SysConf::BUNDLEMAP_FILE_SERVER, ": ", what);
    };
    if (!reply.Error().empty()) return Fail(reply.Error());
    if (!m_serverBundlemapParser.Read(reply.Bytes(), complain) || offered.empty())
        return Fail("its map is empty or broken");
    m_offeredDigest = Md5Hex(reply.Bytes());
    if (Folders::Persistent().Read(refusedFile) == m_offeredDigest) {
        DebugUtil::LogError("resource server: refused its map, with which no game began");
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
        if (InstallKept(item)) {
            hasInstalled = true;
            continue;
        }
        m_planned.push_back(item);
        m_updateInfo.AddUpdateBundleItem(item);
    }
    if (hasInstalled && m_planned.empty() && m_updateInfo.ErrorAssetCount == 0) Settle();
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
    while (m_downloads.size() < mostAtOnce && !m_planned.empty()) {
        auto item = std::move(m_planned.front());
        m_planned.erase(m_planned.begin());
        auto transfer = Transfer::Web(WWWUtil::GetPathNew(item.FinalName, true), item.Size, filePatience);
        m_downloads.push_back({std::move(item), std::move(transfer)});
    }
    if (m_downloads.empty()) CheckUpdateEnd();
}

void AssetUpdater::OnDownloaded(const Download& download) {
    auto& [item, transfer] = download;
    auto error = transfer->Error();
    bool isTheOne =
        transfer->Bytes().size() == static_cast<size_t>(item.Size) && Md5Hex(transfer->Bytes()) == item.MD5;
    if (error.empty() && !isTheOne) error = "it is not the one that the map names";
    if (!error.empty()) DebugUtil::LogErrorFormat("download asset {0}: {1}", {item.FinalName, error});
    if (error.empty() && Keep(item, transfer->Bytes()))
        m_updateInfo.SetAssetFinishDownload(item);
    else
        m_updateInfo.AddErrorDownloadAsset(item);
    UpdateProgressCallback(m_updateInfo);
}

// Saves the map after each file, so that an interrupted update can continue.
bool AssetUpdater::Keep(const BundleMapItem& item, const std::string& bytes) {
    return Folders::Persistent().Write(FileOf(item), bytes) && Install(item);
}
// Uses a file that was downloaded for an earlier map.
bool AssetUpdater::InstallKept(const BundleMapItem& item) {
    auto kept = Folders::Persistent().Read(FileOf(item));
    return kept && Md5Hex(*kept) == item.MD5 && Install(item);
}
bool AssetUpdater::Install(BundleMapItem item) {
    Folders::Persistent().Delete(sourceFile);  // the files no longer belong to a single server map
    item.FinalName = FileOf(item);
    m_localBundlemapParser.bundlemap.ReplaceBundleInfoMapItem(item, m_serverBundlemapParser.bundlemap);
    return ForceSaveBundlemap();
}

bool AssetUpdater::ForceSaveBundlemap() const {
    auto& folder = Folders::Persistent();
    return (folder.Read(baseFile) == Base() || folder.Write(baseFile, Base())) &&
           folder.Write(SysConf::BUNDLEMAP_FILE, m_localBundlemapParser.bundlemap.ToString());
}

void AssetUpdater::CheckUpdateEnd() {
    IsUpdating = false;
    auto finish = std::exchange(OnUpdateFinishCallback, {});
    UpdateProgressCallback = {};
    if (m_updateInfo.ErrorAssetCount > 0)
        return Fail(
            Join("network error while updating assets, error file count ", m_updateInfo.ErrorAssetCount));
    Settle();
    finish();
}

// Removes bundles that the server no longer has, and takes over its assignment of assets to bundles.
void AssetUpdater::Settle() {
    auto& own = m_localBundlemapParser.bundlemap;
    std::erase_if(own.Items, [this](auto& item) {
        return !m_serverBundlemapParser.GetBundleItemFromOriginalName(item.Name);
    });
    own.Bundles = m_serverBundlemapParser.bundlemap.Bundles;
    Folders::Persistent().Write(sourceFile, m_offeredDigest);
    ForceSaveBundlemap();
}

}  // namespace EngineCore
