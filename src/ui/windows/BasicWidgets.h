#pragma once
#include "engine/kernel/AudioModule.h"
#include "platform/canvas/Text.h"
#include "platform/pointer/Controls.h"
#include "ui/toolkit/LazyLoad.h"
#include "ui/windows/GameUIComponent.h"

namespace EngineCore {

using Platform::Colour;
using Platform::Ref;

// Sets or removes the material that shows a graphic in grey.
void SetGrayMaterial(const Weak<Platform::Graphic>& graphic, bool gray);

// Base of widgets with a text, such as labels, buttons and input fields.
class GameTextComponent : public GameUIComponent {
public:
    virtual void SetText(const std::string& text);  // the text itself, not a key of the language table
    void SetText(int64_t number) { SetText(std::to_string(number)); }
    virtual std::string Text() const { return label ? label->GetText() : ""; }
    void SetColor(const Colour& colour);
    Colour Color() const { return label ? label->GetColour() : Colour(); }
    Weak<Platform::Text> Label() const { return label; }

private:
    Weak<Platform::Text> label = GetComponent<Platform::Text>();  // null if there is none
};

class GameLabel : public GameTextComponent {};

class GameImage : public GameUIComponent {
public:
    // The name of the sprite to load; ".png" is optional. Has no effect on images without a LazyLoader().
    void SetSprite(const std::string& name);
    std::string Sprite() const;
    void SetColor(const Colour& colour) { image->SetColour(colour); }
    Colour Color() const { return image->GetColour(); }
    void SetFillAmmount(float amount) { image->SetFillAmount(amount); }  // visible part, 0 to 1
    float FillAmmount() const { return image->GetFillAmount(); }
    void SetEnableClick(bool catchesPointer) { image->SetRayTarget(catchesPointer); }
    void SetGray(bool gray) override { SetGrayMaterial(image, gray); }
    Weak<Platform::Image> GetSprite() const { return image; }  // the image component, not its sprite
    // The image component if it can load sprites by name, otherwise null.
    Weak<KXGUI::LazyLoadImage> LazyLoader() const { return dynamic_cast<KXGUI::LazyLoadImage*>(image.Get()); }

private:
    Weak<Platform::Image> image = GetComponent<Platform::Image>();
};

class GameButton : public GameTextComponent {
public:
    std::string ClickSound = EngineCommonAudioKey::Button_Click_Common;  // empty: none
    void AddClickCallBack(const VoidDelegate& handler) override;         // replaces the earlier handler

    // Three ways to disable the button, each with `false`:
    void SetEnable(bool enable);       // doesn't turn grey; objects behind it get the taps
    void SetShowEnable(bool enabled);  // only turns grey; its handler still runs and can tell the player why
    void SetGrayAndUnClick(bool enabled);  // turns grey; catches taps, but ignores them
    // Whether SetEnable() has enabled the button. The other two don't change this.
    bool Enable() const { return button && button->IsEnabled(); }

    void SetGray(bool gray) override { SetGrayMaterial(image, gray); }  // changes only the look
    // Shows or hides a red dot, which tells the player that there is something new. `redName` is the path of
    // its image; only the first call uses it.
    void SetRedPoint(bool show, const std::string& redName);

protected:
    bool CanPlayPressEffect() const override { return Enable(); }

private:
    Weak<Platform::Button> button = GetComponent<Platform::Button>();
    Weak<Platform::Image> image = GetComponent<Platform::Image>();
    Weak<GameImage> m_imgRedPoint;
    // The button's colour before SetShowEnable() changes it.
    Colour defaultColor = button ? button->GetColours().normal : Colour();
};

}  // namespace EngineCore
