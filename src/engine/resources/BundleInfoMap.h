#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace EngineCore {

// The bundle map is a text file that lists all bundles with their files, assets and dependencies. It has a
// line for each file, and one line with a binary block that describes the bundles. The packing tool writes
// it, and the client reads it at the start.
struct BundleMapItem {
    std::string Name, FinalName;  // of the bundle and of its file
    int32_t Size = 0;             // in bytes
    std::string MD5;              // lower-case hex
};
struct BundleInfoInfo {
    std::string Name;
    int32_t Size = 0;
    bool CanForceRelease = false;
    std::vector<std::string> Assets;        // full names
    std::vector<std::string> Dependencies;  // bundles that must be loaded first
};

struct BundleInfoMap {
    static constexpr const char* BUNDLE_INFO_PREFIX = "&BundleInfo%";  // starts the line with the block

    std::vector<BundleMapItem> Items;
    std::vector<BundleInfoInfo> Bundles;

    // Replaces the file of a bundle, and takes over the description of the bundle from another map.
    void ReplaceBundleInfoMapItem(const BundleMapItem& item, const BundleInfoMap& from);

    std::string ToString() const;
};

}  // namespace EngineCore
