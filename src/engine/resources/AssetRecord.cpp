#include "engine/resources/AssetRecord.h"

#include "engine/resources/ResConfig.h"
#include "platform/canvas/Font.h"

namespace EngineCore {

using namespace Platform;

bool AssetRecord::IsCopied(Object* asset) const {
    return dynamic_cast<SceneObject*>(asset) && m_name.find(".exr") == m_name.npos;
}

AssetRecord::Asset AssetRecord::Take() {
    auto* original = Original();
    if (!original) return {};
    ++m_uses;
    if (!NeedsInstance()) return original;
    return Instantiate(static_cast<SceneObject&>(*original));
}

void AssetRecord::GiveBack(const Asset& asset) {
    if (!asset) return;
    if (m_uses > 0) --m_uses;
    if (IsCopied(asset.Get())) Destroy(asset);
}

bool AssetRecord::CanRelease() const { return !dynamic_cast<Font*>(Original()) && m_uses < 1; }

bool AssetRecord::StaysWhenSceneLeaves() const {
    if (dynamic_cast<Font*>(Original())) return true;
    auto* prefab = dynamic_cast<SceneObject*>(Original());
    if (!prefab) return false;
    auto config = prefab->IsSwitchedOn() ? prefab->Get<ResConfig>() : prefab->GetBelow<ResConfig>();
    return config && !config->ReleaseOnLevelLoaded;
}

}  // namespace EngineCore
