#pragma once
#include <memory>
#include <vector>

namespace EngineCore {

class ResourceMgr;

// A part of a container.
class KXEBaseComponent {
public:
    virtual ~KXEBaseComponent() = default;
    virtual void Update() {}
};

// Holds parts, and ticks them in the order in which they were added.
class ComponentObject {
public:
    virtual ~ComponentObject() = default;

    template <class T, class... A>
    T& AddComponent(A&&... a) {
        auto part = std::make_unique<T>(std::forward<A>(a)...);
        auto& added = *part;
        mListComponent.push_back(std::move(part));
        return added;
    }
    template <class T>
    std::vector<T*> GetComponents() const {
        std::vector<T*> found;
        for (auto& part : mListComponent)
            if (auto* one = dynamic_cast<T*>(part.get())) found.push_back(one);
        return found;
    }
    virtual void Update() {
        for (auto& part : mListComponent) part->Update();
    }

private:
    std::vector<std::unique_ptr<KXEBaseComponent>> mListComponent;
};

// A part of the resource manager.
class ResComponent : public KXEBaseComponent {
public:
    explicit ResComponent(ResourceMgr& owner) : Mgr(owner) {}
    virtual void OnLeaveScene() {}

protected:
    ResourceMgr& Mgr;
};

}  // namespace EngineCore
