#pragma once
#include <functional>
#include <string>

#include "engine/resources/BundleInfoMap.h"

namespace EngineCore {

// Reads a map's text, and finds in it what belongs to a bundle.
class BundlemapParser {
public:
    BundleInfoMap bundlemap;

    // False when the block of bundles is missing or can't be read. Any other broken line costs a complaint
    // and is skipped, and so does a bundle's dependency on itself. Of two lines for one bundle the first
    // counts.
    using Complain = std::function<void(const std::string&)>;
    bool Read(const std::string& text, const Complain& complain);

    const BundleMapItem* GetBundleItemFromOriginalName(const std::string& originalName) const;
};

}  // namespace EngineCore
