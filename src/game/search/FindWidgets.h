#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "config/data/PlayMode.h"
#include "game/scenes/Entities.h"
#include "platform/ValueTween.h"
#include "ui/windows/BasicWidgets.h"
#include "ui/windows/GameUIEffect.h"

namespace QuarinGame {

struct Confexhibit;

// Widgets of the search HUD.
namespace SearchDisplay {

using namespace EngineCore;

// A slot that shows the name of an item to find.
class FindingItem final : public GameUIComponent {
public:
    std::string EntityId;  // of the item; empty after it was found

    // Shows the item's name for NORMAL, the name written backwards for REVERSE_NAME, and no text otherwise.
    void SetFindingItemData(const Confexhibit& exhibit, FindingMode mode);
    bool IsReversed() const { return m_isReversed; }
    void ReverseToNormal();  // writes the name forwards; has no effect if it already is
    // Shows the progress behind the name, such as "1 / 3". For searches in which all items look the same.
    void OnOneItemMultipleTimeProgressChanged(int32_t foundNum, int32_t totalNum);
    void PlayNewItemEffect() { m_itemPickedEffect->SetVisible(true); }

private:
    void OnShow(const Value&) override;

    Weak<GameLabel> m_lbItemName = Make<GameLabel>("Text");
    Weak<GameImage> m_ImgItemBackground = Make<GameImage>("Image");
    // Despite its name, this is the effect for a new item in the slot.
    Weak<GameUIEffect> m_itemPickedEffect = Make<GameUIEffect>("UI_feizhi_wupinlan");
    std::string findingItemOriginName;  // the shown name without the progress; backwards if m_isReversed
    bool m_isReversed = false;
};

// The icon of a found item, which flies to the item's slot.
class PickedFlyEffectComponent final : public GameUIEffect {
public:
    SafeAction<> OnFlyEffectPlayFinished;
    void SetPickedItemIcon(const std::string& icon);
    void SetFlyPath(const Vec3& from, const Vec3& to);  // starts the flight; in canvas coordinates

private:
    Weak<GameImage> m_pickedItemIcon = Make<GameImage>("Image");
};

// Up to four dropped props that jump out of a found item.
class RandomDropComponent final : public GameUIComponent {
public:
    class RandomItemComponent final : public GameImage {
    public:
        // The icon jumps from the found item to `target`, which is relative to the item.
        void DoEffect(const Vec2& target, const std::string& dropItemIcon);
    };
    // Shows the props with these ids. The position is that of the found item on the canvas.
    void SetRandomDropItem(const std::vector<int64_t>& dropItemList, const Vec3& pickedPosition);

private:
    std::vector<Weak<RandomItemComponent>> m_randomItemList{
        Make<RandomItemComponent>("random_item:Image_1"), Make<RandomItemComponent>("random_item:Image_2"),
        Make<RandomItemComponent>("random_item:Image_3"), Make<RandomItemComponent>("random_item:Image_4")};
};

// A hint: marks an item for some seconds, not counting pauses. It follows the item when the camera moves.
class HintEffectComponent final : public GameUIEffect {
public:
    // Places the hint on the item. SetVisible() then shows it.
    void SetHintSceneEntity(const Weak<SceneItemEntity>& item);
    void EndHint();
    Weak<SceneItemEntity> Entity() const { return m_hintSceneItemEntity; }

private:
    void OnInit() override { SetEffectPrefabName("UI_xunzhao02.prefab"); }
    void OnShow(const Value& param) override;
    void ForceUpdate() override;  // moves the hint to the item, in each frame

    Weak<SceneItemEntity> m_hintSceneItemEntity;
    float m_secondsLeft = 0;
};

// The effect of a scan: sweeps over the screen from left to right and shows each hint that it passes.
class ScanerEffectComponent final : public GameUIEffect {
public:
    void SetHintEntityComponentList(std::vector<Weak<HintEffectComponent>> hints) {
        m_HintEffectComponentList = std::move(hints);
    }
    void DoScan(float scanTime);  // in seconds

private:
    void OnInit() override { SetEffectPrefabName("UI_tancebo.prefab"); }
    void OnHide() override;
    void OnStep();

    Platform::ValueTween m_sweep;
    std::vector<Weak<HintEffectComponent>> m_HintEffectComponentList;
};

}  // namespace SearchDisplay
}  // namespace QuarinGame
