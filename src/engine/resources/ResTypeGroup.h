#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/resources/ResComponent.h"
#include "engine/resources/Resource.h"

namespace EngineCore {

// What has files read for others. One that is on its way serves all who ask for it, and only gets more
// wanted.
class ResTypeGroup : public ResComponent {
protected:
    using ResComponent::ResComponent;

    // None: it is not on its way.
    Resource* GetDownloadResource(const std::string& name, LoadPriority priority) const;
    Resource& CreateResource(const std::string& name, LoadPriority priority);
    virtual void OnLoadWWW(const Resource& resource);  // it has come

private:
    std::vector<std::shared_ptr<Resource>> mDownResource;
};

}  // namespace EngineCore
