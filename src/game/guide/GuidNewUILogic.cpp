#include "events/game/GuidEvents.h"
#include "game/guide/GuidCoverage.h"
#include "game/guide/GuidNewEffectSystem.h"
#include "game/guide/GuidNewMaskSystem.h"
#include "game/guide/GuidNewTalkComponent.h"
#include "platform/Clock.h"
#include "ui/toolkit/Helpers.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using Platform::Bind;
using Platform::Clock;
namespace Guid = GameEvents::UI_Guid_Event;

namespace {

// The overlay window of the tutorial ("guide").
class GuidNewUILogic final : public UILogicBase {
    Weak<GameUIComponent> m_all = Make<GameUIComponent>("all");
    // The layers in m_all, from back to front. m_uiMask is invisible and blocks touches on the game. The mask
    // is dark, with holes over what to tap. m_maskEvent is invisible and blocks touches on the mask.
    Weak<GameImage> m_uiMask = Make<GameImage>("maskBG");
    Weak<GuidNewMaskSystem> m_maskSystem = Make<GuidNewMaskSystem>("guid:mask");
    Weak<GuidNewEffectSystem> m_effectSystem = Make<GuidNewEffectSystem>("guid:art");
    Weak<GameImage> m_maskEvent = Make<GameImage>("guid:maskEvent");
    Weak<GuidNewTalkComponent> m_talkComponent = Make<GuidNewTalkComponent>("talk");

public:
    GuidNewUILogic() { NeedUpdateByFrame = true; }

private:
    void OnInit() override {
        AutoDestroy = false;
        m_maskSystem->AddClickCallBackPosition(
            Bind(this, [this](const Weak<SceneObject>&, const Vec2& screen) { m_pressPosition = screen; }));
        m_maskSystem->AddClickCallBack(Bind(this, [this] { m_maskSystem->OnMaskClick(m_pressPosition); }));
        m_uiMask->AddLongPressCallBack(Bind<&GuidNewUILogic::MaskPressDownCallBack>(this));
        m_uiMask->AddLongPressEndCallBack(Bind<&GuidNewUILogic::MaskPressUpCallBack>(this));
        m_uiMask->AddClickCallBack(Bind(this, [] { Guid::OnTalkClick(); }));
    }

    void OnShow(const Value&) override {
        WhileShown(Guid::OnShowMask, Bind<&GuidNewUILogic::OnShowMask>(this));
        // The holes are open, so allow touches on the mask.
        WhileShown(Guid::OnMaskTickComplete, Bind(this, [this] { m_maskEvent->SetVisible(false); }));
        // With false, OnEnableClick blocks touches on the mask and everything behind it, and OnUIEnableClick
        // only those on the game. OnMaskEnableClick(false) lets touches pass through the mask.
        WhileShown(Guid::OnEnableClick,
                   Bind(this, [this](bool enable) { m_maskEvent->SetVisible(!enable); }));
        WhileShown(Guid::OnUIEnableClick, Bind<&GuidNewUILogic::OnUIEnableClick>(this));
        Guid::OnGetUIMaskStatus = Bind(this, [this] { return UIMaskStatus; });
        WhileShown(Guid::OnMaskEnableClick,
                   Bind(this, [this](bool enable) { m_maskSystem->SetEnableClick(enable); }));
        WhileShown(Guid::OnTalkEvent, Bind<&GuidNewUILogic::OnTalkEvent>(this));
        // Raised to hide the talk. Then m_uiMask must go, too, unless a step blocks touches on the game.
        WhileShown(Guid::OnMaskTalkVisible, Bind(this, [this] {
                       if (!UIMaskStatus) m_uiMask->SetVisible(false);
                   }));
        WhileShown(Guid::OnClearGuid, Bind<&GuidNewUILogic::OnClearGuid>(this));
    }

    // Hides the overlay while other windows cover the button to tap, or the game if there is no such button.
    void Update() override {
        bool isUncovered = m_maskSystem->IsTargetInFront().value_or(GuidTools::IsGameUncovered());
        auto targets = m_maskSystem->TappableAreas();  // what the talk bubble must not cover
        // A talk about the hole to tap is outdated once that hole has gone, or once there are holes over text
        // to read: steps with such holes have no talk of their own, so the talk is from an earlier step.
        bool isOutdated = m_isTalkAboutHole && (targets.empty() || m_maskSystem->HasTextHoles()) &&
                          m_talkComponent->IsTalkShown();
        bool showsTalk = isUncovered && !isOutdated,
             wasTalkShown = m_all->Visible() && m_talkComponent->Visible();
        m_all->SetActive(isUncovered);
        m_talkComponent->SetActive(showsTalk);
        if (showsTalk && !wasTalkShown) m_talkComponent->ShowAgain();
        constexpr double checkInterval = 0.2;  // seconds
        if (!m_talkComponent->IsTalkShown() || Clock::UnscaledTime() - m_lastCoverageCheck < checkInterval)
            return;
        m_lastCoverageCheck = Clock::UnscaledTime();
        if (targets.empty()) targets = AreaOfOpenDialog();
        if (auto hand = m_effectSystem->PointingHand()) targets.push_back(hand->Bounds());
        m_talkComponent->AvoidCovering(targets, GuidCoverage::VisibleText(*Transform()));
    }

    // The area of an open dialog; empty if there is none. Behind a dialog, a shade darkens the other windows.
    std::vector<Platform::Rectangle> AreaOfOpenDialog() const {
        auto front = GuidTools::GraphicBehindGuide(Platform::Camera::screenSize / 2.0f);
        auto dialog = front ? KXGUI::Shade::FindDialogOf(front->graphic->Owner()) : Weak<SceneObject>();
        if (!dialog) return {};
        auto corners = GuidTools::getCornPos(*dialog->GetRect(), /*inset=*/0);
        auto [centre, size] = *GuidNewTools::GetEmptyPos(corners, *Transform());  // in this window's space
        return {{centre.x - size.x / 2, centre.y - size.y / 2, size.x, size.y}};
    }

    void OnShowMask(const std::vector<Corners>& holes, const std::vector<MaskEmptyType>& shapes,
                    MaskAnimType animation, const std::string& eventName, bool needLongClick) {
        m_NeedLongClick = needLongClick;
        m_lastCoverageCheck = 0;        // checks in the next frame
        m_maskEvent->SetVisible(true);  // until the holes are open
        m_maskSystem->AddMutliEmpty(holes, shapes, animation, eventName);
        m_maskSystem->SetEnableClick(!needLongClick);  // Long presses must reach m_uiMask behind the mask.
    }

    void OnUIEnableClick(bool enable) {
        UIMaskStatus = !enable;
        m_uiMask->SetVisible(!enable);
    }

    void OnTalkEvent(const std::string&, int32_t, const Vec2&, const Vec2&, int32_t needClick) {
        constexpr int32_t inTheHole = 1, anywhere = 2;  // where the player has to tap
        m_isTalkAboutHole = needClick == inTheHole;
        m_lastCoverageCheck = 0;  // checks in the next frame
        if (needClick == anywhere) m_uiMask->SetVisible(true);
    }

    // Raised when a session begins or ends. Nothing may block touches on the login screen.
    void OnClearGuid() {
        m_maskSystem->ClearMask();
        m_maskEvent->SetVisible(false);
        OnUIEnableClick(true);
    }

    void MaskPressDownCallBack(const Weak<SceneObject>&, const Vec2& screen) {
        m_pressPosition = screen;
        if (m_NeedLongClick) m_maskSystem->OnMaskPressDown(screen);
    }
    void MaskPressUpCallBack() { m_maskSystem->OnMaskPressUp(); }

    Vec2 m_pressPosition{0};         // position of the last press, in screen pixels
    double m_lastCoverageCheck = 0;  // time of the last check whether the talk covers something
    bool UIMaskStatus = false;       // a step has blocked touches on the game
    bool m_isTalkAboutHole = false;  // the talk is about the mask's hole
    bool m_NeedLongClick = false;    // the hole takes a long press instead of a tap
};
REGISTER_WINDOW(GuidNewUILogic, "UI_Guid.prefab")

}  // namespace
}  // namespace QuarinGame
