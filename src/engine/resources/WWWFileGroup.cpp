#include "engine/resources/WWWFileGroup.h"

namespace EngineCore {

void WWWFileGroup::GetTextFile(const std::string& name, const Resource::TextCallback& callback) {
    if (name.empty()) return;
    auto* resource = GetDownloadResource(name, LoadPriority::Default);
    if (!resource) resource = &CreateResource(name, LoadPriority::Default);
    resource->AddGotTextCallback(callback);
}

}  // namespace EngineCore
