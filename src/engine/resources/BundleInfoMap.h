#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace EngineCore {

// What lies in which bundle, and in which file. A line for each file, and one line with a binary block of the
// bundles. The packing tool writes it, the client reads it at the start.
struct BundleMapItem {
    std::string Name, FinalName;  // of the bundle, and of its file
    int32_t Size = 0;             // bytes
    std::string MD5;              // lower-case hex
};
struct BundleInfoInfo {
    std::string Name;
    int32_t Size = 0;
    bool CanForceRelease = false;
    std::vector<std::string> Assets;        // full names
    std::vector<std::string> Dependencies;  // bundles that must be there first
};

struct BundleInfoMap {
    static constexpr const char* BUNDLE_INFO_PREFIX = "&BundleInfo%";  // of the line with the block

    std::vector<BundleMapItem> Items;
    std::vector<BundleInfoInfo> Bundles;

    // Puts a bundle's file in the place of the old one, with what another map knows of the bundle.
    void ReplaceBundleInfoMapItem(const BundleMapItem& item, const BundleInfoMap& from);

    std::string ToString() const;
};

}  // namespace EngineCore
