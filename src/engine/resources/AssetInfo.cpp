#include "engine/resources/AssetInfo.h"

#include "engine/resources/ResConfig.h"
#include "platform/canvas/Font.h"

namespace EngineCore {

using namespace Platform;

bool AssetInfo::IsCopied(Object* asset) const {
    return dynamic_cast<SceneObject*>(asset) && m_name.find(".exr") == m_name.npos;
}

AssetInfo::Asset AssetInfo::GetAsset() {
    auto* original = Original();
    if (!original) return {};
    ++m_uses;
    if (!NeedInstance()) return original;
    return Instantiate(static_cast<SceneObject&>(*original));
}

void AssetInfo::ReleaseAssetReference(const Asset& asset) {
    if (!asset) return;
    if (m_uses > 0) --m_uses;
    if (IsCopied(asset.Get())) Destroy(asset);
}

bool AssetInfo::CanRelease() const { return !dynamic_cast<Font*>(Original()) && m_uses < 1; }

bool AssetInfo::CanReleaseOnLevel() const {
    if (dynamic_cast<Font*>(Original())) return false;
    auto* prefab = dynamic_cast<SceneObject*>(Original());
    if (!prefab) return true;
    auto config = prefab->IsSwitchedOn() ? prefab->Get<ResConfig>() : prefab->GetBelow<ResConfig>();
    return !config || config->ReleaseOnLevelLoaded;
}

}  // namespace EngineCore
