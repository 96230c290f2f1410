#pragma once
#include <string>

#include "engine/kernel/MemoryPool.h"
#include "platform/SceneObject.h"
#include "platform/assets/Bundle.h"

namespace EngineCore {

// One asset of a bundle, and who uses it. A prefab is never handed out itself: everybody gets a copy, made
// anew or given back by somebody else.
class AssetRecord {
public:
    using Asset = Platform::Ref<Platform::Object>;

    AssetRecord(std::string name, Asset asset) : m_name(std::move(name)), m_asset(std::move(asset)) {}

    const std::string& Name() const { return m_name; }
    const Asset& Original() const { return m_asset; }
    bool NeedsInstance() const;
    bool HasPooled() const { return m_pool.Count() > 0; }

    Asset Take();
    void GiveBack(const Asset& asset);
    int Uses() const { return m_uses; }
    void ForgetUses() { m_uses = 0; }  // what was handed out went with its scene

    bool CanRelease() const;            // nobody uses it
    bool StaysWhenSceneLeaves() const;  // as its ResConfig says
    void TrimPool(size_t keep);

private:
    std::string m_name;
    Asset m_asset;
    int m_uses = 0;
    MemoryPool<Asset> m_pool{30};
};

}  // namespace EngineCore
