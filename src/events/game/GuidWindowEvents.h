#pragma once
#include "events/SafeAction.h"

namespace EngineCore {
class Frame;
}

// Events that the window manager raises for the tutorial guide.
namespace QuarinGame::GameEvents::UI_Guid_Event {

inline constinit SafeAction<Platform::Weak<EngineCore::Frame>> OnOpenUI;   // shown, even if it already was
inline constinit SafeAction<Platform::Weak<EngineCore::Frame>> OnCloseUI;  // about to close

}  // namespace QuarinGame::GameEvents::UI_Guid_Event
