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

// All bundles, by their names and by what lies in them.
class ResBundleList {
public:
    // Of two bundles that list the same asset the first counts.
    void RegisterBundleIdx(const BundleInfoInfo& bundle) {
        m_bundles.emplace(bundle.Name, BundleInfo{bundle});
        for (auto& asset : bundle.Assets) m_bundleOf.emplace(asset, bundle.Name);
    }
    BundleInfo* GetBundle(const std::string& name) {  // none for an unknown one
        auto found = m_bundles.find(name);
        return found == m_bundles.end() ? nullptr : &found->second;
    }
    const std::string& GetBundleName(const std::string& asset) const {  // empty for an unknown one
        static const std::string none;
        auto found = m_bundleOf.find(asset);
        return found == m_bundleOf.end() ? none : found->second;
    }

private:
    std::map<std::string, BundleInfo> m_bundles;
    std::map<std::string, std::string> m_bundleOf;  // by asset
};

}  // namespace EngineCore
