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

// The window in which the tutorial ("guide") shows what its steps request by events: a dark mask with holes
// over what to tap or to read, effects such as a pointing hand, and speech bubbles ("talks").
class GuidNewUILogic final : public UILogicBase {
    Weak<GameUIComponent> m_all = Make<GameUIComponent>("all");
    // The layers in m_all, from back to front. m_uiMask is invisible. It is shown while a step blocks touches
    // on the game, or while a talk waits for a tap anywhere.
    Weak<GameImage> m_uiMask = Make<GameImage>("maskBG");
    Weak<GuidNewMaskSystem> m_maskSystem = Make<GuidNewMaskSystem>("guid:mask");
    Weak<GuidNewEffectSystem> m_effectSystem = Make<GuidNewEffectSystem>("guid:art");
    Weak<GameImage> m_maskEvent = Make<GameImage>("guid:maskEvent");  // invisible; blocks touches on the mask
    Weak<GuidNewTalkComponent> m_talkComponent = Make<GuidNewTalkComponent>("talk");

    bool UIMaskStatus = false;       // a step blocks touches on the game
    bool m_isTalkAboutHole = false;  // the talk asks for a touch in the mask's hole
    bool m_NeedLongClick = false;    // the hole takes a long press instead of a tap
    Vec2 m_pressPosition{0};         // of the last press, in screen pixels
    double m_lastTalkCheck = 0;      // last call of MoveTalkAside(); 0: to be called in the next frame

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
        // Raised when the holes are open. Until then, m_maskEvent blocks touches on the mask.
        WhileShown(Guid::OnMaskTickComplete, Bind(this, [this] { m_maskEvent->SetVisible(false); }));
        // These three events block touches (false) or allow them again (true):
        WhileShown(Guid::OnEnableClick,  // on the mask and everything behind it
                   Bind(this, [this](bool enable) { m_maskEvent->SetVisible(!enable); }));
        WhileShown(Guid::OnUIEnableClick,  // on the game behind the mask
                   Bind<&GuidNewUILogic::OnUIEnableClick>(this));
        WhileShown(Guid::OnMaskEnableClick,  // on the mask alone: if blocked, they pass through it
                   Bind(this, [this](bool enable) { m_maskSystem->SetEnableClick(enable); }));
        Guid::OnGetUIMaskStatus = Bind(this, [this] { return UIMaskStatus; });
        WhileShown(Guid::OnTalkEvent, Bind<&GuidNewUILogic::OnTalkEvent>(this));
        // Raised to hide the talk, which no longer waits for a tap.
        WhileShown(Guid::OnMaskTalkVisible, Bind(this, [this] {
                       if (!UIMaskStatus) m_uiMask->SetVisible(false);
                   }));
        WhileShown(Guid::OnClearGuid, Bind<&GuidNewUILogic::OnClearGuid>(this));
    }

    void Update() override {
        // Hide everything while other windows cover the button to tap or, without such a button, the game.
        bool isUncovered = m_maskSystem->IsTargetInFront().value_or(GuidTools::IsGuidedScreenUncovered());
        bool showsTalk = isUncovered && !IsTalkOutdated();
        bool wasTalkShown = m_all->Visible() && m_talkComponent->Visible();
        m_all->SetActive(isUncovered);
        m_talkComponent->SetActive(showsTalk);
        if (showsTalk && !wasTalkShown) m_talkComponent->ReplayAnimation();

        constexpr double checkInterval = 0.2;  // seconds
        bool isCheckDue = Clock::UnscaledTime() - m_lastTalkCheck >= checkInterval;
        if (isCheckDue && m_talkComponent->IsTalkShown()) MoveTalkAside();
    }

    // A talk about a hole is left from an earlier step if there is no hole any more, or if the mask also has
    // holes over text to read: steps with such holes have no talk.
    bool IsTalkOutdated() const {
        return m_isTalkAboutHole && m_talkComponent->IsTalkShown() &&
               (m_maskSystem->TappableAreas().empty() || m_maskSystem->HasTextHoles());
    }

    // Moves the talk to where it doesn't cover the button to tap, an open dialog, the pointing hand or text.
    void MoveTalkAside() {
        m_lastTalkCheck = Clock::UnscaledTime();
        auto toKeepFree = m_maskSystem->TappableAreas();
        if (toKeepFree.empty()) toKeepFree = AreaOfOpenDialog();
        if (auto hand = m_effectSystem->PointingHand()) toKeepFree.push_back(hand->Bounds());
        m_talkComponent->AvoidCovering(toKeepFree, GuidCoverage::VisibleText(*Transform()));
    }
    // The area of the dialog in the middle of the screen; empty if there is none. A dialog has a dark Shade.
    std::vector<Platform::Rectangle> AreaOfOpenDialog() const {
        auto hit = GuidTools::GraphicBehindGuide(Platform::Camera::screenSize / 2.0f);
        auto dialog = hit ? KXGUI::Shade::FindDialogOf(hit->graphic->Owner()) : Weak<SceneObject>();
        if (!dialog) return {};
        auto corners = GuidTools::getCornPos(*dialog->GetRect(), /*inset=*/0);
        // In spite of its name, GetEmptyPos() converts any rectangle, not only holes, to this window's space.
        auto [centre, size] = *GuidNewTools::GetEmptyPos(corners, *Transform());
        return {{centre.x - size.x / 2, centre.y - size.y / 2, size.x, size.y}};
    }

    void OnShowMask(const std::vector<Corners>& holes, const std::vector<MaskEmptyType>& shapes,
                    MaskAnimType animation, const std::string& eventName, bool needLongClick) {
        m_NeedLongClick = needLongClick;
        m_lastTalkCheck = 0;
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
        m_lastTalkCheck = 0;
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
};
REGISTER_WINDOW(GuidNewUILogic, "UI_Guid.prefab")

}  // namespace
}  // namespace QuarinGame
