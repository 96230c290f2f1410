#pragma once
#include <string>

#include "events/SafeAction.h"

namespace EngineCore {

class Frame;
struct OpenUIParams;
struct HideUIParams;

// Requests to the window manager. Windows are identified by their prefab's name, such as "UI_bag_1.prefab".
namespace EngineCoreEvents::UIEvent {

inline constinit SafeAction<const std::string&> ShowUIEvent;
inline constinit SafeAction<const OpenUIParams&> ShowUIEventWithParam;
inline constinit SafeFunc<const OpenUIParams&, Platform::Weak<Frame>> ShowUIAndGetFrameWithParam;
inline constinit SafeFunc<const std::string&, Platform::Weak<Frame>> GetFrameEvent;
inline constinit SafeAction<const HideUIParams&> HideUIWithParamEvent;
inline constinit SafeAction<const std::string&> HideUIEvent;
// Turns the blur of the scene behind the windows on or off.
inline constinit SafeAction<bool> BlurUIBackground;

}  // namespace EngineCoreEvents::UIEvent
}  // namespace EngineCore
