#pragma once
#include <map>
#include <string>

namespace EngineCore {

// Which bundle an asset lies in.
class ResIdxMap {
public:
    // Of two bundles that list the same asset the first counts.
    void RegResIdx(const std::string& assetname, const std::string& bundlename) {
        m_bundleOf.emplace(assetname, bundlename);
    }
    const std::string& GetBundleName(const std::string& assetname) const {  // empty for an unknown one
        static const std::string none;
        auto found = m_bundleOf.find(assetname);
        return found == m_bundleOf.end() ? none : found->second;
    }

private:
    std::map<std::string, std::string> m_bundleOf;
};

}  // namespace EngineCore
