#pragma once
#include <cstdint>
#include <string>

namespace QuarinGame {

// NORMALTALK isn't used. NORMALSCENE isn't a search, and isn't used in tables.
enum class SceneMode { NORMALGAME = 0, FOGGY = 1, DARKER = 2, NORMALTALK = 3, NORMALSCENE = 10 };
enum class FindingMode { NORMAL = 1, REVERSE_NAME = 2 };  // any other value: the names aren't shown
enum class SceneItemFindingMode { Once, OneItemMultipleTime };

// How a scene is searched. These are the digits of playMode in conf_Scene: 21100 is dark, with normal names,
// and items have to be found several times.
struct PlayMode {
    explicit PlayMode(int32_t digits);

    SceneMode scene;
    FindingMode nameStyle;
    SceneItemFindingMode ItemFindingMode;

    std::string GetModeIconName() const;  // the name of a sprite
    const char* HowToPlay() const;        // key of a text that explains the mode; null for a normal search
};

}  // namespace QuarinGame
