#include "engine/resources/BundlemapParser.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>

#include "engine/kernel/JsonUtil.h"
#include "engine/kernel/StringUtils.h"
#include "platform/system/Digest.h"
#include "platform/system/Format.h"

namespace EngineCore {

namespace {

// The bundle map is a text file that lists all bundles (files with game assets). It has a line for each
// bundle's file, and one with a binary block, which lists the assets and dependencies of all bundles.
// BlockWriter in BundleInfoMap.cpp writes this block. After a read beyond its end, all reads fail.
class BlockReader {
public:
    explicit BlockReader(std::string_view bytes) : m_unread(bytes) {}
    bool Failed() const { return m_failed; }

    uint8_t ReadByte() {
        auto bytes = ReadBytes(1);
        return bytes.empty() ? 0 : static_cast<uint8_t>(bytes[0]);
    }
    uint32_t ReadNumber() {  // 32 bits, little-endian
        uint32_t number = 0;
        auto bytes = ReadBytes(4);
        for (size_t i = 0; i < bytes.size(); ++i) number |= uint32_t(uint8_t(bytes[i])) << (8 * i);
        return number;
    }
    // The length comes first: 7 bits per byte, lowest first. The top bit is set if more bytes follow.
    std::string ReadText() {
        constexpr int maxLengthBytes = 5;  // enough for 32 bits
        uint32_t length = 0;
        for (int i = 0;; ++i) {
            uint8_t byte = ReadByte();
            if (i == maxLengthBytes) m_failed = true;
            if (m_failed) return "";
            length |= uint32_t(byte & 127) << (7 * i);
            if (byte < 128) break;
        }
        return std::string(ReadBytes(length));
    }
    std::vector<std::string> ReadTexts() {  // the number of texts comes first
        std::vector<std::string> texts;
        for (uint32_t count = ReadNumber(); count > 0 && !m_failed; --count) texts.push_back(ReadText());
        return texts;
    }

private:
    std::string_view ReadBytes(size_t count) {
        if (m_failed || count > m_unread.size()) {
            m_failed = true;
            return {};
        }
        auto bytes = m_unread.substr(0, count);
        m_unread.remove_prefix(count);
        return bytes;
    }
    std::string_view m_unread;
    bool m_failed = false;
};

bool ReadBlock(std::string_view base64, std::vector<BundleInfoInfo>& bundles) {
    auto bytes = Platform::FromBase64(base64);
    if (!bytes) return false;
    BlockReader block(*bytes);
    for (uint32_t count = block.ReadNumber(); count > 0 && !block.Failed(); --count) {
        BundleInfoInfo bundle;
        bundle.Name = block.ReadText();
        bundle.Size = static_cast<int32_t>(block.ReadNumber());  // of its file
        bundle.CanForceRelease = block.ReadByte() != 0;          // not used, but part of the format
        bundle.Assets = block.ReadTexts();
        bundle.Dependencies = block.ReadTexts();
        if (!block.Failed()) bundles.push_back(std::move(bundle));
    }
    return !block.Failed();
}

// Removes circular dependencies, since bundles that wait for each other would never load. The visit of a
// bundle includes the visits of its dependencies. So if a dependency's visit has begun but not ended, that
// dependency also needs this bundle: they form a cycle.
class CycleRemover {
public:
    CycleRemover(std::vector<BundleInfoInfo>& bundles, const BundlemapParser::ErrorHandler& onError)
        : m_onError(onError) {
        for (auto& bundle : bundles) m_visits.emplace(bundle.Name, Visit{&bundle});
    }
    void RemoveCycles() {
        for (auto& [name, visit] : m_visits) VisitDependencies(visit);
    }

private:
    struct Visit {
        BundleInfoInfo* bundle;
        bool hasBegun = false, hasEnded = false;
    };
    void VisitDependencies(Visit& visit) {
        if (std::exchange(visit.hasBegun, true)) return;
        std::erase_if(visit.bundle->Dependencies, [&](const std::string& name) {
            auto dependency = m_visits.find(name);
            if (dependency == m_visits.end()) return false;  // an unknown bundle
            VisitDependencies(dependency->second);
            bool closesCycle = !dependency->second.hasEnded;
            if (closesCycle)
                m_onError("the bundle " + visit.bundle->Name + " depends on itself, through " + name);
            return closesCycle;
        });
        visit.hasEnded = true;
    }

    std::map<std::string, Visit> m_visits;
    const BundlemapParser::ErrorHandler& m_onError;
};

}  // namespace

bool BundlemapParser::Read(const std::string& text, const ErrorHandler& onError) {
    constexpr std::string_view prefix = BundleInfoMap::BUNDLE_INFO_PREFIX;
    std::set<std::string> bundleNames;
    bool hasBinaryBlock = false;
    for (size_t start = 0; start < text.size();) {
        size_t end = text.find_first_of("\r\n", start);
        std::string line = text.substr(start, end - start);
        start = end == text.npos ? text.size() : end + 1;
        if (line.empty()) continue;
        if (line.starts_with(prefix)) {  // then a colon and the binary block in Base64
            if (line.size() <= prefix.size() ||
                !ReadBlock(std::string_view(line).substr(prefix.size() + 1), bundlemap.Bundles))
                return false;
            hasBinaryBlock = true;
            continue;
        }
        // Each other line describes the file of a bundle: bundle name, file name, file size and MD5,
        // separated by colons. If a bundle has two lines, the first one is used.
        auto fields = JsonUtil::StringToStringArray(line, ':');
        auto size =
            fields.size() < 4 ? std::nullopt : Platform::ParseInteger(StringUtils::TrimFull(fields[2]));
        if (!size)
            onError("a broken line: " + line.substr(0, 80));
        else if (bundleNames.insert(fields[0]).second)
            bundlemap.Files.push_back({fields[0], fields[1], static_cast<int32_t>(*size), fields[3]});
    }
    CycleRemover(bundlemap.Bundles, onError).RemoveCycles();
    return hasBinaryBlock || bundlemap.Files.empty();  // A map without files needs no block.
}

// The original name is the name of the bundle (`Name`). Its file can have another name.
const BundleMapItem* BundlemapParser::GetBundleItemFromOriginalName(const std::string& originalName) const {
    auto& items = bundlemap.Files;
    auto found =
        std::find_if(items.begin(), items.end(), [&](auto& item) { return item.Name == originalName; });
    return found == items.end() ? nullptr : &*found;
}

}  // namespace EngineCore
