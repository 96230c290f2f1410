#pragma once
#include <functional>
#include <string>

#include "engine/resources/BundleInfoMap.h"

namespace EngineCore {

// Parses the text of a bundle map.
class BundlemapParser {
public:
    BundleInfoMap bundlemap;

    using ErrorHandler = std::function<void(const std::string&)>;
    // False if the binary block, which describes the bundles, is missing or broken. Other broken lines and
    // circular dependencies are reported and skipped. If a bundle has two lines, the first one is used.
    bool Read(const std::string& text, const ErrorHandler& onError);

    const BundleMapItem* GetBundleItemFromOriginalName(const std::string& originalName) const;
};

}  // namespace EngineCore
