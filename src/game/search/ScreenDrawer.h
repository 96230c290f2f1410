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

// Draws the mask of fog or darkness: a black texture of screen size with white holes, which stay clear. The
// player's swipes move brushes, which paint these holes, and a camera of its own draws the brushes into the
// texture. The component belongs to the current scene and is destroyed with it.
class ScreenDrawer final : public EngineCore::MonoSingleton<ScreenDrawer> {
public:
    // SINGLE: a torch lights a disc around the finger. MULTIPLE: swipes leave trails, which wipe away fog.
    enum class PaintBrushMode { SINGLE, MULTIPLE };

    // Enables the component with a new, black texture. The torch lights the middle until the first swipe.
    void Begin(PaintBrushMode mode);
    // In seconds; reset by Begin(). After BrushTime, a new brush continues the swipe with a new trail.
    float BrushTime = GameConst::TRAIL_BRUSH_TIME;
    float BrushFadeoutTime = GameConst::BRUSH_FADEOUT_TIME;  // how long a trail or the torch takes to fade

    // Null while the component is disabled. Each time it is enabled it gets a new texture.
    const Platform::Ref<Platform::RenderTexture>& DrawingTexture() const;
    Platform::Weak<Platform::Camera> ScreenDrawingBoardCamera() const { return m_brushCamera; }

    // Trails and the torch don't fade between these two calls.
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
    void PaintAt(const Platform::Vec2& screenPoint);
    void ChangeBrush();  // makes an idle or new brush the current one
    void RecycleBrush(const Platform::Ref<PaintBrush>& brush);

    PaintBrushMode paintBrushMode = PaintBrushMode::MULTIPLE;
    Platform::Weak<Platform::Camera> m_brushCamera;
    std::vector<Platform::Ref<PaintBrush>> m_currentActiveBrushList;  // painting or fading; newest last
    EngineCore::MemoryPool<Platform::Ref<PaintBrush>> m_idleTrails{/*max=*/20}, m_idleTorches{/*max=*/1};
    Platform::Weak<PaintBrush> m_currentBrush;  // follows the finger
    double m_pauseTime = -1;                    // when the current pause began; -1 without a pause
};

}  // namespace QuarinGame
