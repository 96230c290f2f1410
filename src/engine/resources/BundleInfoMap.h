#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace EngineCore {

// The bundle map is a text file that lists all bundles with their files, assets and dependencies. It has a
// line for each file, and one line with a binary block that describes the bundles. The packing tool writes
// it, and the client reads it at the start.
struct BundleMapItem {
    std::string Name;       // of the bundle
    std::string FinalName;  // of its file
    int32_t Size = 0;       // in bytes
    std::string MD5;        // lower-case hex
};
// Describes the contents of a bundle.
struct BundleInfoInfo {
    std::string Name;
    int32_t Size = 0;  // in bytes
    bool CanForceRelease = false;
    std::vector<std::string> Assets;        // full names
    std::vector<std::string> Dependencies;  // bundles that must be loaded first
};

struct BundleInfoMap {
    // Starts the line with the binary block.
    static constexpr const char* BUNDLE_INFO_PREFIX = "&BundleInfo%";

    std::vector<BundleMapItem> Items;
    std::vector<BundleInfoInfo> Bundles;

    // Adds or replaces the file of a bundle, and copies the description of the bundle from another map.
    void ReplaceBundleInfoMapItem(const BundleMapItem& item, const BundleInfoMap& source);

    std::string ToString() const;
};

}  // namespace EngineCore
