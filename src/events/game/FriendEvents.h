#pragma once
#include <cstdint>

#include "events/SafeAction.h"

enum FriendReqType : int;

namespace QuarinGame {

enum class ENUM_INFO_CONTROL;
enum class ENUM_APPLICATION_CONTROL;
enum class ENUM_GIFT_CONTROL;

namespace GameEvents::UIEvents::UI_Friend_Event {

inline constinit SafeAction<FriendReqType> OnRefreshFriendPage;
inline constinit SafeAction<int64_t /*player*/, ENUM_INFO_CONTROL> OnInfoChanged;
inline constinit SafeAction<int64_t /*player; 0 for all*/, ENUM_APPLICATION_CONTROL> OnApplicationChanged;
inline constinit SafeAction<int64_t /*gift; 0 for all*/, ENUM_GIFT_CONTROL> OnGiftChanged;

}  // namespace GameEvents::UIEvents::UI_Friend_Event
}  // namespace QuarinGame
