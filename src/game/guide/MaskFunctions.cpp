// Steps of the tutorial's guides ("Guid" in names) that show masks, talks and effects, or block taps. A mask
// darkens the screen except for holes ("Empty" in names) over what the player should tap or read. A talk is a
// speech bubble. The overlay window UI_GUID shows all this. Steps and this window exchange events: a call
// such as Guid::OnShowMask(...) raises one. Guid::OnMaskClick reports a tap on the mask or in a hole.
//
// OnExecute() starts a step. Complete() ends it and starts the next ones. Several steps can wait at the same
// time: a tap in a hole usually ends both the step that shows the hole and the one that shows a talk about
// it. If the guide ends first, steps go on waiting unless their ForceFuncDestory() stops them.
#include "engine/kernel/TimeModule.h"
#include "events/InputEvent.h"
#include "events/game/GuidEvents.h"
#include "game/common/GuidTypes.h"
#include "game/guide/GuidNewBase.h"
#include "game/guide/GuidNewFunctionFactory.h"
#include "game/guide/GuidNewModule.h"
#include "game/guide/GuidTools.h"
#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/pointer/EscapeKey.h"
#include "platform/pointer/Gestures.h"
#include "ui/windows/UIDefine.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
namespace Guid = GameEvents::UI_Guid_Event;
using Platform::Bind;
using Platform::Clock;

namespace {

// Corners has the corners of a rectangle, clockwise from the bottom left.
constexpr size_t bottomLeft = 0, topRight = 2;
Vec2 CentreOf(const Corners& corners) { return (corners[bottomLeft] + corners[topRight]) / 2.0f; }

// Finds an object in a window by its path. Null while the window is closed.
Weak<SceneObject> PartOf(const std::string& window, const std::string& path) {
    auto frame = GuidNewModule::Instance()->GetFrameByResName(window);
    return frame ? KXEGuiExtensions::GetUIObjectByID(frame->Root(), path) : Weak<SceneObject>();
}

// Position for an effect at the centre of a rectangle. Null while the overlay window is closed.
std::optional<Vec2> EffectPosition(const Corners& corners) {
    auto mask = PartOf(UIDefine::UI_GUID, "guid:mask");
    auto rectangle = mask ? GuidNewTools::GetEmptyPos(corners, *mask->GetTransform()) : std::nullopt;
    return rectangle ? std::optional(rectangle->centre) : std::nullopt;
}

// Holes through which the player can read a panel: one over the panel, and one over each part that sticks out
// above it, such as a ribbon. Close buttons that stick out stay in the dark.
std::vector<Corners> HolesOverPanel(const SceneObject& panel) {
    constexpr float insetForRoundCorners = 4;
    std::vector<Corners> holes{GuidTools::getCornPos(*panel.GetRect(), insetForRoundCorners)};
    const float top = holes[0][topRight].y;
    for (auto& part : panel.Children()) {
        auto corners = GuidTools::getCornPos(*part->GetRect(), /*inset=*/0);
        // The escape key presses the buttons with this component: these are the close buttons.
        bool isCloseButton = bool(part->Get<Platform::EscapeKey>());
        if (part->IsActive() && corners[topRight].y > top && !isCloseButton) holes.push_back(corners);
    }
    return holes;
}

// Listens to taps on a target whose hole hasn't appeared yet.
class EarlyTapListener {
public:
    void Listen(const SceneObject& target, const KXGUI::VoidDelegate& onTap) {
        auto listener = target.Get<KXGUI::EventTriggerListener>();
        if (listener == m_listener) return;
        StopListening();
        m_listener = listener;
        m_onTap = onTap;
        if (m_listener) m_listener->onClick += m_onTap;
    }
    void StopListening() {
        if (m_listener) m_listener->onClick -= m_onTap;
        m_listener = nullptr;
    }

private:
    Weak<KXGUI::EventTriggerListener> m_listener;
    KXGUI::VoidDelegate m_onTap;
};

// Greys out the close buttons of a panel that is visible through a hole, as the mask blocks taps on them.
class GreyCloseButtons {
public:
    void GreyOut(const SceneObject& panel) {
        Restore();
        for (auto& key : panel.GetAllBelow<Platform::EscapeKey>()) {
            m_closeButtons.push_back(key->Get<Platform::Graphic>());
            SetGrayMaterial(m_closeButtons.back(), true);
        }
    }
    void Restore() {
        for (auto& button : std::exchange(m_closeButtons, {})) SetGrayMaterial(button, false);
    }

private:
    std::vector<Weak<Platform::Graphic>> m_closeButtons;
};

// Tells whether a target has stopped moving. Icons over buildings, for example, move with the city map.
class MovementTracker {
public:
    // Call in each frame. Only takes the middle of the target, so that a pulsing icon counts as resting.
    void Track(const Vec2& middle) {
        m_middle = middle;
        constexpr double sampleInterval = 0.3;  // seconds
        if (Clock::UnscaledTime() - m_lastCheck >= sampleInterval) {
            m_lastCheck = Clock::UnscaledTime();
            m_isResting = IsNear(std::exchange(m_lastSample, middle), middle);
        }
    }
    bool IsResting() const { return m_isResting && IsNear(m_lastSample, m_middle); }
    void SetHolePosition(const Vec2& middle) { m_holePosition = middle; }
    bool IsRestingOutsideHole() const { return IsResting() && !IsNear(m_holePosition, m_middle); }

private:
    static bool IsNear(const Vec2& one, const Vec2& other) {
        constexpr float tolerance = 4;  // canvas units
        return glm::distance(one, other) < tolerance;
    }

    Vec2 m_middle{0}, m_lastSample{0}, m_holePosition{0};
    double m_lastCheck = 0;
    bool m_isResting = false;  // whether the last two samples are near each other
};

// Asks the player to tap a target, which is a part of a window. As soon as the target can be tapped and has
// stopped moving, a hole appears over it, and a hand that points at it. Both are hidden while something
// covers the target. The step ends with a tap in the hole.
class GuidNewFuncLoadMask final : public GuidNewFunctionBase {
    enum Mode { Plain, PassesTapToScene, NeedsLongPress };  // how the hole handles touches

    std::string frameName, itemName;  // the window, and the path of the target in it
    std::string eventName;            // name of the target's button; if it is empty, any tap ends the step
    std::string m_panelPath;          // a panel to read, which gets holes, too; can be empty
    MaskEmptyType emptyType = MaskEmptyType::None;  // shape of the hole
    MaskAnimType animType = MaskAnimType::None;     // how the hole opens
    Mode m_mode = Plain;
    float lessPixel = 0;    // distance of the hole's edges from the target's, inwards
    float delayTimeTT = 0;  // how long the target must be tappable before the hole appears, in seconds
    float m_rotation = -1;  // of the hand, in degrees; negative: no hand

    void OnInit(const GuidParams& param) override {
        frameName = param.Text(0);
        itemName = param.Text(1);
        // An invalid parameter keeps its default, and so do all parameters after it.
        Platform::Guarded(Platform::Join("error == ", FuncID()), [&] {
            emptyType = param.As<MaskEmptyType>(2);
            animType = param.As<MaskAnimType>(3);
            eventName = param.Text(4);
            m_mode = param.As<Mode>(5);
            if (param.Count() > 6) lessPixel = param.Number(6);
            if (param.Count() > 7) delayTimeTT = param.Number(7);
            if (param.Count() > 8) m_rotation = param.Number(8);
            if (param.Count() > 9) m_panelPath = param.Text(9);
        });
    }
    void OnExecute() override {
        m_tappableSince = Clock::UnscaledTime();
        // If no step calls this for some seconds, the guide restarts, as the player may have closed the
        // target's window.
        Guide().PostponeRestart();
        WhileShown(Guid::OnMaskClick, Bind<&GuidNewFuncLoadMask::OnClick>(this));
        // If another step shows its mask, this hole is gone, and can't be tapped any more.
        WhileShown(Guid::OnShowMask, Bind(this, [this] {
                       if (m_isShown) Complete();
                   }));
        AtHide([this] {
            m_isShown = false;
            m_earlyTap.StopListening();
            m_closeButtons.Restore();
        });
        TickUntilEnd();
    }
    void Tick() override {
        auto target = Target();
        if (!target || !GuidTools::IsTappable(*target)) return HideHoleAndRestartDelay();
        Guide().PostponeRestart();
        auto corners = GuidTools::getCornPos(*target->GetRect(), lessPixel);
        m_movement.Track(CentreOf(corners));
        if (!m_isShown) return ShowHoleOnceReady(*target, corners);
        if (m_movement.IsRestingOutsideHole()) ShowHole(corners);
    }
    Weak<SceneObject> Target() const { return PartOf(frameName, itemName); }
    static void HideMaskAndHand() { Guid::OnClearMaskEffect(/*destroy=*/false); }
    void HideHoleAndRestartDelay() {
        m_tappableSince = Clock::UnscaledTime();
        if (!std::exchange(m_isShown, false)) return;
        HideMaskAndHand();
        m_closeButtons.Restore();
    }
    void ShowHoleOnceReady(const SceneObject& target, const Corners& corners) {
        m_earlyTap.Listen(target, Bind<&GuidNewFuncLoadMask::OnTappedEarly>(this));
        if (Clock::UnscaledTime() - m_tappableSince < delayTimeTT) return;
        auto tab = target.Get<Platform::Toggle>();
        if (tab && tab->IsOn()) return OnTappedEarly();  // The player has already selected this tab.
        if (m_movement.IsResting()) ShowHole(corners);
    }
    // Acts as if the hole had been shown and tapped.
    void OnTappedEarly() {
        const Vec2 anyPosition(0);  // The position only matters for taps outside the hole.
        if (!std::exchange(m_isShown, true)) Guid::OnMaskClick(anyPosition, /*isInHole=*/true);
    }
    void ShowHole(const Corners& corners) {
        m_movement.SetHolePosition(CentreOf(corners));
        m_isShown = false;  // so that this step ignores its own OnShowMask event
        std::vector<Corners> holes{corners};
        std::vector<MaskEmptyType> shapes{emptyType};
        if (auto panel = m_panelPath.empty() ? Weak<SceneObject>() : PartOf(frameName, m_panelPath)) {
            for (auto& hole : HolesOverPanel(*panel)) holes.push_back(hole);
            shapes.resize(holes.size(), MaskEmptyType::Rect);
            m_closeButtons.GreyOut(*panel);
        }
        Guid::OnShowMask(holes, shapes, animType, eventName, m_mode == NeedsLongPress);
        m_isShown = true;
        constexpr int64_t handEffectID = 20000;
        auto centre = EffectPosition(corners);
        if (m_rotation >= 0 && centre)
            Guid::OnLoadEffect(handEffectID, "UI_xinshouyindao_shou.prefab", *centre, Vec2(1), m_rotation);
    }
    void OnClick(const Vec2& at, bool isInHole) {
        if (!m_isShown) return;
        if (!isInHole && !eventName.empty()) return PassTapIfOnTarget(at);
        Complete();
        if (m_mode == PassesTapToScene)
            EngineCoreEvents::InputEvent::OnOneFingerTouchup(Platform::GestureRecogniser::MakeTapAtPointer());
    }
    // A moving target can be outside its hole for a moment, so taps on the target itself count, too.
    void PassTapIfOnTarget(const Vec2& at) {
        auto target = m_mode == NeedsLongPress ? Weak<SceneObject>() : Target();
        if (!target || !GuidNewTools::isInnerRect(GuidTools::getCornPos(*target->GetRect(), 0), at)) return;
        HideMaskAndHand();  // before the tap, as that can start a step with a new mask
        // Also raises OnMaskClick again, now as for a tap in the hole, which ends this step.
        GuidNewTools::PassEventAndRaiseMaskClick(
            eventName, Vec2(KXGUI::KXGUITools::UICamera->WorldToScreen({at, 0})), GuidNewTools::Touch::Click);
    }
    void ForceFuncDestory() override { StopWaiting(); }

    MovementTracker m_movement;  // of the target
    EarlyTapListener m_earlyTap;
    GreyCloseButtons m_closeButtons;
    bool m_isShown = false;      // whether the hole is shown
    double m_tappableSince = 0;  // while the target can't be tapped: the current time
};
REGISTER_GUID_STEP("LoadSingleMask", GuidNewFuncLoadMask)

// Shows holes over several parts of windows for the player to look at, until the next tap.
class GuidNewFuncLoadMutilMask final : public GuidNewFunctionBase {
    struct Part {
        std::string window, path;
        MaskEmptyType shape;
        float inset;
    };
    std::vector<Part> m_parts;
    int64_t clickNum = 1;  // above 1: taps pass through the mask until a "MaskEnable" step

    void OnInit(const GuidParams& param) override {
        for (size_t i = 0; i + 4 <= param.Count(); i += 4)  // four parameters for each part
            m_parts.push_back(
                {param.Text(i), param.Text(i + 1), param.As<MaskEmptyType>(i + 2), param.Number(i + 3)});
        if (param.Count() % 4 == 1) clickNum = param.Integer(param.Count() - 1);
    }
    void OnExecute() override {
        std::vector<Corners> holes;
        std::vector<MaskEmptyType> shapes;
        for (auto& [window, path, shape, inset] : m_parts) {
            if (auto part = PartOf(window, path)) {
                holes.push_back(GuidTools::getCornPos(*part->GetRect(), inset));
                shapes.push_back(shape);
            } else {
                DebugUtil::LogError("guid mask itemName error  ", path);
            }
        }
        if (holes.empty()) return Complete();
        WhileShown(Guid::OnMaskClick, Bind<&GuidNewFuncLoadMutilMask::Complete>(this));
        Guid::OnShowMask(holes, shapes, MaskAnimType::ToOut, /*button=*/"", /*needsLongPress=*/false);
        if (clickNum > 1) Guid::OnMaskEnableClick(false);
    }
};
REGISTER_GUID_STEP("LoadMutilMask", GuidNewFuncLoadMutilMask)

// Changes what reacts to taps, as soon as the overlay window is open to handle the event. The parameter true
// restores the normal state. What false does depends on the event, and is listed after the class.
template <auto& event>
class EnableTaps final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override { m_enableClick = param.Flag(0); }
    void OnExecute() override { TickUntilEnd(); }
    void Tick() override {
        if (!GuidNewModule::Instance()->IsFrameOpen(UIDefine::UI_GUID)) return;
        Guide().EnableTaps(event, m_enableClick);
        Complete();
    }
    bool m_enableClick = true;
};
using GuidNewFuncMaskEnable = EnableTaps<Guid::OnMaskEnableClick>;   // false: taps pass through the mask
using GuidNewFuncEnableClick = EnableTaps<Guid::OnEnableClick>;      // false: nothing reacts to taps
using GuidNewFuncUIEnableClick = EnableTaps<Guid::OnUIEnableClick>;  // false: only the mask reacts
REGISTER_GUID_STEP("MaskEnable", GuidNewFuncMaskEnable)
REGISTER_GUID_STEP("EnableClick", GuidNewFuncEnableClick)
REGISTER_GUID_STEP("EnableUIClick", GuidNewFuncUIEnableClick)

// Shows a talk after a delay.
class GuidNewFuncLoadTalk final : public GuidNewFunctionBase {
    enum EndedBy { TapInTheHole = 1, TapAnywhere, TalkHidden };  // values of needClickType

    float delayTime = 0;          // in seconds
    std::string content;          // key of the text
    int32_t talkType = 0;         // the side of the bubble: 0 left, 1 right, otherwise that of the last talk
    Vec2 startPos{0}, endPos{0};  // the bubble slides from start to end
    int32_t needClickType = 0;    // what ends the step; with any other value, it ends at once

    void OnInit(const GuidParams& param) override {
        delayTime = param.Number(0);
        content = param.Text(1);
        talkType = static_cast<int32_t>(param.Integer(2));
        startPos = {param.Number(3), param.Number(4)};
        endPos = {param.Number(5), param.Number(6)};
        if (param.Count() == 8) needClickType = static_cast<int32_t>(param.Integer(7));
    }
    void OnExecute() override {
        auto show =
            Bind(this, [this] { Guid::OnTalkEvent(content, talkType, startPos, endPos, needClickType); });
        if (needClickType < TapInTheHole || needClickType > TalkHidden) {
            TimeModule::Instance().SetTimeout(show, delayTime);  // Complete() would cancel WaitSeconds().
            return Complete();
        }
        WaitSeconds(delayTime, show);
        m_waitsForTap = needClickType != TalkHidden;
        if (needClickType == TalkHidden)  // The event is only raised to hide talks, never to show them.
            WhileShown(Guid::OnMaskTalkVisible, Bind<&GuidNewFuncLoadTalk::Complete>(this));
        if (needClickType == TapInTheHole)
            WhileShown(Guid::OnMaskClick, Bind(this, [this](const Vec2&, bool isInHole) {
                           if (isInHole) HideAndComplete();
                       }));
        if (needClickType == TapAnywhere) WaitForTapAnywhere();
    }
    // OnTalkClick reports a tap anywhere, not only on the talk.
    void WaitForTapAnywhere() {
        TickUntilEnd();
        // Also ends when another step blocks taps, as the player can't tap then, or allows them again.
        WhileShown(Guid::OnEnableClick, Bind<&GuidNewFuncLoadTalk::HideAndComplete>(this));
        constexpr float timeToRead = 1;  // in seconds; earlier taps are ignored
        WaitSeconds(delayTime + timeToRead, Bind(this, [this] {
                        WhileShown(Guid::OnTalkClick, Bind<&GuidNewFuncLoadTalk::HideAndComplete>(this));
                    }));
    }
    void Tick() override { Guide().PostponeRestart(); }  // The player may read for as long as they like.
    void HideAndComplete() {
        m_waitsForTap = false;
        Guid::OnMaskTalkVisible(/*visible=*/false);
        Complete();
    }
    // The guide has ended, so the talk is outdated.
    void ForceFuncDestory() override {
        if (!std::exchange(m_waitsForTap, false)) return;
        StopWaiting();
        Guid::OnMaskTalkVisible(/*visible=*/false);
    }
    bool m_waitsForTap = false;
};
REGISTER_GUID_STEP("LoadTalk", GuidNewFuncLoadTalk)

class GuidNewFuncCloseTalk final : public GuidNewFunctionBase {
    void OnExecute() override {
        Guid::OnMaskTalkVisible(/*visible=*/false);
        Complete();
    }
};
REGISTER_GUID_STEP("CloseTalk", GuidNewFuncCloseTalk)

class GuidNewFuncLoadEffect final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override {
        m_effectID = param.Integer(0);
        m_resName = param.Text(1);
        m_localPos = {param.Number(2), param.Number(3)};
        if (param.Count() == 5) m_rotation = param.Number(4);
    }
    void OnExecute() override { TickUntilEnd(); }
    void Tick() override {
        // The overlay window handles the event. It may still be loading when the guide's first steps run.
        if (!GuidNewModule::Instance()->IsFrameOpen(UIDefine::UI_GUID)) return;
        Guid::OnLoadEffect(m_effectID, m_resName, m_localPos, Vec2(1), m_rotation);
        Complete();
    }
    int64_t m_effectID = 0;
    std::string m_resName;
    Vec2 m_localPos{0};  // in the overlay window
    float m_rotation = 0;
};
REGISTER_GUID_STEP("LoadEffect", GuidNewFuncLoadEffect)

// Shows an effect over a part of a window, for some seconds or until a "RemoveEffect" step.
class GuidNewFuncLoadEffectByFrame final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override {
        m_effectID = param.Integer(0);
        m_effectName = param.Text(1);
        m_frameName = param.Text(2);
        m_part = param.Text(3);
        if (param.Count() <= 4) return;
        m_autoDestory = param.Flag(4);
        m_duration = param.Number(5);
    }
    void OnExecute() override {
        auto part = PartOf(m_frameName, m_part);
        auto position = part ? EffectPosition(GuidTools::getCornPos(*part->GetRect(), 0)) : std::nullopt;
        if (!position) {
            DebugUtil::LogError("guid mask itemName error  ", m_part);
            return Complete();
        }
        Guid::OnLoadEffect(m_effectID, m_effectName, *position, Vec2(1), /*rotation=*/0);
        if (!m_autoDestory) return Complete();
        WaitSeconds(m_duration, Bind(this, [this] {
                        Guid::OnRemoveEffect(m_effectID, /*destroy=*/true);
                        Complete();
                    }));
    }
    int64_t m_effectID = 0;
    std::string m_effectName, m_frameName, m_part;
    bool m_autoDestory = false;
    float m_duration = 0;  // in seconds
};
REGISTER_GUID_STEP("LoadEffectByFrame", GuidNewFuncLoadEffectByFrame)

class GuidNewFuncRemoveEffect final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override { m_effectID = param.Integer(0); }
    void OnExecute() override {
        Guid::OnRemoveEffect(m_effectID, /*destroy=*/true);
        Complete();
    }
    int64_t m_effectID = 0;
};
REGISTER_GUID_STEP("RemoveEffect", GuidNewFuncRemoveEffect)

}  // namespace
}  // namespace QuarinGame
