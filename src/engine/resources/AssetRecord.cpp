#include "engine/resources/AssetRecord.h"

#include "engine/resources/ResConfig.h"
#include "platform/Scene.h"
#include "platform/canvas/Font.h"

namespace EngineCore {

using namespace Platform;

bool AssetRecord::IsCopied(Object* asset) const {
    return dynamic_cast<SceneObject*>(asset) && m_name.find(".exr") == m_name.npos;
}

// It goes at the end of this frame, by itself or with its scene. Until then it only looks alive.
static bool IsGoing(const SceneObject& object) {
    auto* scene = object.GetScene();
    return object.IsRetired() || (scene && scene->IsLeaving());
}

AssetRecord::Asset AssetRecord::Take() {
    auto* original = Original();
    if (!original) return {};
    ++m_uses;
    if (!NeedsInstance()) return original;
    while (HasPooled()) {
        auto pooled = m_pool.Alloc();
        auto* object = static_cast<SceneObject*>(pooled.Get());
        if (!object || IsGoing(*object)) continue;
        object->SetActive(true);
        return pooled;
    }
    return Instantiate(static_cast<SceneObject&>(*original));
}

void AssetRecord::GiveBack(const Asset& asset) {
    if (!asset) return;
    bool owed = m_uses > 0;
    if (owed) --m_uses;
    if (!IsCopied(asset.Get())) return;
    auto* object = static_cast<SceneObject*>(asset.Get());
    object->SetActive(false);
    object->SetParent(nullptr);
    if (!owed || IsGoing(*object) || !m_pool.Free(asset)) Destroy(object);
}

bool AssetRecord::CanRelease() const { return !dynamic_cast<Font*>(Original()) && m_uses < 1; }

bool AssetRecord::StaysWhenSceneLeaves() const {
    if (dynamic_cast<Font*>(Original())) return true;
    auto* prefab = dynamic_cast<SceneObject*>(Original());
    if (!prefab) return false;
    auto config = prefab->IsSwitchedOn() ? prefab->Get<ResConfig>() : prefab->GetBelow<ResConfig>();
    return config && !config->ReleaseOnLevelLoaded;
}

void AssetRecord::TrimPool(size_t keep) {
    while (m_pool.Count() > keep) Destroy(m_pool.Alloc());
}

}  // namespace EngineCore
