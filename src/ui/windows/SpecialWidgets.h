#pragma once
#include "events/game/GameStatus.h"
#include "ui/windows/BasicWidgets.h"

namespace EngineCore {

// A picture of its own, fetched by name.
class GameTexture : public GameUIComponent {
public:
    void SetTextureName(const std::string& name);
    std::string TextureName() const;  // of what it shows
    Weak<Platform::RawImage> RawImage() const { return tex; }
    Weak<KXGUI::LazyImageLoader> LazyLoader() const { return GetComponent<KXGUI::LazyImageLoader>(); }
    void SetGray(bool gray) override { SetGrayMaterial(tex, gray); }

private:
    Weak<Platform::RawImage> tex = GetComponent<Platform::RawImage>();
};

// An image that runs empty, such as a prop on its cool-down.
class GameFilledImage : public GameImage {
public:
    void SetFillTime(float seconds);
    void SetGameStatus(QuarinGame::GameStatus status);  // it rests while the search does

protected:
    void ForceUpdate() override;
    void OnHide() override;

private:
    float m_FillTime = 0, m_passed = 0;  // seconds
    bool m_isRun = false, m_pause = false;
};

// A number that rolls to another one within a second, in a window that ticks.
class GameLabelExtend : public GameLabel {
public:
    void SetChangeTextRoll(int start, int end);

protected:
    void OnUpdate() override;

private:
    int m_startNumber = 0, m_endNumber = 0;
    float m_passed = 1;  // seconds
};

// Opens the web address that its label shows.
class GameHyperlinkButton : public GameButton {
protected:
    void OnInit() override;
};

}  // namespace EngineCore
