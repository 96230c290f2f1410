#pragma once
#include <memory>
#include <string>

#include "engine/kernel/LoadPriority.h"
#include "platform/assets/Bundle.h"

namespace EngineCore {

// A requested bundle.
struct Resource {
    std::string Name;
    LoadPriority Priority{};
    bool DependencyResource = false;  // reads the file, but loads no assets from it yet
    // Null until the bundle has loaded. Stays null if its file is missing or broken, which is logged.
    std::shared_ptr<Platform::Bundle> AssetBundle = {};
};

}  // namespace EngineCore
