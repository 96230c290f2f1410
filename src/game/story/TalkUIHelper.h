#pragma once
#include <cstdint>

#include "game/scenes/SceneBase.h"

namespace QuarinGame {

enum class TalkDialogEnum {
    NormalTalk,  // The current scene stays.
    SceneTalk,   // Loads the scene that belongs to the dialogue.
};

namespace TalkUIHelper {
void OnStartTalk(int64_t id, TalkDialogEnum talkEnum = TalkDialogEnum::SceneTalk);
void OnStartTalkUI(int64_t id);
}  // namespace TalkUIHelper

// Parameter of the window with the rewards of a dialogue.
struct TalkRewardData {
    std::vector<int64_t> ID;  // keys of Confexhibit
};

// The scene behind a dialogue.
class NormalTalkScene final : public SceneBase {
public:
    NormalTalkScene() : SceneBase(SceneMode::NORMALTALK) {}
    void LoadScene(const std::string& sceneName);

private:
    void OnLoadedScene();
};

}  // namespace QuarinGame
