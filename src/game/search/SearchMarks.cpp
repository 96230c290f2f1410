#include "game/search/SearchMarks.h"

#include <algorithm>
#include <limits>

#include "config/local/GameConst.h"
#include "engine/kernel/TimeModule.h"
#include "events/game/GameStatus.h"
#include "game/scenes/CameraManager.h"
#include "game/scenes/GameCamera.h"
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
        m_hintEffectContainer.push_back(hints->GetChild<HintEffectComponent>(i));
    m_errorTouchEffect->SetEffectPrefabName("UI_dianjishibai.prefab");
    m_errorPunishEffect->SetEffectPrefabName("UI_dianjishibai_02.prefab");
    m_pickMarkEffect->SetEffectPrefabName("UI_xuanzhong02.prefab");
}

void SearchMarks::OnShow(const Value&) {
    for (auto& effect : {m_pickMarkEffect, m_errorTouchEffect, m_errorPunishEffect})
        effect->SetVisible(false);
    m_scanerEffectComponent->SetVisible(false);

    using namespace MainGameEvents;
    WhileShown(MainGameEvents::OnErrorTouch, Bind<&SearchMarks::OnErrorTouch>(this));
    WhileShown(OnPunish, Bind<&SearchMarks::OnPunishHandler>(this));
    WhileShown(OnPickedSceneObject, Bind<&SearchMarks::MarkFind>(this));
    WhileShown(NotifyHintSceneItemEntityList, Bind<&SearchMarks::OnHintingSceneItemEntityList>(this));
    WhileShown(ScanAndNotifyHintItems, Bind<&SearchMarks::OnScanAndHintSceneItems>(this));
    WhileShown(MainGameEvents::OnGameStatusChange, Bind<&SearchMarks::OnGameStatusChange>(this));
}
void SearchMarks::OnHide() {
    EndHints();
    m_scan = {};
}

static void TakeAway(GameUIEffect* mark) { mark->SetVisible(false); }
// One that is moved meanwhile stays no longer, and takes nothing from the next one.
void SearchMarks::Mark(const Weak<GameUIEffect>& effect, const Vec3& at) {
    effect->SetPosition(at);
    effect->SetVisible(false);
    effect->SetVisible(true);
    TimeModule::Instance().SetTimeout(Bind<&TakeAway>(effect.Get()), 0.5f);
}
Vec3 SearchMarks::OnCanvas(const Vec2& touchScreenPoint) const {
    return CameraUtility::ScreenPointInCanvasRectTransform(touchScreenPoint, *gameObject());
}
void SearchMarks::OnErrorTouch(float, const Vec2& touchScreenPoint) {
    Mark(m_errorTouchEffect, OnCanvas(touchScreenPoint));
}
void SearchMarks::OnPunishHandler(float, const Vec2& touchScreenPoint, float) {
    Mark(m_errorPunishEffect, OnCanvas(touchScreenPoint));
}

// A pause costs nobody what he has asked for: hints and a scan begin anew after it.
void SearchMarks::OnGameStatusChange(GameStatus status) {
    if (status == GameStatus::PAUSE)
        for (auto& hint : m_hintEffectContainer) hint->SetVisible(false);
    if (status != GameStatus::GAMING) return;
    for (auto& hint : m_hintEffectContainer) hint->SetVisible(bool(hint->Entity()));
    if (m_scan) BeginScan();
}

void SearchMarks::MarkFind(Weak<SceneItemEntity> item) {
    using namespace MainGameEvents;
    // The last one may be an officer's. Without it nobody would know why the search is over.
    bool isLast = GetFoundTaskItemEntityList().size() == GetSceneTaskItemEntityList().size();
    if (isLast) BringIntoView(item->EntityPosition());
    auto hint = std::find_if(m_hintEffectContainer.begin(), m_hintEffectContainer.end(),
                             [&](auto& h) { return h->Entity() == item; });
    bool isPointedAt = hint != m_hintEffectContainer.end() && (*hint)->Visible();
    if (hint != m_hintEffectContainer.end()) (*hint)->EndHint();
    if (!isPointedAt)
        Mark(m_pickMarkEffect,
             CameraUtility::WorldPointInCanvasRectTransform(item->EntityPosition(), *gameObject()));
}

void SearchMarks::OnHintingSceneItemEntityList(const Items& hintingItemList, bool turnsView) {
    if (turnsView)
        for (auto& item : hintingItemList) MainGameEvents::BringIntoView(item->EntityPosition());
    for (auto& hint : GetAvaliableHintEffectComponentList(hintingItemList)) hint->SetVisible(true);
    if (turnsView) BringOneIntoSight(hintingItemList);
}
void SearchMarks::BringOneIntoSight(const Items& items) {
    auto isInSight = [this](auto& item) { return IsInSight(*item); };
    if (items.empty() || std::any_of(items.begin(), items.end(), isInSight)) return;
    auto place = WhereToPoint(items[0]->EntityPosition());
    if (m_scan && m_heldCamera)  // an officer's: he waits
        m_heldCamera->LookAt(place);
    else
        CameraManager::LookAt(place);
}
// They are still to be shown. Those before stay: no officer takes away what was paid for.
std::vector<Weak<HintEffectComponent>> SearchMarks::GetAvaliableHintEffectComponentList(const Items& items) {
    auto hintAt = [this](const Weak<SceneItemEntity>& item) {
        return std::find_if(m_hintEffectContainer.begin(), m_hintEffectContainer.end(),
                            [&](auto& hint) { return hint->Entity() == item; });
    };
    std::vector<Weak<HintEffectComponent>> placed;
    for (auto& item : items) {
        auto hint = hintAt(item);
        if (hint == m_hintEffectContainer.end()) hint = hintAt({});
        if (hint == m_hintEffectContainer.end()) break;
        (*hint)->EndHint();
        (*hint)->SetHintSceneEntity(item);
        placed.push_back(*hint);
    }
    return placed;
}
// Whether one sees all of a mark on it.
bool SearchMarks::IsInSight(const SceneItemEntity& item) const {
    auto mark = GameCamera::MarkOn(WhereToPoint(item.EntityPosition()));
    return std::all_of(mark.begin(), mark.end(), [this](const Vec2& at) {
        auto hits = EventSystem::HitsAt(at);
        return Rectangle{0, 0, Camera::screenSize.x, Camera::screenSize.y}.Contains(at) &&
               std::none_of(hits.begin(), hits.end(),
                            [this](auto& hit) { return hit.object->IsBelow(gameObject().Get()); });
    });
}
void SearchMarks::EndHints() {
    for (auto& hint : m_hintEffectContainer) hint->EndHint();
}

// In shares of the screen; far when it lies behind the player.
static float FromTheMiddle(const SceneItemEntity& item) {
    Vec3 at = CameraManager::MainCamera()->WorldToScreen(item.EntityPosition());
    Vec2 aside = glm::abs(Vec2(at) / Camera::screenSize - 0.5f);
    return at.z > 0 ? std::max(aside.x, aside.y) : std::numeric_limits<float>::max();
}
void SearchMarks::OnScanAndHintSceneItems(float time, int32_t hintNum, bool turnsView) {
    if (m_scan && !turnsView) return;  // an officer doesn't spoil the one that runs
    m_scan = {time, hintNum, turnsView};
    BeginScan();
}
// One hears what one sees. So whoever has asked for it first steps back to where the search began.
void SearchMarks::BeginScan() {
    m_scanerEffectComponent->SetVisible(false);  // the one before
    if (m_scan->turnsView)
        for (auto& item : MainGameEvents::GetCurrentFindingEntities())
            MainGameEvents::BringIntoView(item->EntityPosition());
    if (auto view = CameraManager::HoldGameCamera()) m_heldCamera = view;
    if (m_scan->turnsView && m_heldCamera)
        m_heldCamera->StepBack().OnComplete(Bind<&SearchMarks::TurnToWhatIsCovered>(this));
    else
        Sweep();
}
// What lies openly comes before what the list or the tools may cover.
SearchMarks::Items SearchMarks::ToBeScanned() const {
    auto items = MainGameEvents::GetCurrentFindingEntities();
    auto isNearerToTheMiddle = [](auto& a, auto& b) { return FromTheMiddle(*a) < FromTheMiddle(*b); };
    std::sort(items.begin(), items.end(), isNearerToTheMiddle);
    items.resize(std::min(items.size(), static_cast<size_t>(std::max(m_scan->count, 0))));
    return items;
}
void SearchMarks::TurnToWhatIsCovered() {
    if (!m_scan) return;
    auto items = ToBeScanned();
    auto covered = std::find_if(items.begin(), items.end(), [this](auto& item) { return !IsInSight(*item); });
    if (covered == items.end()) return Sweep();
    auto place = WhereToPoint((*covered)->EntityPosition());
    m_heldCamera->LookAt(place).OnComplete(Bind<&SearchMarks::Sweep>(this));
}
void SearchMarks::Sweep() {
    if (!m_scan) return;
    m_scanerEffectComponent->SetHintEntityComponentList(GetAvaliableHintEffectComponentList(ToBeScanned()));
    m_scanerEffectComponent->DoScan(m_scan->seconds, Bind<&SearchMarks::OnScanned>(this));
}
void SearchMarks::OnScanned() {
    if (!m_scanerEffectComponent->gameObject()->IsActive()) return;  // nobody has seen it
    m_scan = {};
    if (m_heldCamera) m_heldCamera->SetEnabled(true);
}

}  // namespace QuarinGame::SearchDisplay
