#pragma once
#include <cstdint>

#include "game/scenes/SceneBase.h"

namespace QuarinGame {

// The scene behind a dialogue ("talk" or "chat" in names).
enum class TalkDialogEnum {
    NormalTalk,  // the current scene
    SceneTalk,   // the dialogue's own scene, which is loaded first
};

// The ids are keys of ConfChat.
namespace TalkUIHelper {
void OnStartTalk(int64_t id, TalkDialogEnum talkEnum = TalkDialogEnum::SceneTalk);
void OnStartTalkUI(int64_t id);  // opens only the window; part of OnStartTalk()
}  // namespace TalkUIHelper

// Parameter of the window with the rewards of a dialogue.
struct TalkRewardData {
    std::vector<int64_t> ID;  // keys of Confexhibit
};

// The scene of a dialogue that has its own (TalkDialogEnum::SceneTalk).
class NormalTalkScene final : public SceneBase {
public:
    NormalTalkScene() : SceneBase(SceneMode::NORMALTALK) {}
    void LoadScene(const std::string& sceneName);

private:
    void OnLoadedScene();
};

}  // namespace QuarinGame
