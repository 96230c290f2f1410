#include "game/story/TalkUIHelper.h"

#include "client/services/Analytics.h"
#include "config/tables/StoryTables.h"
#include "events/ResourceEvent.h"
#include "events/UIEvent.h"
#include "events/game/LoadingEvents.h"
#include "events/game/SceneEvents.h"
#include "game/scenes/CameraManager.h"
#include "platform/Log.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace EngineCore::EngineCoreEvents;
using Platform::Bind;

void TalkUIHelper::OnStartTalk(int64_t id, TalkDialogEnum talkEnum) {
    LogEvent(UBSEventKeyName::dialogue_star, {}, UBSParams{{UBSParamKeyName::ContentID, id}});
    auto* chat = ConfChat::Get(id);
    if (!chat) return DebugUtil::LogError("talk id not exits : ", id);
    // Look for a line before the dialogue's scene replaces the current one.
    if (ConfChatItem firstLine; !ConfChatItem::GetConfig("chatId", id, firstLine))
        return DebugUtil::LogError("talk has no lines : ", id);
    // SceneTalk: the dialogue has a scene of its own. SceneModule loads it, as a NormalTalkScene.
    if (talkEnum == TalkDialogEnum::SceneTalk) GameEvents::SceneEvents::OnEnterTalkScene(chat->sceanid);
    OnStartTalkUI(id);
}

void TalkUIHelper::OnStartTalkUI(int64_t id) {
    // Hides the main screen, its top bar, and the tutorial's icon over a building.
    for (auto* window : {UIDefine::UI_GAMEENTRY, UIDefine::UI_BANNER, UIDefine::UI_BUILD_TOP})
        UIEvent::HideUIEvent(window);
    UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_SCENETALK, .Param = id});
}

void NormalTalkScene::LoadScene(const std::string& sceneName) {
    ResourceEvent::LoadAdditiveScene(sceneName, Bind<&NormalTalkScene::OnLoadedScene>(this));
}

void NormalTalkScene::OnLoadedScene() {
    // Stage 1 loads the scene. The loading screen also waits for stage 2, the pictures of the dialogue.
    GameEvents::UIEvents::UI_Loading_Event::OnLoadingState(/*stage=*/1, /*done=*/true);
    CameraManager::ResetMainCamera();
    GameEvents::SceneEvents::OnEnterScene();
}

}  // namespace QuarinGame
