#include "game/search/ScreenDrawer.h"

#include <limits>

#include "events/InputEvent.h"
#include "events/game/GameStatus.h"
#include "events/game/MainGameEvents.h"
#include "platform/Clock.h"
#include "platform/pointer/Gestures.h"

namespace QuarinGame {

using namespace Platform;
namespace InputEvent = EngineCore::EngineCoreEvents::InputEvent;

// Brushes paint white holes into the black mask of fog or darkness. In fog, swipes leave trails. Each brush
// draws one trail, for at most BrushTime seconds: then the next brush continues the swipe. In the dark, there
// is a single brush: the light of a torch, which follows the finger.
void ScreenDrawer::Awake() {
    MonoSingleton::Awake();
    InitBrushCamera();
    GameEvents::MainGameEvents::OnGameStatusChange += Bind<&ScreenDrawer::OnGameStatusChange>(this);
}
// Creates the camera that draws the brushes into the mask, a texture.
void ScreenDrawer::InitBrushCamera() {
    m_brushCamera = Owner()->Add<Camera>();
    m_brushCamera->visibleLayers = {1u << LayerDefine::SceneDrawingBoardLayer};
    m_brushCamera->orthographic = true;
    m_brushCamera->nearest = 1;
    m_brushCamera->farthest = 10;
    m_brushCamera->depth = -5;  // drawn before the main camera, which uses the mask
}
void ScreenDrawer::OnEnable() {
    m_brushCamera->target =
        Make<RenderTexture>(static_cast<int>(Camera::screenSize.x), static_cast<int>(Camera::screenSize.y));
    m_brushCamera->SetEnabled(true);
    InputEvent::OnSwipe += Bind<&ScreenDrawer::OnDrawing>(this);
    InputEvent::OnSwipeEnd += Bind<&ScreenDrawer::OnDrawingEnd>(this);
}
void ScreenDrawer::OnDisable() {
    m_brushCamera->SetEnabled(false);
    m_brushCamera->target = nullptr;
    InputEvent::OnSwipe -= Bind<&ScreenDrawer::OnDrawing>(this);
    InputEvent::OnSwipeEnd -= Bind<&ScreenDrawer::OnDrawingEnd>(this);
}
const Ref<RenderTexture>& ScreenDrawer::DrawingTexture() const { return m_brushCamera->target; }

void ScreenDrawer::Begin(PaintBrushMode mode) {
    SetEnabled(false);  // so that SetEnabled(true) creates a new, black mask
    paintBrushMode = mode;
    bool isTorch = mode == PaintBrushMode::SINGLE;
    BrushTime = isTorch ? std::numeric_limits<float>::infinity() : GameConst::TRAIL_BRUSH_TIME;
    BrushFadeoutTime = isTorch ? GameConst::DARK_SCENE_BRUSH_FADE_TIME : GameConst::BRUSH_FADEOUT_TIME;
    SetEnabled(true);
    if (isTorch) PaintAt(Camera::screenSize * 0.5f);  // lights the middle until the first swipe
}

void ScreenDrawer::OnDrawing(const Gesture& gesture) {
    constexpr float SWIPE_THRESHOLD = 0.1f;  // square of a distance in pixels
    if (glm::dot(gesture.deltaPosition, gesture.deltaPosition) >= SWIPE_THRESHOLD) PaintAt(gesture.position);
}
void ScreenDrawer::PaintAt(const Vec2& screenPoint) {
    if (!m_currentBrush || Clock::Time() - m_currentBrush->BrushStartTime() > BrushTime) ChangeBrush();
    constexpr float distance = 3;  // from the camera, in world units
    m_currentBrush->MoveTo(m_brushCamera->ScreenToWorld({screenPoint, distance}));
}
void ScreenDrawer::OnDrawingEnd(const Gesture&) {
    // A trail fades by itself. Its brush stays the current one: a swipe soon afterwards continues the trail.
    if (paintBrushMode != PaintBrushMode::SINGLE || !m_currentBrush) return;
    m_currentBrush->ForceBeginFade();
    m_currentBrush = {};
}

void ScreenDrawer::ChangeBrush() {
    bool isTorch = paintBrushMode == PaintBrushMode::SINGLE;
    auto brush = (isTorch ? m_idleTorches : m_idleTrails).Alloc();  // null if no brush is idle
    // There is only one torch. If it is still fading, use it again.
    if (!brush && isTorch && !m_currentActiveBrushList.empty()) {
        brush = m_currentActiveBrushList.back();
        m_currentActiveBrushList.pop_back();
    }
    if (!brush)
        brush = isTorch ? Ref<PaintBrush>(Make<OneTimeBrush>(*Owner())) : Make<TrailPaintBrush>(*Owner());
    brush->InitBrush(BrushFadeoutTime);
    m_currentActiveBrushList.push_back(brush);
    m_currentBrush = brush;
}
void ScreenDrawer::RecycleBrush(const Ref<PaintBrush>& brush) {
    bool isTorch = brush->PaintBrushType == PaintBrush::BrushType::ONETIME_BRUSH;
    // Free() keeps the brush for reuse. It returns false if there are enough idle ones.
    if (!(isTorch ? m_idleTorches : m_idleTrails).Free(brush)) Destroy(brush->BrushObject());
}

void ScreenDrawer::Update() {
    if (m_pauseTime >= 0) return;  // paused
    std::erase_if(m_currentActiveBrushList, [this](auto& brush) {
        brush->Tick();
        bool hasEnded = brush->Status() == PaintBrush::BrushStatus::FADEEND;
        if (hasEnded) RecycleBrush(brush);
        return hasEnded;
    });
}

void ScreenDrawer::OnGameStatusChange(GameStatus status) {
    if (status == GameStatus::PAUSE) PauseAllBrush();
    if (status == GameStatus::GAMING) ResumeAllBrush();
}
void ScreenDrawer::PauseAllBrush() {
    if (m_pauseTime < 0) m_pauseTime = Clock::Time();
}
void ScreenDrawer::ResumeAllBrush() {
    if (m_pauseTime < 0) return;
    for (auto& brush : m_currentActiveBrushList) brush->ResumeBrush(Clock::Time() - m_pauseTime);
    m_pauseTime = -1;
}

}  // namespace QuarinGame
