#pragma once
#include <cstdint>
#include <string>

namespace QuarinGame {

// Types that the tutorial ("guide" or "guid" in names) shares with other features.

enum class NodeStatus { None, Complete };  // see GuidNewNodeManager

// The tutorial darkens the screen except for a hole around what the player should tap. These are the hole's
// shape and its opening animation: ToOut grows from the centre of the hole, ToInner shrinks from the size of
// the screen.
enum class MaskEmptyType { None, Circle, Rect };
enum class MaskAnimType { None, ToOut, ToInner };

// The icon of a feature that the tutorial unlocks on the main screen.
struct GuidNewMainIconData {
    // Values of IconIndex. Those up to friends are tabs, in this order from left to right. The others fly to
    // a place in the bar at the top, or to the bag's tab.
    enum Icon { city, cases, officers, bag, trophies, market, friends, toBag, coins, diamonds, mail };

    std::string IconName;
    int32_t IconIndex = 0;
    bool IsUnLock = false;
    int32_t IconType = 0;  // 0: a tab; otherwise an item of the banner
};

}  // namespace QuarinGame
