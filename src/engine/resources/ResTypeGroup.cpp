#include "engine/resources/ResTypeGroup.h"

#include "engine/resources/ResourceMgr.h"

namespace EngineCore {

Resource* ResTypeGroup::GetDownloadResource(const std::string& name, LoadPriority priority) const {
    for (auto& resource : mDownResource) {
        if (resource->Name != name) continue;
        Mgr.glm.SetLoaderPriority(resource->Loader, priority);
        return resource.get();
    }
    return nullptr;
}

Resource& ResTypeGroup::CreateResource(const std::string& name, LoadPriority priority) {
    mDownResource.push_back(std::make_shared<Resource>(
        name, priority, [this](const Resource& resource) { OnLoadWWW(resource); }));
    Mgr.glm.AddLoader(mDownResource.back());
    return *mDownResource.back();
}

void ResTypeGroup::OnLoadWWW(const Resource& resource) {
    std::erase_if(mDownResource, [&](auto& one) { return one.get() == &resource; });
}

}  // namespace EngineCore
