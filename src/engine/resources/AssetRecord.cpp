#include "engine/resources/AssetRecord.h"

#include "engine/resources/ResConfig.h"
#include "platform/canvas/Font.h"

namespace EngineCore {

using namespace Platform;

bool AssetRecord::NeedsInstance() const {
    return dynamic_cast<SceneObject*>(m_asset.Raw()) && m_name.find(".exr") == m_name.npos;
}

AssetRecord::Asset AssetRecord::Take() {
    if (!m_asset) return {};
    ++m_uses;
    if (!NeedsInstance()) return m_asset;
    while (HasPooled())
        if (auto pooled = m_pool.Alloc()) {  // none when it went with a scene
            static_cast<SceneObject*>(pooled.Get())->SetActive(true);
            return pooled;
        }
    return Instantiate(static_cast<SceneObject&>(*m_asset));
}

void AssetRecord::GiveBack(const Asset& asset) {
    if (!asset) return;
    bool owed = m_uses > 0;
    if (owed) --m_uses;
    if (!NeedsInstance()) return;
    auto* object = static_cast<SceneObject*>(asset.Get());
    object->SetActive(false);
    object->SetParent(nullptr);
    if (!owed || !m_pool.Free(asset)) Destroy(object);
}

bool AssetRecord::CanRelease() const { return !dynamic_cast<Font*>(m_asset.Raw()) && m_uses < 1; }

bool AssetRecord::StaysWhenSceneLeaves() const {
    if (dynamic_cast<Font*>(m_asset.Raw())) return true;
    auto* prefab = dynamic_cast<SceneObject*>(m_asset.Raw());
    if (!prefab) return false;
    auto config = prefab->IsSwitchedOn() ? prefab->Get<ResConfig>() : prefab->GetBelow<ResConfig>();
    return config && !config->ReleaseOnLevelLoaded;
}

void AssetRecord::TrimPool(size_t keep) {
    while (m_pool.Count() > keep) Destroy(m_pool.Alloc());
}

}  // namespace EngineCore
