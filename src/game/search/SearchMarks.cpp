#include "game/search/SearchMarks.h"

#include <algorithm>

#include "config/local/GameConst.h"
#include "engine/kernel/TimeModule.h"
#include "events/game/GameStatus.h"
#include "game/scenes/CameraManager.h"
#include "game/scenes/GameCamera.h"
#include "ui/toolkit/CameraUtility.h"
#include "ui/windows/GameUIContainer.h"

namespace QuarinGame::SearchDisplay {

using namespace Platform;
using namespace GameEvents;

void SearchMarks::OnInit() {
    auto hints = Make<GameUIContainer>("HintEffect");
    hints->EnsureSize<HintEffectComponent>(GameConst::MAX_HINT_ITEM_COUNT);
    for (int i = 0; i < hints->ChildCount(); ++i)
        m_hintEffectContainer.push_back(hints->GetChild<HintEffectComponent>(i));
    m_errorTouchEffect->SetEffectPrefabName("UI_dianjishibai.prefab");
    m_errorPunishEffect->SetEffectPrefabName("UI_dianjishibai_02.prefab");
    m_pickMarkEffect->SetEffectPrefabName("UI_xuanzhong02.prefab");
}

void SearchMarks::OnShow(const Value&) {
    for (auto& effect : {m_pickMarkEffect, m_errorTouchEffect, m_errorPunishEffect})
        effect->SetVisible(false);
    m_scanerEffectComponent->SetVisible(false);

    WhileShown(MainGameEvents::OnErrorTouch, Bind<&SearchMarks::OnErrorTouch>(this));
    WhileShown(MainGameEvents::OnPunish, Bind<&SearchMarks::OnPunishHandler>(this));
    WhileShown(MainGameEvents::OnPickedSceneObject, Bind<&SearchMarks::MarkFoundItem>(this));
    WhileShown(MainGameEvents::NotifyHintSceneItemEntityList,
               Bind<&SearchMarks::OnHintingSceneItemEntityList>(this));
    WhileShown(MainGameEvents::ScanAndNotifyHintItems, Bind<&SearchMarks::OnScanAndHintSceneItems>(this));
    WhileShown(MainGameEvents::OnGameStatusChange, Bind<&SearchMarks::OnGameStatusChange>(this));
}
void SearchMarks::OnHide() {
    for (auto& hint : m_hintEffectContainer) hint->EndHint();
}

static void HideEffect(GameUIEffect* effect) { effect->SetVisible(false); }
// Shows the effect for 0.5 s. A second call during this time moves and replays it, but doesn't extend the
// time: the time module ignores a callback that is already waiting.
void SearchMarks::ShowForAMoment(const Weak<GameUIEffect>& effect, const Vec3& at) {
    effect->SetPosition(at);
    effect->SetVisible(false);
    effect->SetVisible(true);
    TimeModule::Instance().SetTimeout(Bind<&HideEffect>(effect.Get()), 0.5f);
}
Vec3 SearchMarks::ToCanvas(const Vec2& touchScreenPoint) const {
    return CameraUtility::ScreenPointInCanvasRectTransform(touchScreenPoint, *gameObject());
}
// Called for each tap that found nothing.
void SearchMarks::OnErrorTouch(float /*timeOfTap*/, const Vec2& touchScreenPoint) {
    ShowForAMoment(m_errorTouchEffect, ToCanvas(touchScreenPoint));
}
// Every sixth such tap costs the player time. Then this is called, too.
void SearchMarks::OnPunishHandler(float /*lostSeconds*/, const Vec2& touchScreenPoint,
                                  float /*secondsLeft*/) {
    ShowForAMoment(m_errorPunishEffect, ToCanvas(touchScreenPoint));
}

// A pause ends the visible hints. Hints that arrive during the pause stay: their time starts after it.
void SearchMarks::OnGameStatusChange(GameStatus status) {
    if (status != GameStatus::PAUSE) return;
    for (auto& hint : m_hintEffectContainer)
        if (hint->Visible()) hint->EndHint();
}

void SearchMarks::MarkFoundItem(Weak<SceneItemEntity> item) {
    for (auto& hint : m_hintEffectContainer) {
        if (hint->Entity() != item) continue;
        bool wasShown = hint->Visible();
        hint->EndHint();
        if (wasShown) return;  // An item that was found with a hint gets no mark.
    }
    ShowForAMoment(m_pickMarkEffect,
                   CameraUtility::WorldPointInCanvasRectTransform(item->EntityPosition(), *gameObject()));
}

// Ends all earlier hints, then places new ones on these items. The caller shows them.
std::vector<Weak<HintEffectComponent>> SearchMarks::GetAvaliableHintEffectComponentList(const Items& items) {
    for (auto& hint : m_hintEffectContainer) hint->EndHint();
    std::vector hints(m_hintEffectContainer.begin(),
                      m_hintEffectContainer.begin() + std::min(items.size(), m_hintEffectContainer.size()));
    for (size_t i = 0; i < hints.size(); ++i) hints[i]->SetHintSceneEntity(items[i]);
    return hints;
}

void SearchMarks::OnHintingSceneItemEntityList(const Items& hintingItemList, bool turnsView) {
    for (auto& hint : GetAvaliableHintEffectComponentList(hintingItemList)) hint->SetVisible(true);
    if (turnsView && !hintingItemList.empty())
        MainGameEvents::TurnViewTo(hintingItemList[0]->EntityPosition());
}

// A light sweeps from left to right in `time` seconds, and shows the hint of each item that it passes.
void SearchMarks::OnScanAndHintSceneItems(float time, int32_t hintNum, bool turnsView) {
    auto items = MainGameEvents::GetSceneItemEntityList(hintNum);  // some that are still to be found
    m_scanerEffectComponent->SetHintEntityComponentList(GetAvaliableHintEffectComponentList(items));
    // Swipes must not turn the camera during the scan.
    if (auto controller = CameraManager::DisableGameCameraController())
        TimeModule::Instance().SetTimeout(
            Bind(controller.Get(), [controller] { controller->SetEnabled(true); }), time + 0.1f);
    if (turnsView && !items.empty()) MainGameEvents::TurnViewTo(items[0]->EntityPosition());
    m_scanerEffectComponent->DoScan(time);
}

}  // namespace QuarinGame::SearchDisplay
