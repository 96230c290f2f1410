#include "engine/resources/AssetInfo.h"

#include "engine/resources/ResConfig.h"
#include "platform/canvas/Font.h"
#include "platform/sound/Audio.h"

namespace EngineCore {

using namespace Platform;

// An AssetInfo is a cached asset with the number of its users (mReference). Each user of a prefab gets an
// instance of it, and released instances stay in a pool for reuse. All other assets are shared.

// Whether the asset is a prefab: a scene object that isn't a light map (.exr). NeedInstance() tests m_asset.
bool AssetInfo::GetNeedInstance(Object* asset) const {
    return dynamic_cast<SceneObject*>(asset) && mName.find(".exr") == mName.npos;
}

int64_t AssetInfo::Size() const {
    constexpr int64_t bytesPerPixel = 4;
    if (auto* texture = dynamic_cast<Texture*>(m_asset.Get()))
        return bytesPerPixel * texture->Width() * texture->Height();
    auto* sound = dynamic_cast<AudioClip*>(m_asset.Get());
    return sound ? static_cast<int64_t>(sound->samples.values.size() * sizeof(int16_t)) : 0;
}

AssetInfo::Asset AssetInfo::GetAsset() {
    if (!m_asset) return {};
    ++mReference;
    if (!NeedInstance()) return m_asset;
    auto pooled = objectPool.Alloc();  // null if the pool is empty
    if (!pooled) return Instantiate(static_cast<SceneObject&>(*m_asset));
    static_cast<SceneObject&>(*pooled).JoinScene();
    return pooled;
}

void AssetInfo::ReleaseAssetReference(const Asset& asset) {
    if (!asset) return;
    auto* instance = GetNeedInstance(asset.Get()) ? static_cast<SceneObject*>(asset.Get()) : nullptr;
    if (instance && !instance->GetScene()) return;  // It was released before and is in the pool.
    bool isCounted = mReference > 0;  // false if the count was reset after GetAsset(), as when a scene ends
    if (isCounted) --mReference;
    if (!instance) return;
    auto* prefab = static_cast<SceneObject*>(m_asset.Get());
    // A retired instance is about to be destroyed.
    bool isReusable = isCounted && prefab && !instance->IsRetired() && IsUnchangedCopy(*instance, *prefab);
    if (isReusable && objectPool.Free(asset))  // Free() returns false if the pool is full.
        instance->LeaveScene();
    else
        Destroy(instance);
}

void AssetInfo::ReleaseRedudantAsset(bool releaseAll) {
    while (objectPool.Count() > (releaseAll ? 0 : OptimalCacheSize)) Destroy(objectPool.Alloc());
}
void AssetInfo::ReleaseAsset() {
    ReleaseRedudantAsset(/*releaseAll=*/true);
    m_asset = nullptr;
}

bool AssetInfo::CanRelease(bool onLevel) const {
    if (dynamic_cast<Font*>(m_asset.Get())) return false;
    if (!onLevel) return mReference < 1;
    // When a scene ends (onLevel), even an asset in use can be released, unless a prefab's component
    // ResConfig forbids it. In an inactive prefab, a descendant can have this component instead.
    auto* prefab = dynamic_cast<SceneObject*>(m_asset.Get());
    if (!prefab) return true;
    auto config = prefab->IsActiveSelf() ? prefab->Get<ResConfig>() : prefab->GetBelow<ResConfig>();
    return !config || config->ReleaseOnLevelLoaded;
}

}  // namespace EngineCore
