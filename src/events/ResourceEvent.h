#pragma once
#include <optional>
#include <string>

#include "events/SafeAction.h"

namespace EngineCore {

struct AssetUpdateInfo;
enum class LoadPriority : int;

// Requests to the resource module, which loads assets from bundles (files with assets) and caches them. Each
// request for a prefab, a template for objects, gets its own instance. Released instances are reused.
namespace EngineCoreEvents::ResourceEvent {

using Platform::Object;
using Platform::Ref;

using AssetCallback = SafeAction<const std::string& /*name*/, const Ref<Object>& /*asset*/>;

// Loads an asset by its name, such as "UI_bag_1.prefab". The callback may run during this call or in a later
// frame. It gets null if the asset can't be loaded.
inline constinit SafeAction<const std::string&, AssetCallback, LoadPriority> GetAssetEvent;
// Call it when an asset from GetAssetEvent is no longer used. The asset stays in the cache.
inline constinit SafeAction<const std::string&, const Ref<Object>&> ReleaseAssetEvent;
// Removes an asset from the cache unless it is in use. With force, a prefab that is in use loses at least its
// unused instances.
inline constinit SafeAction<const std::string&, bool /*force*/, bool /*removeInBundleAsset; no effect*/>
    RemoveAssetEvent;
// Does the same as ReleaseAssetEvent, followed by RemoveAssetEvent with force.
inline constinit SafeAction<const std::string&, const Ref<Object>&> ReleaseAndRemoveAssetEvent;
// These two do the same: they remove some cached assets that haven't been used for a while.
inline constinit SafeAction<> RemoveAllAssetEvent, TryGCCacheEvent;
// In spite of the event's name, the new scene replaces the current one.
inline constinit SafeAction<const std::string& /*new scene*/, SafeAction<> /*loaded*/> LoadAdditiveScene;
inline constinit SafeAction<> LeaveScene;                           // unloads the current scene
inline constinit SafeAction<const std::string&> PreloadDependency;  // not used
// Reads a text file that belongs to no bundle: the downloaded one if there is one, or else the one that was
// installed with the client. The text is nullopt if the file can't be read. fromStream has no effect.
using TextCallback = SafeAction<const std::string& /*name*/, const std::optional<std::string>& /*text*/>;
inline constinit SafeAction<const std::string&, TextCallback, bool /*fromStream*/> GetTextAssetEvent;
// Loads the bundle of an asset into the cache, then reports whether that succeeded.
inline constinit SafeAction<const std::string&, SafeAction<bool /*succeeded*/>> PreloadAssetEvent;

// Update of the assets from a resource server. CheckUpdate leads to OnHaveUpdateAssets or AssetsServerError.
inline constinit SafeAction<const std::string& /*message*/> AssetsServerError;
inline constinit SafeAction<> CheckUpdate;
inline constinit SafeAction<int /*number of files; 0: up to date*/> OnHaveUpdateAssets;
inline constinit SafeAction<SafeAction<> /*finished*/, SafeAction<const AssetUpdateInfo&> /*progress*/>
    BeginUpdateAssets;

}  // namespace EngineCoreEvents::ResourceEvent
}  // namespace EngineCore
