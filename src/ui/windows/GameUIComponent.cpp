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

GameUIComponent::GameUIComponent() {
    auto [object, logic] = std::exchange(s_nextBinding, {});
    m_object = object;
    m_logic = logic;
    cachedVisible = Visible();
}

Weak<SceneObject> GameUIComponent::Find(const std::string& id) const {
    auto found = KXEGuiExtensions::GetUIObjectByID(m_object, id);
    if (!found) DebugUtil::LogError(id, "控件未找到 rootname=", m_object->Name());
    return found;
}

void GameUIComponent::InitChild(const Ref<GameUIComponent>& widget) {
    children.emplace_back(widget);
    if (m_logic) m_logic->AddComponent(widget);
    for (auto& tween : widget->m_object->GetAll<KXGUI::TweenScale>()) {
        if (tween->style != UITweener::Style::OnPress) continue;
        tween->SetEnabled(false);
        widget->pressEffect = tween;
        if (!widget->HasPressHandler())
            widget->Listener()->onDown = Bind<&GameUIComponent::onPressEffect>(widget.Get());
        break;
    }
    widget->OnInit();
    widget->NotifyShownIfVisible();
}

void GameUIComponent::DisposeChild(const Weak<GameUIComponent>& child) {
    std::erase(children, child);
    if (child->Visible()) child->NotifyHidden();
    child->Dispose();
}

void GameUIComponent::Dispose() {
    Ref<GameUIComponent> keep(this);
    UndoAll();
    OnDispose();
    for (auto& child : std::exchange(children, {}))
        if (child) child->Dispose();
    Retire();
    if (m_logic) m_logic->RemoveComponent(*this);
}

Weak<GameUIComponent> KXEGuiExtensions::ToGameUIComponent(const Weak<SceneObject>& object) {
    auto listener = object ? object->Get<EventTriggerListener>() : Weak<EventTriggerListener>();
    return listener ? dynamic_cast<GameUIComponent*>(listener->parameter.Get()) : nullptr;
}

void GameUIComponent::onPressEffect() {
    // A disabled button would stay enlarged.
    auto control = GetComponent<Selectable>();
    bool isClickable = !control || control->IsInteractable();
    if (pressEffect && isClickable && PlaysPressEffect()) pressEffect->ResetAndPlayForward();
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
    cachedVisible = visible;
    if (!visible && !Visible()) return;

    TimeModule::Instance().RemoveTimeaction(Bind<&GameUIComponent::setClose>(this));
    isHiding = false;
    if (visible)
        setShowEffect();
    else
        setHideEffect();
}

void GameUIComponent::setShowEffect() {
    ActivateAndNotify(true);
    float seconds = PlayShowTweens(*m_object);
    if (seconds > 0) TimeModule::Instance().SetTimeout(Bind<&GameUIComponent::checkPos>(this), seconds);
}
void GameUIComponent::setHideEffect() {
    isHiding = true;
    // Tweens don't run below an inactive parent.
    float seconds = m_object->IsActive() ? PlayHideTweens(*m_object) : 0;
    TimeModule::Instance().SetTimeout(Bind<&GameUIComponent::setClose>(this), seconds);
}

// Called when the tweens for hiding have ended.
void GameUIComponent::setClose() {
    if (!std::exchange(isHiding, false)) return;  // The widget was shown again in the same frame.
    ActivateAndNotify(false);
}

void GameUIComponent::ActivateAndNotify(bool visible) {
    if (visible == Visible()) return;
    m_object->SetActive(visible);
    if (visible)
        NotifyShownIfVisible();
    else
        Hide();
}

void GameUIComponent::Hide() {
    UndoAll();
    OnHide();
}

void GameUIComponent::NotifyShown(const Value& param) {
    m_isNotified = true;
    UndoAll();  // in case that the widget was deactivated without a call of OnHide()
    // Undo a press effect that was interrupted.
    if (pressEffect) {
        pressEffect->SetEnabled(false);
        SetScale(pressEffect->from);
    }
    OnShow(param);
}

void GameUIComponent::NotifyShownIfVisible() {
    if (Visible() && m_logic && m_logic->IsShown()) NotifyShown(Parameter);
}

void GameUIComponent::NotifyHidden() {
    if (!m_object) return;
    if (!isHiding) return Hide();
    // The window closes during the hide tweens: skip the rest of them.
    TimeModule::Instance().RemoveTimeaction(Bind<&GameUIComponent::setClose>(this));
    setClose();
}

// Called when the tweens for showing have ended. Moves the widget to its final position if a slide was
// interrupted.
void GameUIComponent::checkPos() {
    for (auto& slide : GetComponents<KXGUI::TweenPosition>())
        if (slide->style == UITweener::Style::OnShow && slide->Owner()->IsActive() &&
            !Near(slide->Read(), slide->to))
            slide->Write(slide->to);
}

void GameUIComponent::PlayTweenFowrard(const SafeAction<>& onFinish) {
    auto tweens = m_object->GetAll<KXGUI::UITweener>();
    auto longest = std::max_element(tweens.begin(), tweens.end(),
                                    [](auto& a, auto& b) { return a->RunTime() < b->RunTime(); });
    if (onFinish && longest != tweens.end()) (*longest)->AddOnFinished(onFinish);
    for (auto& tween : tweens) tween->ResetAndPlayForward();
}

Vec2 GameUIComponent::PositionInParent() const {
    auto rect = Widget();
    return rect ? rect->AnchoredPosition() : Vec2(m_object->GetTransform()->LocalPosition());
}
void GameUIComponent::SetPositionInParent(const Vec2& position) {
    if (auto rect = Widget()) return rect->SetAnchoredPosition(position);
    auto transform = m_object->GetTransform();
    transform->SetLocalPosition({position, transform->LocalPosition().z});
}

}  // namespace EngineCore
