#pragma once
#include <cstdint>
#include <map>
#include <string>

#include "events/SafeAction.h"

namespace QuarinGame::GameEvents::System_Events {

inline constinit SafeAction<const std::string&> SetLoadingTips;  // text on the waiting overlay
inline constinit SafeAction<bool> EnableSoundEvent;
inline constinit SafeAction<bool> EnableMusicEvent;
inline constinit SafeAction<bool> EnablePurchaseEvent;
inline constinit SafeAction<const std::map<int64_t, int32_t>& /*prop to count*/> OnBagAddItems;
inline constinit SafeAction<bool> PlayMainBGM;  // false is ignored

}  // namespace QuarinGame::GameEvents::System_Events
