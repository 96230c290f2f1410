#pragma once
#include "events/game/GameStatus.h"
#include "ui/windows/BasicWidgets.h"

namespace EngineCore {

// A RawImage whose texture is loaded by name.
class GameTexture : public GameUIComponent {
public:
    void SetTextureName(const std::string& name);
    std::string TextureName() const;  // of the loaded texture
    Weak<Platform::RawImage> RawImage() const { return tex; }
    Weak<KXGUI::LazyImageLoader> LazyLoader() const { return GetComponent<KXGUI::LazyImageLoader>(); }
    void SetGray(bool gray) override { SetGrayMaterial(tex, gray); }

private:
    Weak<Platform::RawImage> tex = GetComponent<Platform::RawImage>();
};

// An image whose visible part shrinks to nothing within a given time, such as the cool-down of a prop. The
// UILogicBase of its window must set NeedUpdateByFrame.
class GameFilledImage : public GameImage {
public:
    void SetFillTime(float seconds);  // shows the full image, which then empties; 0: empties it at once
    // PAUSE stops the shrinking, GAMING continues it. Other values have no effect.
    void SetGameStatus(QuarinGame::GameStatus status);

protected:
    void ForceUpdate() override;
    void OnHide() override;

private:
    float m_FillTime = 0, m_elapsed = 0;  // in seconds
    bool m_isRun = false;                 // the time hasn't run out yet; also true during a pause
    bool m_pause = false;
};

// A label with a number that counts to its new value in steps of 1, at most one in each frame. After a second
// it shows the new value, even if it hasn't counted that far. The UILogicBase of its window must set
// NeedUpdateByFrame.
class GameLabelExtend : public GameLabel {
public:
    void SetChangeTextRoll(int start, int end);

protected:
    void OnUpdate() override;

private:
    bool m_isRoll = false;                 // whether it is counting
    int m_number = 0, m_endNumber = 0;     // the number that is shown, and its new value
    float m_speed = 0;                     // seconds from one step to the next
    float m_curTime = 0, m_totalTime = 0;  // since the last step and since the start, in seconds
};

// A button that opens the web address in its label, without a click sound.
class GameHyperlinkButton : public GameButton {
protected:
    void OnInit() override;
};

}  // namespace EngineCore
