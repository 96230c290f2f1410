// Steps that point at things, talk to the player and keep his taps off what he shall not touch.
#include "engine/kernel/TimeModule.h"
#include "events/InputEvent.h"
#include "events/game/GuidEvents.h"
#include "game/common/GuidTypes.h"
#include "game/guide/GuidNewBase.h"
#include "game/guide/GuidNewFunctionFactory.h"
#include "game/guide/GuidNewGroups.h"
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
using namespace GameEvents;
using namespace GameEvents::UI_Guid_Event;
using Platform::Bind;
using Platform::Clock;
using Platform::Log;

namespace {

// None while its window is closed.
Weak<SceneObject> PartOf(const std::string& window, const std::string& path) {
    auto frame = GuidNewModule::Instance()->GetFrameByResName(window);
    return frame ? KXEGuiExtensions::GetUIObjectByID(frame->Root(), path) : Weak<SceneObject>();
}

// The middle of a hole, as the effects of the guide's own window count it; none while that is closed.
std::optional<Vec2> PlaceOfEffect(const Corners& corners) {
    auto mask = PartOf(UIDefine::UI_GUID, "guid:mask");
    auto place = mask ? GuidNewTools::GetEmptyPos(corners, *mask->GetTransform()) : std::nullopt;
    return place ? std::optional(place->centre) : std::nullopt;
}

// With the ribbon that a panel wears on its edge.
Corners WholeOf(const SceneObject& panel) {
    auto whole = GuidTools::getCornPos(*panel.GetRect(), 0);
    for (auto& part : panel.Children()) {
        if (!part->IsActive()) continue;
        auto own = GuidTools::getCornPos(*part->GetRect(), 0);
        whole[0] = glm::min(whole[0], own[0]);
        whole[2] = glm::max(whole[2], own[2]);
    }
    return {whole[0], {whole[0].x, whole[2].y}, whole[2], {whole[2].x, whole[0].y}};
}

// A hole over a part of a window, and a hand that points at it, for as long as the player can touch it. It
// steps aside for whatever comes between, and comes back. Whoever touches the part before the hole is there
// has done what it asks for.
class GuidNewFuncLoadMask final : public GuidNewFunctionBase {
    enum Mode { Plain, TapsTheScene, WantsALongPress };

    void OnInit(const GuidParams& param) override {
        m_window = param.Text(0);
        m_part = param.Text(1);
        // What can't be read stays as it is, and so does all behind it.
        Platform::Guarded(Platform::Join("error == ", FuncID()), [&] {
            m_emptyType = param.As<MaskEmptyType>(2);
            m_animType = param.As<MaskAnimType>(3);
            m_eventName = param.Text(4);
            m_mode = param.As<Mode>(5);
            if (param.Count() > 6) m_inset = param.Number(6);
            if (param.Count() > 7) m_delayTime = param.Number(7);
            if (param.Count() > 8) m_rotation = param.Number(8);
            if (param.Count() > 9) m_toRead = param.Text(9);
        });
    }
    void OnExecute() override {
        m_missed = m_sawAWay = Clock::UnscaledTime();
        WhileShown(OnMaskClick, Bind<&GuidNewFuncLoadMask::OnClick>(this));
        // Whoever sees another hole has gone on.
        WhileShown(OnShowMask, Bind(this, [this] {
                       if (m_isShown) Complete();
                   }));
        AtHide([this] {
            m_isShown = false;
            LetCrossesRest(false);
        });
        TickUntilEnd();
    }
    void Tick() override {
        double now = Clock::UnscaledTime();
        auto part = PartOf(m_window, m_part);
        if (!part || !GuidTools::IsInReach(*part)) {
            m_missed = now;
            if (std::exchange(m_isShown, false)) {
                OnClearMaskEffect(false);
                LetCrossesRest(false);
            }
            return LeadBackWhoIsLost();
        }
        m_sawAWay = now;
        if (m_isShown) return Follow(*part);
        HearOfTouches(*part);
        if (now - m_missed < m_delayTime) return;
        auto toggle = part->Get<Platform::Toggle>();
        if (toggle && toggle->IsOn()) return OnTouchedBefore();
        m_seen = {};
        Point(GuidTools::getCornPos(*part->GetRect(), m_inset));
    }
    // Nothing that he can reach at home leads on.
    void LeadBackWhoIsLost() {
        constexpr double patience = 5;  // seconds
        double now = Clock::UnscaledTime();
        if (!GuidTools::IsAtHome()) m_sawAWay = now;
        if (now - m_sawAWay < patience) return;
        Guide().BeginAnew();
        GuidNewGroups::Instance().OnTryStart();
    }
    void HearOfTouches(const SceneObject& part) {
        auto listener = part.Get<KXGUI::EventTriggerListener>();
        if (!listener || std::exchange(m_heard, listener) == listener) return;
        auto touched = Bind<&GuidNewFuncLoadMask::OnTouchedBefore>(this);
        listener->onClick += touched;
        AtHide([this, listener, touched] {
            if (listener) listener->onClick -= touched;
            m_heard = nullptr;
        });
    }
    void OnTouchedBefore() {
        if (!std::exchange(m_isShown, true)) OnMaskClick(m_pointed, true);
    }
    // The town may still fly past below: its houses take their icons along.
    void Follow(const SceneObject& part) {
        constexpr double glance = 0.3;  // seconds
        double now = Clock::UnscaledTime();
        if (now - m_looked < glance) return;
        m_looked = now;
        // An icon that beats like a heart stays where it is.
        auto corners = GuidTools::getCornPos(*part.GetRect(), m_inset);
        Vec2 middle = MiddleOf(corners);
        bool rests = IsNear(std::exchange(m_seen, middle), middle);
        if (rests && !IsNear(m_pointed, middle)) Point(corners);
    }
    static Vec2 MiddleOf(const Corners& corners) { return (corners[0] + corners[2]) / 2.0f; }
    static bool IsNear(const Vec2& one, const Vec2& other) {
        constexpr float tremble = 4;  // canvas units
        return glm::distance(one, other) < tremble;
    }
    void Point(const Corners& corners) {
        m_pointed = MiddleOf(corners);
        m_isShown = false;
        std::vector<Corners> holes{corners};
        std::vector<MaskEmptyType> shapes{m_emptyType};
        if (auto text = m_toRead.empty() ? Weak<SceneObject>() : PartOf(m_window, m_toRead)) {
            holes.push_back(WholeOf(*text));
            shapes.push_back(MaskEmptyType::Rect);
            for (auto& key : text->GetAllBelow<Platform::EscapeKey>())
                m_crosses.push_back(key->Get<Platform::Graphic>());
            LetCrossesRest(true);
        }
        OnShowMask(holes, shapes, m_animType, m_eventName, m_mode == WantsALongPress);
        m_isShown = true;
        if (auto place = PlaceOfEffect(corners); place && m_rotation >= 0)
            OnLoadEffect(20000, "UI_xinshouyindao_shou.prefab", *place, Vec2(1), m_rotation);
    }
    // He sees them while he reads, and can't touch them.
    void LetCrossesRest(bool rest) {
        for (auto& cross : m_crosses) SetGrayMaterial(cross, rest);
        if (!rest) m_crosses.clear();
    }
    // The part may have gone on, and its hole not yet: whoever touches it there means it all the same.
    bool IsTouched(const Vec2& at) const {
        auto part = m_mode == WantsALongPress ? Weak<SceneObject>() : PartOf(m_window, m_part);
        return part && GuidNewTools::isInnerRect(GuidTools::getCornPos(*part->GetRect(), 0), at);
    }
    void OnClick(const Vec2& at, bool isInHole) {
        if (!m_isShown) return;
        if (!isInHole && !m_eventName.empty()) {
            if (!IsTouched(at)) return;
            OnClearMaskEffect(false);
            return GuidNewTools::PassOn(m_eventName,
                                        Vec2(KXGUI::KXGUITools::UICamera->WorldToScreen({at, 0})),
                                        GuidNewTools::Touch::Click);
        }
        Complete();
        if (m_mode == TapsTheScene)
            EngineCoreEvents::InputEvent::OnOneFingerTouchup(Platform::GestureRecogniser::TapOfFirstFinger());
    }
    void ForceFuncDestory() override { UndoAll(); }

    std::string m_window, m_part, m_eventName, m_toRead;
    Vec2 m_pointed{0}, m_seen{0};  // the middle of the hole, and where its part was last
    MaskEmptyType m_emptyType = MaskEmptyType::None;
    MaskAnimType m_animType = MaskAnimType::None;
    Mode m_mode = Plain;
    float m_inset = 0, m_delayTime = 0;  // seconds
    float m_rotation = -1;               // of the hand, in degrees; below 0 there is none
    bool m_isShown = false;
    double m_missed = 0;   // when the part was last out of reach
    double m_sawAWay = 0;  // ... when the player last saw a way on
    double m_looked = 0;
    Weak<KXGUI::EventTriggerListener> m_heard;
    std::vector<Weak<Platform::Graphic>> m_crosses;  // that rest
};
REGISTER_GUID_STEP("LoadSingleMask", GuidNewFuncLoadMask)

// Holes over several things, for the player to look at.
class GuidNewFuncLoadMutilMask final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override {
        for (size_t i = 0; i + 4 <= param.Count(); i += 4)
            m_parts.push_back(
                {param.Text(i), param.Text(i + 1), param.As<MaskEmptyType>(i + 2), param.Number(i + 3)});
        if (param.Count() % 4 == 1) m_clickNum = param.Id(param.Count() - 1);
    }
    void OnExecute() override {
        std::vector<Corners> holes;
        std::vector<MaskEmptyType> shapes;
        for (auto& [window, path, shape, inset] : m_parts) {
            if (auto part = PartOf(window, path)) {
                holes.push_back(GuidTools::getCornPos(*part->GetRect(), inset));
                shapes.push_back(shape);
            } else {
                Log::Error("guid mask itemName error  ", path);
            }
        }
        if (holes.empty()) return Complete();
        WhileShown(OnMaskClick, Bind<&GuidNewFuncLoadMutilMask::Complete>(this));
        OnShowMask(holes, shapes, MaskAnimType::ToOut, "", false);
        if (m_clickNum > 1) OnMaskEnableClick(false);
    }
    struct Part {
        std::string window, path;
        MaskEmptyType shape;
        float inset;
    };
    std::vector<Part> m_parts;
    int64_t m_clickNum = 1;
};
REGISTER_GUID_STEP("LoadMutilMask", GuidNewFuncLoadMutilMask)

// Switches something of the guide's window on or off, as soon as it is open.
template <auto& change>
class Switch final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override { m_enable = param.Flag(0); }
    void OnExecute() override { TickUntilEnd(); }
    void Tick() override {
        if (!GuidNewModule::Instance()->IsFrameOpen(UIDefine::UI_GUID)) return;
        change(m_enable);
        Complete();
    }
    bool m_enable = true;
};
using GuidNewFuncMaskEnable = Switch<OnMaskEnableClick>;
using GuidNewFuncEnableClick = Switch<OnEnableClick>;
using GuidNewFuncUIEnableClick = Switch<OnUIEnableClick>;
REGISTER_GUID_STEP("MaskEnable", GuidNewFuncMaskEnable)
REGISTER_GUID_STEP("EnableClick", GuidNewFuncEnableClick)
REGISTER_GUID_STEP("EnableUIClick", GuidNewFuncUIEnableClick)

// Somebody speaks. The step ends at once, or when the player has answered.
class GuidNewFuncLoadTalk final : public GuidNewFunctionBase {
    enum Click { TapInTheHole = 1, TapAnywhere, TalkHidden };

    void OnInit(const GuidParams& param) override {
        m_delayTime = param.Number(0);
        m_content = param.Text(1);
        m_talkType = static_cast<int32_t>(param.Id(2));
        m_start = {param.Number(3), param.Number(4)};
        m_end = {param.Number(5), param.Number(6)};
        if (param.Count() == 8) m_needClick = static_cast<int32_t>(param.Id(7));
    }
    void OnExecute() override {
        auto talk = Bind(this, [this] { OnTalkEvent(m_content, m_talkType, m_start, m_end, m_needClick); });
        if (m_needClick < TapInTheHole || m_needClick > TalkHidden) {
            TimeModule::Instance().SetTimeout(talk, m_delayTime);
            return Complete();
        }
        WaitSeconds(m_delayTime, talk);
        if (m_needClick == TalkHidden)
            WhileShown(OnMaskTalkVisible, Bind<&GuidNewFuncLoadTalk::Complete>(this));
        m_waitsForTap = m_needClick != TalkHidden;
        if (m_needClick == TapInTheHole)
            WhileShown(OnMaskClick, Bind(this, [this](const Vec2&, bool isInHole) {
                           if (isInHole) Hide();
                       }));
        if (m_needClick != TapAnywhere) return;
        WhileShown(OnEnableClick, Bind<&GuidNewFuncLoadTalk::Hide>(this));
        // Time to see that there is something to read. Whoever has seen it sooner goes on then; a tap that
        // was on its way before means something else.
        constexpr float seen = 0.4f, read = 1;  // seconds
        m_isRead = m_isAnswered = false;
        WaitSeconds(m_delayTime + seen, Bind(this, [this] {
                        WhileShown(OnTalkClick, Bind(this, [this] {
                                       m_isAnswered = true;
                                       if (m_isRead) Hide();
                                   }));
                    }));
        WaitSeconds(m_delayTime + read, Bind(this, [this] {
                        m_isRead = true;
                        if (m_isAnswered) Hide();
                    }));
    }
    void Hide() {
        m_waitsForTap = false;
        OnMaskTalkVisible(false);
        Complete();
    }
    // The player was faster, and nobody needs to hear it any more.
    void ForceFuncDestory() override {
        if (!std::exchange(m_waitsForTap, false)) return;
        UndoAll();
        OnMaskTalkVisible(false);
    }
    float m_delayTime = 0;  // seconds
    std::string m_content;
    int32_t m_talkType = 0, m_needClick = 0;
    Vec2 m_start{0}, m_end{0};
    bool m_isRead = false, m_isAnswered = false, m_waitsForTap = false;
};
REGISTER_GUID_STEP("LoadTalk", GuidNewFuncLoadTalk)

class GuidNewFuncCloseTalk final : public GuidNewFunctionBase {
    void OnExecute() override {
        OnMaskTalkVisible(false);
        Complete();
    }
};
REGISTER_GUID_STEP("CloseTalk", GuidNewFuncCloseTalk)

class GuidNewFuncLoadEffect final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override {
        m_effect = param.Id(0);
        m_asset = param.Text(1);
        m_place = {param.Number(2), param.Number(3)};
        if (param.Count() == 5) m_rotation = param.Number(4);
    }
    void OnExecute() override {
        OnLoadEffect(m_effect, m_asset, m_place, Vec2(1), m_rotation);
        Complete();
    }
    int64_t m_effect = 0;
    std::string m_asset;
    Vec2 m_place{0};
    float m_rotation = 0;
};
REGISTER_GUID_STEP("LoadEffect", GuidNewFuncLoadEffect)

// An effect over a part of a window, for a while or until it is removed.
class GuidNewFuncLoadEffectByFrame final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override {
        m_effect = param.Id(0);
        m_asset = param.Text(1);
        m_window = param.Text(2);
        m_part = param.Text(3);
        if (param.Count() <= 4) return;
        m_autoDestory = param.Flag(4);
        m_duration = param.Number(5);
    }
    void OnExecute() override {
        auto part = PartOf(m_window, m_part);
        auto place = part ? PlaceOfEffect(GuidTools::getCornPos(*part->GetRect(), 0)) : std::nullopt;
        if (!place) {
            Log::Error("guid mask itemName error  ", m_part);
            return Complete();
        }
        OnLoadEffect(m_effect, m_asset, *place, Vec2(1), 0);
        if (!m_autoDestory) return Complete();
        WaitSeconds(m_duration, Bind(this, [this] {
                        OnRemoveEffect(m_effect, true);
                        Complete();
                    }));
    }
    int64_t m_effect = 0;
    std::string m_asset, m_window, m_part;
    bool m_autoDestory = false;
    float m_duration = 0;  // seconds
};
REGISTER_GUID_STEP("LoadEffectByFrame", GuidNewFuncLoadEffectByFrame)

class GuidNewFuncRemoveEffect final : public GuidNewFunctionBase {
    void OnInit(const GuidParams& param) override { m_effect = param.Id(0); }
    void OnExecute() override {
        OnRemoveEffect(m_effect, true);
        Complete();
    }
    int64_t m_effect = 0;
};
REGISTER_GUID_STEP("RemoveEffect", GuidNewFuncRemoveEffect)

}  // namespace
}  // namespace QuarinGame
