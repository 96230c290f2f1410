#include "config/data/PlayMode.h"

#include <initializer_list>

#include "platform/Log.h"

namespace QuarinGame {

PlayMode::PlayMode(int32_t digits)
    : scene(static_cast<SceneMode>(digits / 10000)),
      nameStyle(static_cast<FindingMode>(digits / 1000 % 10)),
      ItemFindingMode(static_cast<SceneItemFindingMode>(digits / 100 % 10)) {}

std::string PlayMode::GetModeIconName() const {
    auto nameOf = [](auto mode, std::initializer_list<const char*> parts) {
        auto i = static_cast<size_t>(mode);
        return i < parts.size() ? parts.begin()[i] : "";
    };
    // Chinese names: "pt" is normal, "miwu" fog, "hei" dark, "fan" mirrored, "duo" several times.
    return Platform::Join("icon_playmode_", nameOf(scene, {"pt", "miwu", "hei"}), "_",
                          nameOf(nameStyle, {"", "pt", "fan", "jian"}), "_",
                          nameOf(ItemFindingMode, {"pt", "duo"}), ".png");
}

const char* PlayMode::HowToPlay() const {
    if (scene == SceneMode::DARKER) return "ready.dark";
    if (scene == SceneMode::FOGGY) return "ready.fog";
    if (nameStyle == FindingMode::REVERSE_NAME) return "ready.mirrored";
    if (ItemFindingMode == SceneItemFindingMode::OneItemMultipleTime) return "ready.many";
    return nullptr;
}

}  // namespace QuarinGame
