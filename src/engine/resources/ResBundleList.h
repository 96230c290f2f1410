#pragma once
#include <map>
#include <string>

#include "engine/resources/BundleInfoMap.h"

namespace EngineCore {

// The description of a bundle from the bundle map, with flags that the client sets.
struct BundleInfo : BundleInfoInfo {
    bool BundlePersistent = false;  // the cache keeps the bundle and its file
    bool AssetPersistent = false;   // the cache keeps the assets, but can close the file
    bool IsDependency = false;      // the cache keeps the file, since a scene was loaded from it
};

// Finds bundles by name.
class ResBundleList {
public:
    void RegisterBundleIdx(const BundleInfoInfo& bundle) {
        mDicBundle.emplace(bundle.Name, BundleInfo{bundle});
    }
    BundleInfo* GetBundle(const std::string& name) {  // null if unknown
        auto found = mDicBundle.find(name);
        return found == mDicBundle.end() ? nullptr : &found->second;
    }

private:
    std::map<std::string, BundleInfo> mDicBundle;
};

}  // namespace EngineCore
