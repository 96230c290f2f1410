#include "events/game/GuidEvents.h"
#include "game/guide/GuidCoverage.h"
#include "game/guide/GuidNewEffectSystem.h"
#include "game/guide/GuidNewMaskSystem.h"
#include "game/guide/GuidNewTalkComponent.h"
#include "platform/Clock.h"
#include "platform/pointer/Gestures.h"
#include "platform/pointer/PointerEvent.h"
#include "ui/toolkit/Helpers.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using Platform::Bind;
using Platform::Clock;
namespace Guid = GameEvents::UI_Guid_Event;

namespace {

// The window in which the tutorial ("guide") shows what its steps request by events: a dark mask with holes
// over the button to tap or text to read, effects such as a pointing hand, and speech bubbles ("talks").
//
// The window lies in front of the game. A mask takes all touches, and passes only those in the button's hole
// on to the button. Two transparent layers can block touches, too: m_uiMask lies behind the mask and blocks
// the game. m_maskEvent lies in front of the mask and blocks both the mask and the game.
class GuidNewUILogic final : public UILogicBase {
    Weak<GameUIComponent> m_all = Make<GameUIComponent>("all");
    // The layers in m_all, from back to front.
    Weak<GameImage> m_uiMask = Make<GameImage>("maskBG");
    Weak<GuidNewMaskSystem> m_maskSystem = Make<GuidNewMaskSystem>("guid:mask");
    Weak<GuidNewEffectSystem> m_effectSystem = Make<GuidNewEffectSystem>("guid:art");
    Weak<GameImage> m_maskEvent = Make<GameImage>("guid:maskEvent");
    Weak<GuidNewTalkComponent> m_talkComponent = Make<GuidNewTalkComponent>("talk");

    bool UIMaskStatus = false;       // a step has blocked touches on the game
    bool m_isTalkAboutHole = false;  // the talk asks for a touch in the button's hole
    bool m_NeedLongClick = false;    // the hole takes a long press instead of a tap
    Vec2 m_pressPosition{0};         // of the last press on the mask, in screen pixels
    double m_lastTalkCheck = 0;      // time of the last MoveTalkAside(); 0: call it in the next frame

public:
    GuidNewUILogic() { NeedUpdateByFrame = true; }

private:
    void OnInit() override {
        AutoDestroy = false;
        // Called at the press, before the click, whose own handler gets no position.
        m_maskSystem->AddClickCallBackPosition(Bind(
            this, [this](const Weak<SceneObject>&, const Vec2& position) { m_pressPosition = position; }));
        m_maskSystem->AddClickCallBack(Bind(this, [this] {
            if (!HasSlidOutOfHole()) m_maskSystem->OnMaskClick(m_pressPosition);
        }));
        // m_uiMask also reports touches: long presses in a hole (see OnShowMask()), and taps that end a talk.
        m_uiMask->AddLongPressCallBack(Bind<&GuidNewUILogic::MaskPressDownCallBack>(this));
        m_uiMask->AddLongPressEndCallBack(Bind<&GuidNewUILogic::MaskPressUpCallBack>(this));
        m_uiMask->AddClickCallBack(Bind(this, [] { Guid::OnTalkClick(); }));
    }

    // Sliding off a button cancels the click. The mask fills the screen, so the finger can't slide off it,
    // but it can slide off the button in the hole.
    bool HasSlidOutOfHole() const {
        auto release = Platform::GestureRecogniser::MakeTapAtPointer().position;
        return glm::distance(release, m_pressPosition) > Platform::EventSystem::dragThreshold &&
               m_maskSystem->TargetAt(release) != m_maskSystem->TargetAt(m_pressPosition);
    }

    void OnShow(const Value&) override {
        WhileShown(Guid::OnShowMask, Bind<&GuidNewUILogic::OnShowMask>(this));
        WhileShown(Guid::OnMaskTickComplete, Bind<&GuidNewUILogic::OnMaskTickComplete>(this));
        WhileShown(Guid::OnEnableClick, Bind<&GuidNewUILogic::OnEnableClick>(this));
        WhileShown(Guid::OnUIEnableClick, Bind<&GuidNewUILogic::OnUIEnableClick>(this));
        WhileShown(Guid::OnMaskEnableClick, Bind<&GuidNewUILogic::OnMaskEnableClick>(this));
        Guid::OnGetUIMaskStatus = Bind(this, [this] { return UIMaskStatus; });
        WhileShown(Guid::OnTalkEvent, Bind<&GuidNewUILogic::OnTalkEvent>(this));
        WhileShown(Guid::OnMaskTalkVisible, Bind<&GuidNewUILogic::OnMaskTalkVisible>(this));
        WhileShown(Guid::OnClearGuid, Bind<&GuidNewUILogic::OnClearGuid>(this));
    }

    void Update() override {
        // Hide everything while other windows cover what the tutorial explains: the button to tap or, if
        // there is no such button, the whole screen behind this window.
        bool isUncovered = m_maskSystem->IsTargetInFront().value_or(GuidTools::IsGuidedScreenUncovered());
        bool isTalkAllowed = isUncovered && !IsTalkAboutMissingHole();
        bool wasTalkAllowed = m_all->Visible() && m_talkComponent->Visible();
        m_all->SetActive(isUncovered);
        m_talkComponent->SetActive(isTalkAllowed);
        if (isTalkAllowed && !wasTalkAllowed) m_talkComponent->ReplayAnimation();

        constexpr double checkInterval = 0.2;  // seconds
        bool isCheckDue = Clock::UnscaledTime() - m_lastTalkCheck >= checkInterval;
        if (isCheckDue && m_talkComponent->HasTalk()) MoveTalkAside();
    }

    // A talk about a hole is only shown together with that hole.
    bool IsTalkAboutMissingHole() const {
        if (!m_isTalkAboutHole || !m_talkComponent->HasTalk()) return false;
        if (m_maskSystem->TappableAreas().empty()) return true;
        // Holes over text come without a talk. If there are any, a later step has replaced the talk's hole.
        return m_maskSystem->HasTextHoles();
    }

    // Moves the talk to where it doesn't cover the button to tap, an open dialog, the pointing hand or text.
    void MoveTalkAside() {
        m_lastTalkCheck = Clock::UnscaledTime();
        auto toKeepFree = m_maskSystem->TappableAreas();
        if (toKeepFree.empty()) toKeepFree = AreaOfOpenDialog();
        if (auto hand = m_effectSystem->PointingHand()) toKeepFree.push_back(hand->Bounds());
        m_talkComponent->AvoidCovering(toKeepFree, GuidCoverage::VisibleText(*Transform()));
    }
    // The area of the dialog in the middle of the screen; empty if there is none. Dialogs are recognised by
    // their Shade, an object that darkens everything behind them.
    std::vector<Platform::Rectangle> AreaOfOpenDialog() const {
        auto frontmost = GuidTools::GraphicBehindGuide(Platform::Camera::screenSize / 2.0f);
        auto dialog =
            frontmost ? KXGUI::Shade::FindDialogOf(frontmost->graphic->Owner()) : Weak<SceneObject>();
        if (!dialog) return {};
        auto corners = GuidTools::getCornPos(*dialog->GetRect(), /*inset=*/0);
        // GetEmptyPos() converts any rectangle to this window's space, not only holes ("Empty").
        auto [centre, size] = *GuidNewTools::GetEmptyPos(corners, *Transform());
        return {{centre.x - size.x / 2, centre.y - size.y / 2, size.x, size.y}};
    }

    // eventName is the name of the button behind the first hole; empty if there is no button to tap.
    void OnShowMask(const std::vector<Corners>& holes, const std::vector<MaskEmptyType>& shapes,
                    MaskAnimType animation, const std::string& eventName, bool needLongClick) {
        m_NeedLongClick = needLongClick;
        m_lastTalkCheck = 0;
        m_maskEvent->SetVisible(true);  // until the holes are open
        m_maskSystem->AddMutliEmpty(holes, shapes, animation, eventName);
        // Long presses pass through the mask to m_uiMask, which reports them. An earlier step must have
        // activated that layer by blocking touches on the game.
        m_maskSystem->SetEnableClick(!needLongClick);
    }
    void OnMaskTickComplete() { m_maskEvent->SetVisible(false); }  // The holes are open.

    // Allows or blocks touches on both the mask and the game.
    void OnEnableClick(bool enable) { m_maskEvent->SetVisible(!enable); }
    // Allows or blocks touches on the game, but not on the mask.
    void OnUIEnableClick(bool enable) {
        UIMaskStatus = !enable;
        m_uiMask->SetVisible(!enable);
    }
    // With false, the mask ignores touches, so that they reach the game behind it.
    void OnMaskEnableClick(bool enable) { m_maskSystem->SetEnableClick(enable); }

    // The next two events make m_talkComponent show and hide a talk. This class activates m_uiMask while the
    // talk waits for a tap anywhere, to receive that tap.
    void OnTalkEvent(const std::string&, int32_t, const Vec2&, const Vec2&, int32_t whereToTap) {
        constexpr int32_t inTheHole = 1, anywhere = 2;  // Other talks need no tap.
        m_isTalkAboutHole = whereToTap == inTheHole;
        m_lastTalkCheck = 0;
        if (whereToTap == anywhere) m_uiMask->SetVisible(true);
    }
    void OnMaskTalkVisible() {  // in spite of its name, only raised to hide the talk
        if (!UIMaskStatus) m_uiMask->SetVisible(false);
    }

    // Raised when a session begins or ends. Nothing may block touches on the login screen.
    void OnClearGuid() {
        m_maskSystem->ClearMask();
        m_maskEvent->SetVisible(false);
        OnUIEnableClick(true);
    }

    void MaskPressDownCallBack(const Weak<SceneObject>&, const Vec2& position) {
        if (m_NeedLongClick) m_maskSystem->OnMaskPressDown(position);
    }
    void MaskPressUpCallBack() { m_maskSystem->OnMaskPressUp(); }  // ignored without OnMaskPressDown()
};
REGISTER_WINDOW(GuidNewUILogic, "UI_Guid.prefab")

}  // namespace
}  // namespace QuarinGame
