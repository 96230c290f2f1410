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

// Reads never go beyond the end. After a failed one all further reads fail, too.
class BlockReader {
public:
    explicit BlockReader(std::string_view bytes) : m_left(bytes) {}
    bool Failed() const { return m_failed; }

    uint8_t Byte() {
        auto taken = Take(1);
        return taken.empty() ? 0 : static_cast<uint8_t>(taken[0]);
    }
    uint32_t Number() {
        uint32_t n = 0;
        auto taken = Take(4);
        for (size_t i = 0; i < taken.size(); ++i) n |= uint32_t(uint8_t(taken[i])) << (8 * i);
        return n;
    }
    std::string Text() {
        uint32_t length = 0;
        for (int group = 0;; ++group) {
            uint8_t byte = Byte();
            if (group == 5) m_failed = true;
            if (m_failed) return "";
            length |= uint32_t(byte & 127) << (7 * group);
            if (byte < 128) break;
        }
        return std::string(Take(length));
    }
    std::vector<std::string> Texts() {
        std::vector<std::string> texts;
        for (uint32_t count = Number(); count > 0 && !m_failed; --count) texts.push_back(Text());
        return texts;
    }

private:
    std::string_view Take(size_t count) {
        if (m_failed || count > m_left.size()) {
            m_failed = true;
            return {};
        }
        auto taken = m_left.substr(0, count);
        m_left.remove_prefix(count);
        return taken;
    }
    std::string_view m_left;
    bool m_failed = false;
};

bool ReadBlock(std::string_view base64, std::vector<BundleInfoInfo>& bundles) {
    auto bytes = Platform::FromBase64(base64);
    if (!bytes) return false;
    BlockReader block(*bytes);
    for (uint32_t count = block.Number(); count > 0 && !block.Failed(); --count) {
        BundleInfoInfo info;
        info.Name = block.Text();
        info.Size = static_cast<int32_t>(block.Number());
        info.CanForceRelease = block.Byte() != 0;
        info.Assets = block.Texts();
        info.Dependencies = block.Texts();
        if (!block.Failed()) bundles.push_back(std::move(info));
    }
    return !block.Failed();
}

// Removes circular dependencies: bundles that wait for each other would never load.
class CycleRemover {
public:
    CycleRemover(std::vector<BundleInfoInfo>& bundles, const BundlemapParser::ErrorHandler& onError)
        : m_onError(onError) {
        for (auto& bundle : bundles) m_bundles.emplace(bundle.Name, Visit{&bundle});
    }
    void RemoveCycles() {
        for (auto& [name, visit] : m_bundles) Follow(visit);
    }

private:
    struct Visit {
        BundleInfoInfo* bundle;
        bool began = false, ended = false;
    };
    void Follow(Visit& visit) {
        if (std::exchange(visit.began, true)) return;
        std::erase_if(visit.bundle->Dependencies, [&](const std::string& name) {
            auto next = m_bundles.find(name);
            if (next == m_bundles.end()) return false;
            Follow(next->second);
            if (next->second.ended) return false;
            m_onError("the bundle " + visit.bundle->Name + " depends on itself, through " + name);
            return true;
        });
        visit.ended = true;
    }

    std::map<std::string, Visit> m_bundles;
    const BundlemapParser::ErrorHandler& m_onError;
};

}  // namespace

const BundleMapItem* BundlemapParser::GetBundleItemFromOriginalName(const std::string& originalName) const {
    auto& items = bundlemap.Items;
    auto found =
        std::find_if(items.begin(), items.end(), [&](auto& item) { return item.Name == originalName; });
    return found == items.end() ? nullptr : &*found;
}

bool BundlemapParser::Read(const std::string& text, const ErrorHandler& onError) {
    constexpr std::string_view prefix = BundleInfoMap::BUNDLE_INFO_PREFIX;
    std::set<std::string> known;
    bool hasBlock = false;
    for (size_t at = 0; at < text.size();) {
        size_t end = text.find_first_of("\r\n", at);
        std::string line = text.substr(at, end - at);
        at = end == text.npos ? text.size() : end + 1;
        if (line.empty()) continue;
        if (line.starts_with(prefix)) {
            if (line.size() <= prefix.size() ||
                !ReadBlock(std::string_view(line).substr(prefix.size() + 1), bundlemap.Bundles))
                return false;
            hasBlock = true;
            continue;
        }
        auto fields = JsonUtil::StringToStringArray(line, ':');
        auto size =
            fields.size() < 4 ? std::nullopt : Platform::ParseInteger(StringUtils::TrimFull(fields[2]));
        if (!size)
            onError("a broken line: " + line.substr(0, 80));
        else if (known.insert(fields[0]).second)
            bundlemap.Items.push_back({fields[0], fields[1], static_cast<int32_t>(*size), fields[3]});
    }
    CycleRemover(bundlemap.Bundles, onError).RemoveCycles();
    return hasBlock || bundlemap.Items.empty();
}

}  // namespace EngineCore
