#pragma once
#include <vector>

#include "events/game/MainGameEvents.h"
#include "game/search/FindWidgets.h"

namespace QuarinGame {

namespace SearchDisplay {

// The part of the HUD that marks places in the scene: finds, misses, penalties and hints, and the scan that
// shows hints one after the other.
class SearchMarks final : public GameUIComponent {
    using Items = GameEvents::MainGameEvents::Items;

    void OnInit() override;
    void OnShow(const Value&) override;
    void OnHide() override;

    static void ShowForAMoment(const Weak<GameUIEffect>& effect, const Vec3& at);
    Vec3 ToCanvas(const Vec2& touchScreenPoint) const;  // converts a screen point to canvas coordinates
    void OnErrorTouch(float errorTime, const Vec2& touchScreenPoint);
    void OnPunishHandler(float punish, const Vec2& touchScreenPoint, float remainTime);
    void MarkFind(Weak<SceneItemEntity> item);
    void OnGameStatusChange(GameStatus status);

    // Places hidden marks on these items and ends all earlier ones.
    std::vector<Weak<HintEffectComponent>> GetAvaliableHintEffectComponentList(const Items& items);
    void OnHintingSceneItemEntityList(const Items& hintingItemList, bool turnsView);
    void OnScanAndHintSceneItems(float time, int32_t hintNum, bool turnsView);  // time in seconds

    Weak<GameUIEffect> m_pickMarkEffect = Make<GameUIEffect>("PickedMarkEffect"),
                       m_errorTouchEffect = Make<GameUIEffect>("UI_dianjishibai"),
                       m_errorPunishEffect = Make<GameUIEffect>("UI_pickerrorpunishEffect");
    Weak<ScanerEffectComponent> m_scanerEffectComponent = Make<ScanerEffectComponent>("UI_tancebo");
    std::vector<Weak<HintEffectComponent>> m_hintEffectContainer;
};

}  // namespace SearchDisplay
}  // namespace QuarinGame
