#pragma once
#include <cstdint>

#include "game/scenes/SceneBase.h"

namespace QuarinGame {

enum class TalkDialogEnum {
    NormalTalk,  // over whatever is there
    SceneTalk,   // in a scene of its own
};

namespace TalkUIHelper {
void OnStartTalk(int64_t id, TalkDialogEnum talkEnum = TalkDialogEnum::SceneTalk);
void OnStartTalkUI(int64_t id);
}  // namespace TalkUIHelper

// What a dialogue has brought, for the window that shows it.
struct TalkRewardData {
    std::vector<int64_t> ID;  // of exhibits
};

// Where people talk.
class NormalTalkScene final : public SceneBase {
public:
    NormalTalkScene() : SceneBase(SceneMode::NORMALTALK) {}
    void LoadScene(const std::string& sceneName);

private:
    void OnLoadedScene();
};

}  // namespace QuarinGame
