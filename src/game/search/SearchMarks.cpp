#include "game/search/SearchMarks.h"

#include <algorithm>

#include "config/local/GameConst.h"
#include "engine/kernel/TimeModule.h"
#include "events/game/GameStatus.h"
#include "game/search/CameraManager.h"
#include "game/search/GameCamera.h"
#include "platform/pointer/PointerEvent.h"
#include "ui/toolkit/CameraUtility.h"
#include "ui/windows/GameUIContainer.h"

namespace QuarinGame::SearchDisplay {

using namespace Platform;
using namespace GameEvents;

void SearchMarks::OnInit() {
    auto hints = Make<GameUIContainer>("HintEffect");
    hints->EnsureSize<HintEffectComponent>(GameConst::MAX_HINT_ITEM_COUNT);
    for (int i = 0; i < hints->ChildCount(); ++i)
        m_hintEffects.push_back(hints->GetChild<HintEffectComponent>(i));
    m_errorTouchEffect->SetEffectPrefabName("UI_dianjishibai.prefab");
    m_errorPunishEffect->SetEffectPrefabName("UI_dianjishibai_02.prefab");
    m_pickMarkEffect->SetEffectPrefabName("UI_xuanzhong02.prefab");
}

void SearchMarks::OnShow(const Value&) {
    for (auto& effect : {m_pickMarkEffect, m_errorTouchEffect, m_errorPunishEffect})
        effect->SetVisible(false);
    m_scanerEffectComponent->SetVisible(false);

    using namespace MainGameEvents;
    auto onCanvas = [this](const Vec2& touched) {
        return CameraUtility::ScreenPointInCanvasRectTransform(touched, *gameObject());
    };
    WhileShown(OnErrorTouch, Bind(this, [=, this](float, const Vec2& touched) {
                   Mark(m_errorTouchEffect, onCanvas(touched));
               }));
    WhileShown(OnPunish, Bind(this, [=, this](float, const Vec2& touched, float) {
                   Mark(m_errorPunishEffect, onCanvas(touched));
               }));
    WhileShown(OnPickedSceneObject, Bind<&SearchMarks::MarkFind>(this));
    WhileShown(
        NotifyHintSceneItemEntityList, Bind(this, [this](const Items& items, bool turnsView) {
            for (auto& hint : PlaceHints(items, turnsView)) hint->SetVisible(true);
            if (turnsView && !items.empty() &&
                std::none_of(items.begin(), items.end(), [this](auto& item) { return IsInSight(*item); }))
                CameraManager::LookAt(items[0]->EntityPosition());
        }));
    WhileShown(ScanAndNotifyHintItems, Bind<&SearchMarks::Scan>(this));
    WhileShown(OnGameStatusChange, Bind(this, [this](GameStatus status) {
                   if (status == GameStatus::PAUSE) EndHints();
               }));
}

void SearchMarks::OnHide() {
    EndHints();
    TimeModule::Instance().RemoveTimeaction(Bind<&SearchMarks::LetLookAround>(this));
}

void SearchMarks::Mark(const Weak<GameUIEffect>& effect, const Vec3& at) {
    effect->SetPosition(at);
    effect->SetVisible(false);
    effect->SetVisible(true);
    auto hide = [effect] { effect->SetVisible(false); };
    TimeModule::Instance().SetTimeout(Bind(effect.Get(), hide), 0.5f);
}

void SearchMarks::MarkFind(Weak<SceneItemEntity> item) {
    auto hint = std::find_if(m_hintEffects.begin(), m_hintEffects.end(),
                             [&](auto& h) { return h->Visible() && h->Entity() == item; });
    if (hint != m_hintEffects.end())
        (*hint)->EndHint();
    else
        Mark(m_pickMarkEffect,
             CameraUtility::WorldPointInCanvasRectTransform(item->EntityPosition(), *gameObject()));
}

// In place of those before; they are still to be shown.
std::vector<Weak<HintEffectComponent>> SearchMarks::PlaceHints(const Items& items, bool turnsView) {
    EndHints();
    std::vector<Weak<HintEffectComponent>> placed(
        m_hintEffects.begin(),
        m_hintEffects.begin() + static_cast<ptrdiff_t>(std::min(items.size(), m_hintEffects.size())));
    for (size_t i = 0; i < placed.size(); ++i) {
        if (turnsView) MainGameEvents::BringIntoView(items[i]->EntityPosition());
        placed[i]->SetHintSceneEntity(items[i]);
    }
    return placed;
}
// Whether one sees a mark on it.
bool SearchMarks::IsInSight(const SceneItemEntity& item) const {
    Vec2 at(CameraManager::MainCamera()->WorldToScreen(item.EntityPosition()));
    auto hits = EventSystem::HitsAt(at);
    return Rectangle{0, 0, Camera::screenSize.x, Camera::screenSize.y}.Contains(at) &&
           std::none_of(hits.begin(), hits.end(),
                        [this](auto& hit) { return hit.object->IsBelow(gameObject().Get()); });
}
void SearchMarks::EndHints() {
    for (auto& hint : m_hintEffects) hint->EndHint();
}

void SearchMarks::Scan(float seconds, int32_t count, bool turnsView) {
    auto hints = PlaceHints(MainGameEvents::GetSceneItemEntityList(count), turnsView);
    if (auto held = CameraManager::HoldGameCamera()) {
        m_heldCamera = held;
        TimeModule::Instance().SetTimeout(Bind<&SearchMarks::LetLookAround>(this), seconds + 0.1f);
    }
    m_scanerEffectComponent->DoScan(seconds, hints);
}
void SearchMarks::LetLookAround() {
    if (m_heldCamera) m_heldCamera->SetEnabled(true);
}

}  // namespace QuarinGame::SearchDisplay
