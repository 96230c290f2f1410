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
    std::string IconName;
    int32_t IconIndex = 0;  // identifies the feature; for a tab, it is the index in the tab bar
    bool IsUnLock = false;
    int32_t IconType = 0;  // 0: a tab; otherwise an item of the banner
};

}  // namespace QuarinGame
