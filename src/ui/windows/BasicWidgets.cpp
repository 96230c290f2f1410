#include "ui/windows/BasicWidgets.h"

#include "events/AudioEvents.h"
#include "platform/render/Material.h"
#include "ui/toolkit/ButtonEffects.h"

namespace EngineCore {

using namespace Platform;

// A widget, such as GameButton, controls an object of a window through the object's components. `label`,
// `image` and `button` are these components, or null if the object has none of that kind.

void SetGrayMaterial(const Weak<Graphic>& graphic, bool gray) {
    static const auto grayMaterial = Platform::Make<Material>(Shader::Find("UI/Gray"));
    if (graphic) graphic->SetMaterial(gray ? grayMaterial : Ref<Material>());
}

void GameTextComponent::SetText(const std::string& text) {
    if (label) label->SetText(text);
}
void GameTextComponent::SetColor(const Colour& colour) {
    if (label) label->SetColour(colour);
}

void GameImage::SetSprite(const std::string& name) {
    if (auto loader = LazyLoader())  // null if the image can't load sprites by name
        loader->SetSpriteName(name.empty() || name.find('.') != name.npos ? name : name + ".png");
}
std::string GameImage::Sprite() const {
    auto loader = LazyLoader();
    return loader ? loader->SpriteName() : "";
}

void GameButton::AddClickCallBack(const VoidDelegate& handler) {
    Listener()->onClick = Bind(this, [this] {
        if (!ClickSound.empty()) EngineCoreEvents::AudioEvents::PlayEffectAudio(ClickSound, {});
    });
    Listener()->onClick += handler;
}

// A button can have two press effects: a UIButtonScale component, and a scale tween of style OnPress.
static void EnablePressEffects(const GameButton& button, bool enable) {
    if (auto effect = button.GetComponent<KXGUI::UIButtonScale>()) effect->SetEnabled(enable);
    if (enable) return;  // Nothing to do for the tween: the next press starts it.
    // If the button is disabled while it is pressed, the tween must not leave it enlarged.
    for (auto& tween : button.gameObject()->GetAll<KXGUI::TweenScale>()) {
        if (tween->style != KXGUI::UITweener::Style::OnPress) continue;
        tween->SetEnabled(false);
        tween->ResetToBeginning();
    }
}

void GameButton::SetEnable(bool enable) {
    if (!button || enable == Enable()) return;
    button->SetEnabled(enable);
    EnablePressEffects(*this, enable);
    if (image) image->SetRayTarget(enable);  // whether the image catches pointer events
    Listener()->SetEnabled(enable);
}

// False turns the button grey, but doesn't disable it.
void GameButton::SetShowEnable(bool enabled) {
    if (!button) return;
    auto colours = button->GetColours();
    colours.normal = enabled ? defaultColor : colours.disabled;
    button->SetColours(colours);
}
// False makes the button grey and not clickable. True undoes this, despite the name.
void GameButton::SetGrayAndUnClick(bool enabled) {
    SetShowEnable(enabled);
    if (button) button->SetInteractable(enabled);
    EnablePressEffects(*this, enabled);
}

// The red point is a dot that announces news. Make() finds its object below the button by the path redName.
void GameButton::SetRedPoint(bool show, const std::string& redName) {
    if (!m_imgRedPoint) m_imgRedPoint = Make<GameImage>(redName);
    if (m_imgRedPoint) m_imgRedPoint->SetVisible(show);
}

}  // namespace EngineCore
