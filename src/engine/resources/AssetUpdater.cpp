#include "engine/resources/AssetUpdater.h"

#include <algorithm>

#include "engine/kernel/EngineDelegateCore.h"
#include "engine/resources/WWWUtil.h"
#include "events/ResourceEvent.h"
#include "platform/Clock.h"
#include "platform/FrameLoop.h"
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

// The digest of the packaged map for which all the others were fetched.
constexpr const char* baseFile = "bundlemap.base.txt";
std::string Base() { return Md5Hex(Folders::Packaged().Read(SysConf::BUNDLEMAP_FILE).value_or("")); }

// The digests of the server's map that was fetched in full, and of the last one with which no game began.
constexpr const char *sourceFile = "bundlemap.source.txt", *refusedFile = "bundlemap.refused.txt";

std::string FileOf(const BundleMapItem& item) { return item.MD5 + ".bundle"; }

bool isInUse = false;  // what was fetched, by this start

void Fail(const std::string& message) {
    Log::Error("resource server: ", message);
    ResourceEvent::AssetsServerError(message);
}

}  // namespace

float AssetUpdateInfo::AveragePerFileTime() const {
    int done = std::max(TotalAssetCount - RemainDownloadAssetCount, 1);
    return static_cast<float>(Clock::SinceStart() - StartDownloadTime) / static_cast<float>(done);
}

// Whether all files of a map are there.
static bool IsWhole(const std::optional<std::string>& text) {
    BundleInfoMap map;
    auto isThere = [](const BundleMapItem& item) {
        return Folders::Persistent().Has(item.FinalName) || Folders::Packaged().Has(item.FinalName);
    };
    return text && map.Read(*text, [](auto&) {}) && !map.Items.empty() &&
           std::all_of(map.Items.begin(), map.Items.end(), isThere);
}

std::set<std::string> AssetUpdater::UsableFiles() {
    auto& fetched = Folders::Persistent();
    isInUse = false;
    if (!EngineDelegateCore::DynamicResource()) return {};
    bool isOurs = fetched.Read(baseFile) == Base();
    isInUse = isOurs && IsWhole(fetched.Read(SysConf::BUNDLEMAP_FILE));
    if (!isInUse) fetched.Delete(SysConf::BUNDLEMAP_FILE);
    if (!isOurs) return {};
    std::set<std::string> usable{baseFile, sourceFile, refusedFile};
    BundleInfoMap map;
    if (isInUse) {
        map.Read(*fetched.Read(SysConf::BUNDLEMAP_FILE), [](auto&) {});
        usable.insert(SysConf::BUNDLEMAP_FILE);
        for (auto& item : map.Items) usable.insert(item.FinalName);
    } else {
        for (auto& file : fetched.Files())
            if (file.ends_with(".bundle")) usable.insert(file);
    }
    return usable;
}

void AssetUpdater::EndWithout(const std::string& line) {
    Log::Fatal(line);
    if (startsAnew) return;
    if (!std::exchange(isInUse, false)) return FrameLoop::Fail();
    auto& fetched = Folders::Persistent();
    // A file that was damaged is gone by now, and no fault of the map.
    auto source = IsWhole(fetched.Read(SysConf::BUNDLEMAP_FILE)) ? fetched.Read(sourceFile) : std::nullopt;
    if (source) fetched.Write(refusedFile, *source);
    startsAnew = fetched.Delete(SysConf::BUNDLEMAP_FILE);
    if (!startsAnew) return FrameLoop::Fail();
    FrameLoop::quitRequested = true;
}

AssetUpdater::AssetUpdater(BundleInfoMap installed) : m_installed(std::move(installed)) {
    ResourceEvent::CheckUpdate += Bind<&AssetUpdater::CheckUpdate>(this);
    ResourceEvent::BeginUpdateAssets += Bind<&AssetUpdater::BeginUpdateAssets>(this);
}

void AssetUpdater::CheckUpdate() {
    if (!EngineDelegateCore::DynamicResource()) return ResourceEvent::OnHaveUpdateAssets(0);
    m_map = Transfer::Web(WWWUtil::GetPathNew(SysConf::BUNDLEMAP_FILE_SERVER, true), largestMap, mapPatience);
}

void AssetUpdater::OnServerMap(const Transfer& reply) {
    m_offered = {};
    auto complain = [](const std::string& what) { Log::Error(SysConf::BUNDLEMAP_FILE_SERVER, ": ", what); };
    if (!reply.Error().empty()) return Fail(reply.Error());
    if (!m_offered.Read(reply.Bytes(), complain) || m_offered.Items.empty())
        return Fail("its map is empty or broken");
    m_offeredDigest = Md5Hex(reply.Bytes());
    if (Folders::Persistent().Read(refusedFile) == m_offeredDigest) {
        Log::Error("resource server: refused its map, with which no game began");
        return ResourceEvent::OnHaveUpdateAssets(0);
    }

    m_info = {};
    m_planned.clear();
    bool hasInstalled = false;
    for (auto& item : m_offered.Items) {
        auto* own = m_installed.GetBundleItemFromOriginalName(item.Name);
        if (own && own->MD5 == item.MD5 && own->Size == item.Size) continue;
        if (item.Size < 0 || Folders::Persistent().PathOf(item.FinalName).empty()) {
            Log::Error("resource server: refused the file \"", item.FinalName, "\"");
            ++m_info.ErrorAssetCount;
            continue;
        }
        if (InstallKept(item)) {
            hasInstalled = true;
            continue;
        }
        m_planned.push_back(item);
        m_info.TotalAssetSize += item.Size;
    }
    m_info.RemainDownloadSize = m_info.TotalAssetSize;
    m_info.TotalAssetCount = m_info.RemainDownloadAssetCount = static_cast<int>(m_planned.size());
    if (hasInstalled && m_planned.empty() && m_info.ErrorAssetCount == 0) Settle();
    ResourceEvent::OnHaveUpdateAssets(m_info.TotalAssetCount);
}

void AssetUpdater::BeginUpdateAssets(const SafeAction<>& finish,
                                     const SafeAction<const AssetUpdateInfo&>& progress) {
    if (m_planned.empty()) return finish();
    m_finish = finish;
    m_progress = progress;
    m_info.StartDownloadTime = Clock::SinceStart();
    m_isUpdating = true;
}

void AssetUpdater::Update() {
    if (m_map && m_map->IsDone()) OnServerMap(*std::exchange(m_map, nullptr));
    if (!m_isUpdating) return;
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
    --m_info.RemainDownloadAssetCount;
    m_info.RemainDownloadSize -= item.Size;
    auto error = transfer->Error();
    bool isTheOne =
        transfer->Bytes().size() == static_cast<size_t>(item.Size) && Md5Hex(transfer->Bytes()) == item.MD5;
    if (error.empty() && !isTheOne) error = "it is not the one that the map names";
    if (!error.empty()) Log::Error("download asset ", item.FinalName, ": ", error);
    if (!error.empty() || !Keep(item, transfer->Bytes())) ++m_info.ErrorAssetCount;
    m_progress(m_info);
}

// The map follows each file, so that a break costs only what had not arrived.
bool AssetUpdater::Keep(const BundleMapItem& item, const std::string& bytes) {
    return Folders::Persistent().Write(FileOf(item), bytes) && Install(item);
}
// One that an earlier map has brought.
bool AssetUpdater::InstallKept(const BundleMapItem& item) {
    auto kept = Folders::Persistent().Read(FileOf(item));
    return kept && Md5Hex(*kept) == item.MD5 && Install(item);
}
bool AssetUpdater::Install(BundleMapItem item) {
    Folders::Persistent().Delete(sourceFile);  // until all of it is here, no map is to blame for what is
    item.FinalName = FileOf(item);
    m_installed.ReplaceBundleInfoMapItem(item, m_offered);
    return ForceSaveBundlemap();
}

bool AssetUpdater::ForceSaveBundlemap() const {
    auto& folder = Folders::Persistent();
    return (folder.Read(baseFile) == Base() || folder.Write(baseFile, Base())) &&
           folder.Write(SysConf::BUNDLEMAP_FILE, m_installed.ToString());
}

void AssetUpdater::CheckUpdateEnd() {
    m_isUpdating = false;
    auto finish = std::exchange(m_finish, {});
    m_progress = {};
    if (m_info.ErrorAssetCount > 0)
        return Fail(Join("network error while updating assets, error file count ", m_info.ErrorAssetCount));
    Settle();
    finish();
}

// What the server has no more goes, and assets lie where it says.
void AssetUpdater::Settle() {
    std::erase_if(m_installed.Items,
                  [this](auto& item) { return !m_offered.GetBundleItemFromOriginalName(item.Name); });
    m_installed.Bundles = m_offered.Bundles;
    Folders::Persistent().Write(sourceFile, m_offeredDigest);
    ForceSaveBundlemap();
}

}  // namespace EngineCore
