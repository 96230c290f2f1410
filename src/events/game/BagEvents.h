#pragma once
#include <cstdint>

#include "events/SafeAction.h"

namespace Platform {
class Transform;
}

namespace QuarinGame::GameEvents::UIEvents::UI_Bag_Event {

inline constinit SafeAction<int64_t /*prop*/> OnPropCost;  // its count changed: it was used or bought
inline constinit SafeAction<Platform::Weak<Platform::Transform>> OnItemClick;

}  // namespace QuarinGame::GameEvents::UIEvents::UI_Bag_Event
