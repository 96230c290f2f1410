#pragma once
#include <cstdint>
#include <string>

namespace QuarinGame {

// What the steps of the guide tell its overlay, and each other.

enum class NodeStatus { None, Complete };

// How a hole in the dark mask looks, and how it opens: from its centre, or shrinking from the whole screen.
enum class MaskEmptyType { None, Circle, Rect };
enum class MaskAnimType { None, ToOut, ToInner };

// A feature's picture that flies to its place on the main screen.
struct GuidNewMainIconData {
    std::string IconName;
    int32_t IconIndex = 0;  // for a tab also its place in the bar
    bool IsUnLock = false;
    int32_t IconType = 0;  // 0: a tab; else something in the banner
};

}  // namespace QuarinGame
