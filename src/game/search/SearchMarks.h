#pragma once
#include <optional>
#include <vector>

#include "events/game/MainGameEvents.h"
#include "game/search/FindWidgets.h"

namespace QuarinGame {

class GameCamera;

namespace SearchDisplay {

// What appears over the room where something happened or should be looked for: misses and what they cost,
// finds, hints, and the scan that uncovers them.
class SearchMarks final : public GameUIComponent {
    using Items = GameEvents::MainGameEvents::Items;

    void OnInit() override;
    void OnShow(const Value&) override;
    void OnHide() override;

    static void Mark(const Weak<GameUIEffect>& effect, const Vec3& at);
    Vec3 OnCanvas(const Vec2& touchScreenPoint) const;
    void OnErrorTouch(float errorTime, const Vec2& touchScreenPoint);
    void OnPunishHandler(float punish, const Vec2& touchScreenPoint, float remainTime);
    void MarkFind(Weak<SceneItemEntity> item);
    void OnGameStatusChange(GameStatus status);

    void OnHintingSceneItemEntityList(const Items& hintingItemList, bool turnsView);
    std::vector<Weak<HintEffectComponent>> GetAvaliableHintEffectComponentList(const Items& items);
    void BringOneIntoSight(const Items& items);  // unless one is
    bool IsInSight(const SceneItemEntity& item) const;
    void EndHints();

    struct Scan {
        float seconds = 0;
        int32_t count = 0;
        bool turnsView = false;
    };
    void OnScanAndHintSceneItems(float time, int32_t hintNum, bool turnsView);
    void BeginScan();
    Items ToBeScanned() const;
    void TurnToWhatIsCovered();
    void Sweep();
    void OnScanned();

    Weak<GameUIEffect> m_pickMarkEffect = Make<GameUIEffect>("PickedMarkEffect"),
                       m_errorTouchEffect = Make<GameUIEffect>("UI_dianjishibai"),
                       m_errorPunishEffect = Make<GameUIEffect>("UI_pickerrorpunishEffect");
    Weak<ScanerEffectComponent> m_scanerEffectComponent = Make<ScanerEffectComponent>("UI_tancebo");
    std::vector<Weak<HintEffectComponent>> m_hintEffectContainer;
    std::optional<Scan> m_scan;     // until its wave has crossed the picture
    Weak<GameCamera> m_heldCamera;  // stands still while it is scanned
};

}  // namespace SearchDisplay
}  // namespace QuarinGame
