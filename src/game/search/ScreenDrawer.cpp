#include "game/search/ScreenDrawer.h"

#include <algorithm>
#include <limits>

#include "events/InputEvent.h"
#include "events/game/GameStatus.h"
#include "events/game/MainGameEvents.h"
#include "platform/Clock.h"
#include "platform/pointer/Gestures.h"

namespace QuarinGame {

using namespace Platform;
namespace InputEvent = EngineCore::EngineCoreEvents::InputEvent;

constexpr float brushDistance = 3;  // from the board's camera

void ScreenDrawer::Awake() {
    MonoSingleton::Awake();
    InitBrushCamera();
    GameEvents::MainGameEvents::OnGameStatusChange += Bind<&ScreenDrawer::OnGameStatusChange>(this);
}
void ScreenDrawer::InitBrushCamera() {
    m_brushCamera = Owner()->Add<Camera>();
    m_brushCamera->mask = {1u << LayerDefine::SceneDrawingBoardLayer};
    m_brushCamera->orthographic = true;
    m_brushCamera->nearest = 1;
    m_brushCamera->farthest = 10;
    m_brushCamera->depth = -5;
}
void ScreenDrawer::OnEnable() {
    m_brushCamera->target =
        Make<RenderTexture>(static_cast<int>(Camera::screenSize.x), static_cast<int>(Camera::screenSize.y));
    m_brushCamera->SetEnabled(true);
    InputEvent::OnTouchDown += Bind<&ScreenDrawer::OnTouchDown>(this);
    InputEvent::OnSwipe += Bind<&ScreenDrawer::OnDrawing>(this);
    InputEvent::OnSwipeEnd += Bind<&ScreenDrawer::OnDrawingEnd>(this);
    InputEvent::OnOneFingerTouchup += Bind<&ScreenDrawer::OnDrawingEnd>(this);
    if (paintBrushMode == PaintBrushMode::SINGLE) PaintAt(Camera::screenSize * 0.5f);
}
void ScreenDrawer::OnDisable() {
    OnDrawingEnd({});
    m_wasTorchFetched = false;
    m_brushCamera->SetEnabled(false);
    m_brushCamera->target = nullptr;
    InputEvent::OnTouchDown -= Bind<&ScreenDrawer::OnTouchDown>(this);
    InputEvent::OnSwipe -= Bind<&ScreenDrawer::OnDrawing>(this);
    InputEvent::OnSwipeEnd -= Bind<&ScreenDrawer::OnDrawingEnd>(this);
    InputEvent::OnOneFingerTouchup -= Bind<&ScreenDrawer::OnDrawingEnd>(this);
}
const Ref<RenderTexture>& ScreenDrawer::DrawingTexture() const { return m_brushCamera->target; }

void ScreenDrawer::Begin(PaintBrushMode mode) {
    SetEnabled(false);
    paintBrushMode = mode;
    bool isTorch = mode == PaintBrushMode::SINGLE;
    BrushTime = isTorch ? std::numeric_limits<float>::infinity() : GameConst::TRAIL_BRUSH_TIME;
    BrushFadeoutTime = isTorch ? GameConst::DARK_SCENE_BRUSH_FADE_TIME : GameConst::BRUSH_FADEOUT_TIME;
    SetEnabled(true);
}

void ScreenDrawer::OnTouchDown(const Gesture& gesture) {
    if (paintBrushMode != PaintBrushMode::SINGLE) return;
    m_wasTorchFetched = !IsLit(gesture.position);
    PaintAt(gesture.position);
}
bool ScreenDrawer::IsLit(const Vec2& screen) const {
    constexpr float reach = 0.3f;  // of the torch, in heights of the screen
    return !m_brushes.empty() && m_brushes.front()->Status() != PaintBrush::BrushStatus::WAITING &&
           glm::distance(screen, m_lastPainted) < reach * Camera::screenSize.y;
}
void ScreenDrawer::OnDrawing(const Gesture& gesture) {
    constexpr float SWIPE_THRESHOLD = 0.1f;  // pixels, squared
    if (glm::dot(gesture.deltaPosition, gesture.deltaPosition) >= SWIPE_THRESHOLD) PaintAt(gesture.position);
}
void ScreenDrawer::PaintAt(const Vec2& screen) {
    m_lastPainted = screen;
    if (!m_currentBrush || Clock::Time() - m_currentBrush->BrushStartTime() > BrushTime) ChangeBrush();
    m_currentBrush->MoveTo(m_brushCamera->ScreenToWorld({screen, brushDistance}));
}
// A trail goes on where the next swipe begins, if that is soon.
void ScreenDrawer::OnDrawingEnd(const Gesture&) {
    if (paintBrushMode != PaintBrushMode::SINGLE || !m_currentBrush) return;
    m_currentBrush->ForceBeginFade();
    m_currentBrush = {};
}

void ScreenDrawer::ChangeBrush() {
    // There is a single torch, and it is taken up again while it fades.
    bool isTorch = paintBrushMode == PaintBrushMode::SINGLE;
    auto free = std::find_if(m_brushes.begin(), m_brushes.end(), [&](auto& brush) {
        return isTorch || brush->Status() == PaintBrush::BrushStatus::WAITING;
    });
    if (free != m_brushes.end())
        m_currentBrush = *free;
    else
        m_currentBrush = m_brushes.emplace_back(isTorch ? Ref<PaintBrush>(Make<OneTimeBrush>(*Owner()))
                                                        : Make<TrailPaintBrush>(*Owner()));
    m_currentBrush->InitBrush(BrushFadeoutTime);
}

void ScreenDrawer::Update() {
    if (m_pauseTime >= 0) return;
    for (auto& brush : m_brushes) brush->Tick();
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
    for (auto& brush : m_brushes) brush->ResumeBrush(Clock::Time() - m_pauseTime);
    m_pauseTime = -1;
}

}  // namespace QuarinGame
