#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace EngineCore {

// A bundle is a file with assets. The bundle map is a text file that lists all bundles: it has a line for
// each bundle's file, and one line with a binary block that describes the contents of all bundles. The
// packing tool writes it, and the client reads it at the start.
struct BundleMapItem {
    std::string Name;       // of the bundle
    std::string FinalName;  // of its file
    int32_t Size = 0;       // in bytes
    std::string MD5;        // lower-case hex
};
// Describes the contents of a bundle.
struct BundleInfoInfo {
    std::string Name;
    int32_t Size = 0;                       // of its file, in bytes
    bool CanForceRelease = false;           // not used
    std::vector<std::string> Assets;        // full names
    std::vector<std::string> Dependencies;  // bundles that must be loaded first
};

struct BundleInfoMap {
    // Starts the line with the binary block.
    static constexpr const char* BUNDLE_INFO_PREFIX = "&BundleInfo%";

    std::vector<BundleMapItem> Files;     // one for each bundle
    std::vector<BundleInfoInfo> Bundles;  // what is in these files

    // Adds or replaces a bundle. `item` describes its file; its contents are described by `source`.
    void ReplaceBundleInfoMapItem(const BundleMapItem& item, const BundleInfoMap& source);

    std::string ToString() const;
};

}  // namespace EngineCore
