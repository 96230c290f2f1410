#include "client/services/CommonHelper.h"

#include "client/GameHooks.h"
#include "client/services/LocalizeModule.h"
#include "config/local/GameConst.h"
#include "config/tables/PropTables.h"
#include "engine/kernel/TimeModule.h"
#include "events/UIEvent.h"
#include "events/game/GameSystemEvents.h"
#include "platform/Log.h"
#include "platform/system/Format.h"
#include "platform/system/Services.h"
#include "ui/windows/ControlWidgets.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/GameUIEffect.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

// An OutPutItemView shows one reward in a window. In names, "output" means rewards.
void OutPutItemView::SetVisible(bool visible) const {
    m_icon->SetVisible(visible);
    m_num->SetVisible(visible);
}

namespace CommonHelper {

using namespace Platform;
using namespace EngineCore::EngineCoreEvents;

// Opens the first window of a game: a search for hidden objects, a jigsaw or a comic. Its id tells which.
void OpenEnterGameSceneUI(int64_t sceneId, const Weak<ChapterInfo>& chapter) {
    switch (KindOf(sceneId)) {
        case SceneKind::Jigsaw:
            UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_ENTER_JIGSAW, .Param = sceneId});
            return;
        case SceneKind::ComicPuzzle:  // The player turns and swaps the panels of a comic.
            return GameHooks::Story::OpenComicPuzzle(sceneId);
        case SceneKind::IntroComic:  // a comic that introduces a chapter
            return GameHooks::Story::OpenIntroComic(sceneId);
        case SceneKind::Search:
            break;
    }
    GameHooks::Story::OpenSearchStart(sceneId, chapter);
}

std::string GetOutputIconName(EUNM_BASE_REWARD kind) {
    switch (kind) {
        case EUNM_BASE_REWARD::E_COIN:
            return GameConst::COIN_ICON;
        case EUNM_BASE_REWARD::E_CASH:
            return GameConst::CASH_ICON;
        case EUNM_BASE_REWARD::E_EXP:
            return GameConst::EXP_ICON;
        case EUNM_BASE_REWARD::E_VIT:
            return GameConst::VIT_ICON;
        default:
            return "";
    }
}
std::string GetOutputColorNum(EUNM_BASE_REWARD kind, int32_t amount) {
    constexpr const char* colours[] = {"#ffcb7e", "#92ffb2", "#7cd4ff", "#ffefab"};  // by EUNM_BASE_REWARD
    if (kind >= EUNM_BASE_REWARD::E_INVALID) return "";
    return Format("<color={0}>{1}</color>", {colours[static_cast<int>(kind)], amount});
}

// Shows each reward that isn't 0 in a row of its own, and hides the remaining rows.
void ShowOutput(const std::vector<OutPutItemView>& rows, int32_t exp, int32_t coin, int32_t cash,
                int32_t energy) {
    for (auto& row : rows) row.SetVisible(false);
    auto row = rows.begin();
    for (auto [kind, amount] :
         {std::pair(EUNM_BASE_REWARD::E_EXP, exp), std::pair(EUNM_BASE_REWARD::E_COIN, coin),
          std::pair(EUNM_BASE_REWARD::E_CASH, cash), std::pair(EUNM_BASE_REWARD::E_VIT, energy)}) {
        if (amount == 0 || row == rows.end()) continue;
        row->SetVisible(true);
        row->m_icon->SetSprite(GetOutputIconName(kind));
        row->m_num->SetText(amount);
        ++row;
    }
}

int32_t GetPropExp(int64_t propId, int32_t count) {
    auto* prop = ConfProp::Get(propId);
    return prop && prop->type == ExperienceProp ? count * prop->value : 0;
}

// Starts the animation in which the window of a tab slides in.
void UItween(const Weak<KXGUI::TweenPosition>& tween) {
    constexpr float leftOfScreen = -1571, rightOfScreen = 1564;
    tween->from.x = GameHooks::MainScreen::SlidesInFromLeft() ? leftOfScreen : rightOfScreen;
    tween->ResetAndPlayForward();
}

// Moves the effect to the end of the bar's filled part.
void EffectProgressbarValueSync(const Weak<EngineCore::GameProgressBar>& bar,
                                const Weak<GameUIEffect>& effect) {
    auto corners = bar->FillRectangleWorldConners();
    auto topRight = corners[2], bottomRight = corners[3];
    effect->SetPosition((topRight + bottomRight) / 2.0f);
}
// Plays the effect for this duration (in seconds). Meanwhile it follows the end of the bar's filled part.
void UpdateEffectPosByProgressbar(const Weak<EngineCore::GameProgressBar>& bar,
                                  const Weak<GameUIEffect>& effect, float interval, float duration) {
    auto start = Bind(effect.Get(), [effect] {
        effect->SetVisible(false);  // It may still be playing.
        effect->SetVisible(true);
    });
    auto follow = Bind(effect.Get(), [bar, effect] {
        if (bar) EffectProgressbarValueSync(bar, effect);
    });
    auto end = Bind(effect.Get(), [effect, follow] {
        EngineCore::TimeModule::Instance().RemoveTimeaction(follow);
        effect->SetVisible(false);
    });
    auto& timers = EngineCore::TimeModule::Instance();
    constexpr float startDelay = 0.01f;  // the usual interval: `start` and the first `follow` run together
    timers.SetTimeInterval(follow, interval);
    timers.SetTimeout(end, duration);
    timers.SetTimeout(start, startDelay);
}

void ShowLoading(bool show) {
    if (!show) return UIEvent::HideUIEvent(UIDefine::UI_SYNC_LOADING);
    UIEvent::ShowUIEvent(UIDefine::UI_SYNC_LOADING);
    GameEvents::System_Events::SetLoadingTips(LocalizeModule::GetString("Syncing..."));
}

// Shares a link on the social network. Players invite friends in this way, so the log calls it "invite".
void FBShareLink(const std::string& address, const SafeAction<const std::string&>& onFailure) {
    SocialService::Get().Share(address, [onFailure](const std::string& error) {
        DebugUtil::Log("FACEBOOK: Status = ",
                       error.empty() ? "inviteSuccess" : "inviteError - Check log for details");
        if (!error.empty()) onFailure("FACEBOOK: inviteError Response:\n" + error);
    });
}
void FBLogout() {
    if (SocialService::Get().IsLoggedIn()) SocialService::Get().LogOut();
}

}  // namespace CommonHelper
}  // namespace QuarinGame
