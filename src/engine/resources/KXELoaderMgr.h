#pragma once
#include <algorithm>
#include <memory>
#include <vector>

#include "engine/resources/ResComponent.h"
#include "engine/resources/Resource.h"

namespace EngineCore {

// Reads files, the most wanted first and two at a time. One that waits for the bundles it depends on doesn't
// count.
class KXELoaderMgr final : public ResComponent {
public:
    using ResComponent::ResComponent;

    void AddLoader(std::shared_ptr<Resource> resource) { mListLoader.push_back(std::move(resource)); }
    // One that is on its way only gets more wanted.
    void SetLoaderPriority(ResourceLoader& loader, LoadPriority priority) {
        loader.Priority = std::max(loader.Priority, priority);
    }
    bool IsFree() const { return mListLoader.empty() && mDownLoader.empty(); }
    void Update() override;

private:
    std::vector<std::shared_ptr<Resource>> mListLoader;  // those that wait
    std::vector<std::shared_ptr<Resource>> mDownLoader;  // those that have begun
};

}  // namespace EngineCore
