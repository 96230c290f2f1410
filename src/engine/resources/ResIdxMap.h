#pragma once
#include <map>
#include <string>

namespace EngineCore {

// Finds the bundle that contains an asset.
class ResIdxMap {
public:
    // If two bundles list the same asset, the first one is used.
    void RegResIdx(const std::string& assetname, const std::string& bundlename) {
        m_bundleOf.emplace(assetname, bundlename);
    }
    const std::string& GetBundleName(const std::string& assetname) const {  // empty if unknown
        static const std::string none;
        auto found = m_bundleOf.find(assetname);
        return found == m_bundleOf.end() ? none : found->second;
    }

private:
    std::map<std::string, std::string> m_bundleOf;
};

}  // namespace EngineCore
