#pragma once
#include <cstdint>
#include <string>

namespace QuarinGame {

// Modes from 0 to 9 are played; the last two stand in no table.
enum class SceneMode { NORMALGAME = 0, FOGGY = 1, DARKER = 2, NORMALTALK = 3, NORMALSCENE = 10 };
enum class FindingMode { NORMAL = 1, REVERSE_NAME = 2 };  // with any other, things have no names
enum class SceneItemFindingMode { Once, OneItemMultipleTime };

// How a scene is searched, as the digits of playMode in conf_Scene say: 21100 is dark, its names are plain,
// and things are to be found several times.
struct PlayMode {
    explicit PlayMode(int32_t digits);

    SceneMode scene;
    FindingMode names;
    SceneItemFindingMode ItemFindingMode;

    std::string GetModeIconName() const;  // a sprite
    const char* HowToPlay() const;        // a text for a room that isn't searched as most are, or none
};

}  // namespace QuarinGame
