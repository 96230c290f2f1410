#pragma once
#include <cstdint>
#include <string>

#include "events/SafeAction.h"

namespace Platform {
class SceneObject;
}

// The city map.
namespace QuarinGame::GameEvents::BigWorld_Event {

inline constinit SafeAction<const std::string& /*node of the building*/> OnClick;
inline constinit SafeAction<const std::string& /*lock resource*/> OnUnLock;
inline constinit SafeAction<int64_t /*building*/, const std::string& /*node*/> OnShowBuildTopUI;
inline constinit SafeAction<int64_t /*building*/, const std::string& /*node*/> OnHideBuidTopUI;
inline constinit SafeAction<int64_t /*building*/, Platform::Weak<Platform::SceneObject>> OnBuildTopUIByObj;
inline constinit SafeAction<> OnReflashScreen;  // the camera moved
inline constinit SafeAction<int32_t /*time of day*/, float /*progress to the next one, 0 to 1*/>
    OnReflashTime;
inline constinit SafeAction<int64_t /*building*/> OnCameraMove;

}  // namespace QuarinGame::GameEvents::BigWorld_Event
