#pragma once
#include <vector>

#include "events/game/MainGameEvents.h"
#include "game/search/FindWidgets.h"

namespace QuarinGame {

namespace SearchDisplay {

// The part of the HUD that shows marks over the scene. These are effects where the player has found an item
// or tapped on nothing, and on items that a hint reveals. A scan sweeps over the screen and shows hints one
// after the other.
class SearchMarks final : public GameUIComponent {
    using Items = GameEvents::MainGameEvents::Items;

    void OnInit() override;
    void OnShow(const Value&) override;
    void OnHide() override;

    // Shows an effect for half a second. The position is in canvas coordinates.
    static void ShowForAMoment(const Weak<GameUIEffect>& effect, const Vec3& at);
    Vec3 ToCanvas(const Vec2& touchScreenPoint) const;  // converts a screen point to canvas coordinates
    void OnErrorTouch(float errorTime, const Vec2& touchScreenPoint);  // for a tap that found nothing
    // Every sixth such tap costs the player time. Then this is called, too. punish: the time in seconds.
    void OnPunishHandler(float punish, const Vec2& touchScreenPoint, float remainTime);
    void MarkFoundItem(Weak<SceneItemEntity> item);
    void OnGameStatusChange(GameStatus status);

    // Ends all earlier hints, then places new ones on these items. The caller shows them.
    std::vector<Weak<HintEffectComponent>> GetAvaliableHintEffectComponentList(const Items& items);
    // turnsView: whether the camera turns to the first item.
    void OnHintingSceneItemEntityList(const Items& hintingItemList, bool turnsView);
    // Starts a scan that takes this time, in seconds, and shows hintNum hints.
    void OnScanAndHintSceneItems(float time, int32_t hintNum, bool turnsView);

    Weak<GameUIEffect> m_pickMarkEffect = Make<GameUIEffect>("PickedMarkEffect"),
                       m_errorTouchEffect = Make<GameUIEffect>("UI_dianjishibai"),
                       m_errorPunishEffect = Make<GameUIEffect>("UI_pickerrorpunishEffect");
    Weak<ScanerEffectComponent> m_scanerEffectComponent = Make<ScanerEffectComponent>("UI_tancebo");
    std::vector<Weak<HintEffectComponent>> m_hintEffectContainer;
};

}  // namespace SearchDisplay
}  // namespace QuarinGame
