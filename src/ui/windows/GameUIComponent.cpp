#include "ui/windows/GameUIComponent.h"

#include <algorithm>

#include "engine/kernel/AudioModule.h"
#include "engine/kernel/TimeModule.h"
#include "events/AudioEvents.h"
#include "platform/Log.h"
#include "platform/pointer/Controls.h"
#include "ui/windows/ShowTweens.h"
#include "ui/windows/UILogicBase.h"

namespace EngineCore {

using namespace Platform;
using KXGUI::EventTriggerListener;
using KXGUI::UITweener;

// A widget controls one object of a window. Showing it makes the object active, then plays its tweens for
// showing. Hiding it plays its tweens for hiding, then makes the object inactive.

// Finds an object by a path that starts at any depth below the root. Takes the first match, depth first.
static Weak<SceneObject> getChildByPath(const SceneObject& root, const std::string& path) {
    if (auto direct = root.Find(path)) return direct;
    for (auto& child : root.Children())
        if (auto found = getChildByPath(*child, path)) return found;
    return {};
}

Weak<SceneObject> KXEGuiExtensions::GetUIObjectByID(const Weak<SceneObject>& root, const std::string& id) {
    std::string path = id;
    std::replace(path.begin(), path.end(), ':', '/');
    auto& name = root->Name();
    if (path == name) return root;
    if (path.starts_with(name + "/")) return root->Find(path.substr(name.size() + 1));
    return getChildByPath(*root, path);
}

// Make() has stored the arguments in s_constructorArguments: the widget's object and the logic of its window.
GameUIComponent::GameUIComponent() {
    auto [object, windowLogic] = std::exchange(s_constructorArguments, {});
    m_object = object;
    m_logic = windowLogic;
    cachedVisible = Visible();
}

Weak<SceneObject> GameUIComponent::Find(const std::string& id) const {
    auto found = KXEGuiExtensions::GetUIObjectByID(m_object, id);
    if (!found) DebugUtil::LogError(id, "控件未找到 rootname=", m_object->Name());  // "widget not found"
    return found;
}

void GameUIComponent::InitChild(const Ref<GameUIComponent>& widget) {
    children.emplace_back(widget);
    if (m_logic) m_logic->AddComponent(widget);
    // The press effect is the first scale tween of style OnPress.
    for (auto& tween : widget->m_object->GetAll<KXGUI::TweenScale>()) {
        if (tween->style != UITweener::Style::OnPress) continue;
        tween->SetEnabled(false);
        widget->pressEffect = tween;
        // A press handler that the widget's constructor has added replaces the press effect.
        if (!widget->WasPressHandlerAdded())
            widget->Listener()->onDown = Bind<&GameUIComponent::onPressEffect>(widget.Get());
        break;
    }
    widget->OnInit();
    widget->CallOnShowIfVisible();
}

void GameUIComponent::DisposeChild(const Weak<GameUIComponent>& child) {
    std::erase(children, child);
    if (child->Visible()) child->SkipTweensAndCallOnHide();
    child->Dispose();
}

void GameUIComponent::Dispose() {
    Ref<GameUIComponent> keep(this);  // keeps it in memory until the end of this function
    RunHideActions();                 // what AtHide() and WhileShown() have registered
    OnDispose();
    for (auto& child : std::exchange(children, {}))
        if (child) child->Dispose();
    Retire();  // Callbacks that are bound to this widget no longer run.
    if (m_logic) m_logic->RemoveComponent(*this);
}

// Widgets store themselves in the listener of their object.
Weak<GameUIComponent> KXEGuiExtensions::ToGameUIComponent(const Weak<SceneObject>& object) {
    auto listener = object ? object->Get<EventTriggerListener>() : Weak<EventTriggerListener>();
    return listener ? dynamic_cast<GameUIComponent*>(listener->parameter.Get()) : nullptr;
}

void GameUIComponent::onPressEffect() {
    auto control = GetComponent<Control>();
    bool isDisabled = control && !control->IsInteractable();
    if (pressEffect && !isDisabled && CanPlayPressEffect()) pressEffect->ResetAndPlayForward();
}

void GameUIComponent::SetCloseBtnID(const std::string& id) {
    auto close = Make<GameUIComponent>(id);
    if (!close) return;
    close->AddClickCallBack(Bind(this, [this] {
        SetVisible(false);
        EngineCoreEvents::AudioEvents::PlayEffectAudio(EngineCommonAudioKey::Close_Window, {});
    }));
}

void GameUIComponent::SetVisible(bool visible) {
    if (!m_object) return;
    cachedVisible = visible;  // the requested state; Visible() stays true until the tweens for hiding end
    if (!visible && !Visible()) return;

    TimeModule::Instance().RemoveTimeaction(Bind<&GameUIComponent::setClose>(this));
    isHiding = false;
    if (visible)
        setShowEffect();
    else
        setHideEffect();
}

void GameUIComponent::setShowEffect() {
    SetActiveWithCallbacks(true);
    float seconds = PlayShowTweens(*m_object);
    if (seconds > 0) TimeModule::Instance().SetTimeout(Bind<&GameUIComponent::checkPos>(this), seconds);
}
void GameUIComponent::setHideEffect() {
    isHiding = true;
    // Unlike Visible(), IsActive() is false below an inactive parent, where tweens don't run.
    float seconds = m_object->IsActive() ? PlayHideTweens(*m_object) : 0;
    TimeModule::Instance().SetTimeout(Bind<&GameUIComponent::setClose>(this), seconds, /*loop=*/false,
                                      /*canPause=*/false);
}

// Called when the tweens for hiding have ended.
void GameUIComponent::setClose() {
    // A timer that has run out calls this a frame later. By then, the widget may have been shown again.
    if (!std::exchange(isHiding, false)) return;
    SetActiveWithCallbacks(false);
}

void GameUIComponent::SetActiveWithCallbacks(bool active) {
    if (active == Visible()) return;
    m_object->SetActive(active);
    if (active)
        CallOnShowIfVisible();
    else
        CallOnHide();
}

void GameUIComponent::CallOnHide() {
    RunHideActions();
    OnHide();
}

void GameUIComponent::CallOnShow(const Value& param) {
    m_wasOnShowCalled = true;
    RunHideActions();  // They haven't run yet if the widget was hidden by SetActive(false).
    // A press effect that was interrupted may have left the widget at another scale.
    if (pressEffect) {
        pressEffect->SetEnabled(false);
        SetScale(pressEffect->from);
    }
    OnShow(param);
}

// `Parameter` is a public field: the code that shows the widget can set it for OnShow().
void GameUIComponent::CallOnShowIfVisible() {
    if (Visible() && m_logic && m_logic->IsShown()) CallOnShow(Parameter);
}

void GameUIComponent::SkipTweensAndCallOnHide() {
    if (!m_object) return;
    if (!isHiding) return CallOnHide();
    // Skip the rest of the tweens for hiding. setClose() calls CallOnHide().
    TimeModule::Instance().RemoveTimeaction(Bind<&GameUIComponent::setClose>(this));
    setClose();
}

// Called after the tweens for showing. If one that moves the widget, or an object below it, was interrupted,
// puts that object at its final position.
void GameUIComponent::checkPos() {
    for (auto& tween : GetComponents<KXGUI::TweenPosition>())
        if (tween->style == UITweener::Style::OnShow && tween->Owner()->IsActive() &&
            !Near(tween->CurrentValue(), tween->to))
            tween->SetCurrentValue(tween->to);
}

void GameUIComponent::PlayTweenFowrard(const SafeAction<>& onFinish) {
    auto tweens = m_object->GetAll<KXGUI::UITweener>();  // not those of objects below it
    if (onFinish && !tweens.empty()) tweens.back()->AddOnFinished(onFinish);
    for (auto& tween : tweens) tween->ResetAndPlayForward();
}

Vec2 GameUIComponent::PositionInParent() const {
    auto rect = Widget();  // the object's RectTransform; null outside the canvas
    return rect ? rect->AnchoredPosition() : Vec2(m_object->GetTransform()->LocalPosition());
}
void GameUIComponent::SetPositionInParent(const Vec2& position) {
    if (auto rect = Widget()) return rect->SetAnchoredPosition(position);
    auto transform = m_object->GetTransform();
    transform->SetLocalPosition({position, transform->LocalPosition().z});
}

}  // namespace EngineCore
