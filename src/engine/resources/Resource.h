#pragma once
#include <memory>
#include <string>

#include "engine/kernel/LoadPriority.h"
#include "platform/assets/Bundle.h"

namespace EngineCore {

// A bundle that somebody wants.
struct Resource {
    std::string Name;
    LoadPriority Priority{};
    bool DependencyResource = false;  // it alone is wanted, and none of its assets yet
    // Once it is loaded. None when the file is missing or broken: an error line has named it then.
    std::shared_ptr<Platform::Bundle> AssetBundle = {};
};

}  // namespace EngineCore
