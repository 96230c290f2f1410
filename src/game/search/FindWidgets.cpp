#include "game/search/FindWidgets.h"

#include <algorithm>

#include "client/services/LocalizeModule.h"
#include "config/tables/PropTables.h"
#include "config/tables/SceneTables.h"
#include "engine/kernel/TimeModule.h"
#include "events/game/MainGameEvents.h"
#include "game/scenes/CameraManager.h"
#include "game/search/GameMutilCameraSystem.h"
#include "platform/system/Format.h"
#include "ui/toolkit/CameraUtility.h"

namespace QuarinGame::SearchDisplay {

using namespace Platform;
using namespace EngineCore;

static std::string Reversed(const std::string& text) {
    auto letters = ToCodePoints(text);
    std::reverse(letters.begin(), letters.end());
    return ToUtf8(letters);
}

void FindingItem::OnShow(const Value&) {
    m_itemPickedEffect->SetEffectPrefabName("UI_feizhi_wupinlan.prefab");
    m_itemPickedEffect->SetVisible(false);
}
void FindingItem::SetFindingItemData(const Confexhibit& exhibit, FindingMode mode) {
    auto name = LocalizeModule::GetString(exhibit.name);
    // Despite "Origin", this is the text that is shown, which may be reversed.
    findingItemOriginName = mode == FindingMode::REVERSE_NAME ? Reversed(name) : name;
    m_isReversed = findingItemOriginName != name;
    bool hasName = mode == FindingMode::NORMAL || mode == FindingMode::REVERSE_NAME;
    m_lbItemName->SetText(hasName ? findingItemOriginName : "");
    m_ImgItemBackground->SetSprite(exhibit.isStory == 1 ? "btn_common_2.png" : "btn_common_1.png");
}
void FindingItem::ReverseToNormal() {
    if (!std::exchange(m_isReversed, false)) return;
    auto& name = findingItemOriginName = Reversed(findingItemOriginName);
    // Replaces only the name: the text can also contain the progress, such as "1 / 3".
    m_lbItemName->SetText(m_lbItemName->Text().replace(0, name.size(), name));
}
void FindingItem::OnOneItemMultipleTimeProgressChanged(int32_t foundNum, int32_t totalNum) {
    // Non-breaking spaces keep "1 / 3" on one line.
    m_lbItemName->SetText(
        Format("{0}  {1}\u00a0/\u00a0{2}", {findingItemOriginName, int64_t{foundNum}, int64_t{totalNum}}));
}

void PickedFlyEffectComponent::SetPickedItemIcon(const std::string& icon) {
    m_pickedItemIcon->SetSprite(icon);
    m_pickedItemIcon->SetScale(Vec3(1));
}
void PickedFlyEffectComponent::SetFlyPath(const Vec3& from, const Vec3& to) {
    constexpr float seconds = 1.5f;
    SetEffectPrefabName("UI_feizhi_wupinlan02.prefab");
    SetPosition(from);
    SetVisible(true);
    // A curve whose peak is nearer to its right-hand end, whether the icon flies to the left or to the right.
    Vec3 peak(std::min(from.x, to.x) + 0.66f * std::abs(to.x - from.x), from.y + 50, to.z);
    ValueTween::Path(gameObject()->GetTransform().Get(), {from, peak, to}, seconds)
        .SetEase(Ease::QuadIn)
        .OnComplete(Bind(this, [this] {
            SetVisible(false);
            OnFlyEffectPlayFinished();
        }));
    auto* image = m_pickedItemIcon->gameObject()->GetTransform().Get();
    ValueTween::Scale(image, Vec3(1.5f), 0.2f * seconds)
        .Then(ValueTween::Scale(image, Vec3(0.3f), 0.8f * seconds));
}

void RandomDropComponent::SetRandomDropItem(const std::vector<int64_t>& dropItemList,
                                            const Vec3& pickedPosition) {
    static const Vec2 targets[] = {{-100, 0}, {100, 0}, {100, 20}, {100, -20}};  // relative to the found item
    constexpr float hideAfterSeconds = 10;  // Then the HUD can reuse this widget. The icons hide earlier.
    SetPosition(pickedPosition);
    SetVisible(true);
    for (size_t i = 0; i < std::min(dropItemList.size(), m_randomItemList.size()); ++i)
        if (auto* prop = ConfProp::Get(dropItemList[i]))
            m_randomItemList[i]->DoEffect(targets[i], prop->icon);
    TimeModule::Instance().SetTimeout(Bind(this, [this] { SetVisible(false); }), hideAfterSeconds);
}
void RandomDropComponent::RandomItemComponent::DoEffect(const Vec2& target, const std::string& dropItemIcon) {
    SetSprite(dropItemIcon);
    Widget()->SetAnchoredPosition({0, 0});
    SetVisible(true);
    constexpr float height = 30, jumpSeconds = 0.5f, shownSeconds = 5;
    auto hideLater = [this] {
        TimeModule::Instance().SetTimeout(Bind(this, [this] { SetVisible(false); }), shownSeconds);
    };
    ValueTween::Jump(Widget().Get(), target, height, jumpSeconds).OnComplete(Bind(this, hideLater));
}

void HintEffectComponent::SetHintSceneEntity(const Weak<SceneItemEntity>& item) {
    m_hintSceneItemEntity = item;
    ForceUpdate();
}
void HintEffectComponent::EndHint() {
    m_hintSceneItemEntity = {};
    SetVisible(false);
}
void HintEffectComponent::OnShow(const Value& param) {
    GameUIEffect::OnShow(param);
    constexpr float IntervalTime = 4;  // how long the hint is shown, in seconds
    m_secondsLeft = IntervalTime;
    // This event is raised in each frame, except during pauses.
    WhileShown(GameEvents::MainGameEvents::OnGameTimeTick, Bind(this, [this] {
                   m_secondsLeft -= TimeModule::GameRealTime().DeltaTime();
                   if (m_secondsLeft <= 0) EndHint();
               }));
}
// Runs in each frame, also before the hint is shown. Keeps the hint on the item when the camera moves.
void HintEffectComponent::ForceUpdate() {
    if (!m_hintSceneItemEntity) return;
    constexpr Vec3 offScreen(1e5f, 0, 0);
    // If a closed door hides the item, the hint is on the door.
    Vec3 point = GameMutilCameraSystem::HintPositionFor(m_hintSceneItemEntity->EntityPosition());
    auto camera = Camera::Main();
    // Points behind the camera would be projected onto the screen, too.
    bool isBehindCamera = camera && camera->WorldToScreen(point).z < 0;
    SetPosition(isBehindCamera ? offScreen
                               : CameraUtility::WorldPointInCanvasRectTransform(point, *gameObject()));
}

void ScanerEffectComponent::DoScan(float scanTime) {
    SetVisible(false);  // ends the previous scan
    SetVisible(true);
    // The sweep ends at the right edge of the screen.
    float worldRight = CameraManager::UICamera()->ScreenToWorld({Camera::screenSize, 0}).x;
    float localRight = gameObject()->Parent()->GetTransform()->ToLocal({worldRight, 0, 0}).x;
    m_sweep = ValueTween::MoveLocalX(gameObject()->GetTransform().Get(), localRight, scanTime);
    m_sweep.SetEase(Ease::Linear)
        .OnStep(Bind<&ScanerEffectComponent::OnStep>(this))
        .OnComplete(Bind(this, [this] { SetVisible(false); }));
}
void ScanerEffectComponent::OnHide() {
    GameUIEffect::OnHide();
    m_sweep.Kill();
    Widget()->SetAnchoredPosition({0, 0});
}
// Shows the hints that the sweep has passed.
void ScanerEffectComponent::OnStep() {
    for (auto& hint : m_HintEffectComponentList)
        if (hint->Entity() && !hint->Visible() && hint->Position().x < Position().x) hint->SetVisible(true);
}

}  // namespace QuarinGame::SearchDisplay
