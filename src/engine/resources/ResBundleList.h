#pragma once
#include <map>
#include <string>

#include "engine/resources/BundleInfoMap.h"

namespace EngineCore {

// A bundle as the map describes it, and what this run wants of it.
struct BundleInfo : BundleInfoInfo {
    bool BundlePersistent = false;  // never let go of
    bool AssetPersistent = false;   // nor are its assets, but its file is closed
    bool IsDependency = false;  // it holds a scene that has played: its file stays open, for the next time
};

// All bundles by their names.
class ResBundleList {
public:
    void RegisterBundleIdx(const BundleInfoInfo& bundle) {
        mDicBundle.emplace(bundle.Name, BundleInfo{bundle});
    }
    BundleInfo* GetBundle(const std::string& name) {  // none for an unknown one
        auto found = mDicBundle.find(name);
        return found == mDicBundle.end() ? nullptr : &found->second;
    }

private:
    std::map<std::string, BundleInfo> mDicBundle;
};

}  // namespace EngineCore
