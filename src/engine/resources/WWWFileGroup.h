#pragma once
#include "engine/resources/ResTypeGroup.h"

namespace EngineCore {

// Reads files as they are, anew each time. Who asks meanwhile shares the read.
class WWWFileGroup final : public ResTypeGroup {
public:
    using ResTypeGroup::ResTypeGroup;
    void GetTextFile(const std::string& name, const Resource::TextCallback& callback);
};

}  // namespace EngineCore
