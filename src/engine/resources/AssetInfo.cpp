#include "engine/resources/AssetInfo.h"

#include "engine/resources/ResConfig.h"
#include "platform/canvas/Font.h"

namespace EngineCore {

using namespace Platform;

bool AssetInfo::IsCopied(Object* asset) const {
    return dynamic_cast<SceneObject*>(asset) && m_name.find(".exr") == m_name.npos;
}

AssetInfo::Asset AssetInfo::GetAsset() {
    if (!m_asset) return {};
    ++m_uses;
    if (!NeedInstance()) return m_asset;
    return Instantiate(static_cast<SceneObject&>(*m_asset));
}

void AssetInfo::ReleaseAssetReference(const Asset& asset) {
    if (!asset) return;
    if (m_uses > 0) --m_uses;
    if (IsCopied(asset.Get())) Destroy(asset);
}

bool AssetInfo::CanRelease(bool onLevel) const {
    if (dynamic_cast<Font*>(m_asset.Get())) return false;
    if (!onLevel) return m_uses < 1;
    auto* prefab = dynamic_cast<SceneObject*>(m_asset.Get());
    if (!prefab) return true;
    auto config = prefab->IsSwitchedOn() ? prefab->Get<ResConfig>() : prefab->GetBelow<ResConfig>();
    return !config || config->ReleaseOnLevelLoaded;
}

}  // namespace EngineCore
