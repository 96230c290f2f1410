#pragma once
#include <vector>

#include "config/local/GameConst.h"
#include "engine/kernel/MemoryPool.h"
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

    // Switches the board on with a new, black texture. The torch lights its middle until the first swipe.
    void Begin(PaintBrushMode mode);
    // Seconds, as the mode wants them: for so long a brush follows the finger before another one does, and so
    // long fades one that is taken from now on.
    float BrushTime = GameConst::TRAIL_BRUSH_TIME, BrushFadeoutTime = GameConst::BRUSH_FADEOUT_TIME;

    // None while it is switched off; another one each time that it is switched on.
    const Platform::Ref<Platform::RenderTexture>& DrawingTexture() const;
    Platform::Weak<Platform::Camera> ScreenDrawingBoardCamera() const { return m_brushCamera; }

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
    void OnDrawing(const Platform::Gesture& gesture);
    void OnDrawingEnd(const Platform::Gesture& gesture);
    void OnGameStatusChange(GameStatus status);
    void PaintAt(const Platform::Vec2& screen);
    void ChangeBrush();
    void RecycleBrush(const Platform::Ref<PaintBrush>& brush);

    PaintBrushMode paintBrushMode = PaintBrushMode::MULTIPLE;
    Platform::Weak<Platform::Camera> m_brushCamera;
    std::vector<Platform::Ref<PaintBrush>> m_currentActiveBrushList;  // the newest is the last
    EngineCore::MemoryPool<Platform::Ref<PaintBrush>> m_idleTrails{20}, m_idleTorches{1};
    Platform::Weak<PaintBrush> m_currentBrush;  // follows the finger
    double m_pauseTime = -1;                    // since when; -1: no pause
};

}  // namespace QuarinGame
