#pragma once
#include "events/SafeAction.h"

namespace EngineCore {
class Frame;
}

// What the guide hears from the window manager.
namespace QuarinGame::GameEvents::UI_Guid_Event {

inline constinit SafeAction<Platform::Weak<EngineCore::Frame>> OnOpenUI;   // shown, also when it was already
inline constinit SafeAction<Platform::Weak<EngineCore::Frame>> OnCloseUI;  // about to close

}  // namespace QuarinGame::GameEvents::UI_Guid_Event
