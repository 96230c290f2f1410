#include "engine/resources/BundleInfoMap.h"

#include <algorithm>
#include <iterator>

#include "platform/system/Digest.h"

namespace EngineCore {

namespace {

class BlockWriter {
public:
    std::string bytes;

    void Number(size_t n) {
        for (int shift = 0; shift < 32; shift += 8) bytes += static_cast<char>(n >> shift);
    }
    void Text(const std::string& text) {
        size_t left = text.size();
        for (; left > 127; left >>= 7) bytes += static_cast<char>(0x80 | (left & 127));
        bytes += static_cast<char>(left);
        bytes += text;
    }
    void Texts(const std::vector<std::string>& texts) {
        Number(texts.size());
        for (auto& text : texts) Text(text);
    }
};

}  // namespace

void BundleInfoMap::ReplaceBundleInfoMapItem(const BundleMapItem& item, const BundleInfoMap& from) {
    auto isIt = [&](auto& other) { return other.Name == item.Name; };
    std::erase_if(Items, isIt);
    std::erase_if(Bundles, isIt);
    Items.push_back(item);
    std::copy_if(from.Bundles.begin(), from.Bundles.end(), std::back_inserter(Bundles), isIt);
}

std::string BundleInfoMap::ToString() const {
    std::string text;
    for (auto& item : Items)
        text += item.Name + ':' + item.FinalName + ':' + std::to_string(item.Size) + ':' + item.MD5 + '\n';
    BlockWriter block;
    block.Number(Bundles.size());
    for (auto& info : Bundles) {
        block.Text(info.Name);
        block.Number(static_cast<uint32_t>(info.Size));
        block.bytes += static_cast<char>(info.CanForceRelease);
        block.Texts(info.Assets);
        block.Texts(info.Dependencies);
    }
    return text + BUNDLE_INFO_PREFIX + ':' + Platform::ToBase64(block.bytes) + '\n';
}

}  // namespace EngineCore
