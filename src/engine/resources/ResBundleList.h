#pragma once
#include <map>
#include <string>

#include "engine/resources/BundleInfoMap.h"

namespace EngineCore {

// The description of a bundle, with flags that aren't stored in the map.
struct BundleInfo : BundleInfoInfo {
    bool BundlePersistent = false;  // the cache keeps the bundle and its file
    bool AssetPersistent = false;   // the cache keeps the assets, but can close the file
    bool IsDependency = false;      // holds a scene that has been loaded: its file stays open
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
