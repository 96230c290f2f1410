#include "engine/resources/BundleInfoMap.h"

#include <algorithm>
#include <iterator>

#include "platform/system/Digest.h"

namespace EngineCore {

namespace {

// The bundle map is a text file that lists all bundles (files with game assets). It has a line for each
// bundle's file. The last line describes the contents of all bundles: it is a binary block in Base64, which
// BlockWriter creates and BlockReader in BundlemapParser.cpp reads.
class BlockWriter {
public:
    std::string bytes;

    void WriteNumber(size_t number) {  // 32 bits, little-endian
        for (int shift = 0; shift < 32; shift += 8) bytes += static_cast<char>(number >> shift);
    }
    // Writes the length first: 7 bits per byte, lowest first. The top bit is set if more bytes follow.
    void WriteText(const std::string& text) {
        size_t length = text.size();
        for (; length > 127; length >>= 7) bytes += static_cast<char>(0x80 | (length & 127));
        bytes += static_cast<char>(length);
        bytes += text;
    }
    void WriteTexts(const std::vector<std::string>& texts) {  // the number of texts first
        WriteNumber(texts.size());
        for (auto& text : texts) WriteText(text);
    }
};

}  // namespace

// Adds or replaces a bundle: its file is described by `item`, its contents by an entry of source.Bundles.
void BundleInfoMap::ReplaceBundleInfoMapItem(const BundleMapItem& item, const BundleInfoMap& source) {
    auto isSameBundle = [&](auto& other) { return other.Name == item.Name; };
    std::erase_if(Files, isSameBundle);
    std::erase_if(Bundles, isSameBundle);
    Files.push_back(item);
    std::copy_if(source.Bundles.begin(), source.Bundles.end(), std::back_inserter(Bundles), isSameBundle);
}

std::string BundleInfoMap::ToString() const {
    std::string text;
    for (auto& item : Files)  // the bundle's name, then name, size and MD5 of its file
        text += item.Name + ':' + item.FinalName + ':' + std::to_string(item.Size) + ':' + item.MD5 + '\n';
    BlockWriter block;
    block.WriteNumber(Bundles.size());
    for (auto& bundle : Bundles) {
        block.WriteText(bundle.Name);
        block.WriteNumber(static_cast<uint32_t>(bundle.Size));     // of its file, as in the file's line
        block.bytes += static_cast<char>(bundle.CanForceRelease);  // not used, but part of the format
        block.WriteTexts(bundle.Assets);
        block.WriteTexts(bundle.Dependencies);
    }
    return text + BUNDLE_INFO_PREFIX + ':' + Platform::ToBase64(block.bytes) + '\n';
}

}  // namespace EngineCore
