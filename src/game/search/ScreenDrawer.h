#pragma once
#include <vector>

#include "config/local/GameConst.h"
#include "engine/kernel/Singleton.h"
#include "game/search/PaintBrush.h"
#include "platform/render/Camera.h"

namespace Platform {
struct Gesture;
}

namespace QuarinGame {

enum class GameStatus;

// A black board as large as the screen, on which a finger paints white. Nobody sees it: it is the mask of the
// fog and of the darkness. It ends with its scene.
class ScreenDrawer final : public EngineCore::MonoSingleton<ScreenDrawer> {
public:
    enum class PaintBrushMode { SINGLE, MULTIPLE };  // one torch, or trails

    // Wipes the board, and begins with a new picture. A torch lies lit in its middle until somebody takes it,
    // and again whenever the board is switched on.
    void Begin(PaintBrushMode mode);
    // Seconds, as the mode wants them: for so long a brush follows the finger before another one does, and so
    // long fades one that is taken from now on.
    float BrushTime = GameConst::TRAIL_BRUSH_TIME, BrushFadeoutTime = GameConst::BRUSH_FADEOUT_TIME;

    // None while it is switched off; another one each time that it is switched on.
    const Platform::Ref<Platform::RenderTexture>& DrawingTexture() const;
    Platform::Weak<Platform::Camera> ScreenDrawingBoardCamera() const { return m_brushCamera; }

    // Whether the last finger came down where the torch had to be fetched first: nobody could see anything
    // there.
    bool WasTorchFetched() const { return m_wasTorchFetched; }

    // For pauses: nothing fades meanwhile.
    void PauseAllBrush();
    void ResumeAllBrush();

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

private:
    void InitBrushCamera();
    void OnTouchDown(const Platform::Gesture& gesture);
    void OnDrawing(const Platform::Gesture& gesture);
    void OnDrawingEnd(const Platform::Gesture& gesture);
    void OnGameStatusChange(GameStatus status);
    void PaintAt(const Platform::Vec2& screen);
    bool IsLit(const Platform::Vec2& screen) const;
    void ChangeBrush();

    PaintBrushMode paintBrushMode = PaintBrushMode::MULTIPLE;
    Platform::Weak<Platform::Camera> m_brushCamera;
    std::vector<Platform::Ref<PaintBrush>> m_brushes;  // waiting ones too
    Platform::Weak<PaintBrush> m_currentBrush;         // follows the finger
    Platform::Vec2 m_lastPainted{0};                   // on the screen
    bool m_wasTorchFetched = false;
    double m_pauseTime = -1;  // since when; -1: no pause
};

}  // namespace QuarinGame
