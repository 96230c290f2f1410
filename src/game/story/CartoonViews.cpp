#include "game/story/CartoonViews.h"

#include <cmath>

#include "platform/canvas/Image.h"
#include "platform/canvas/ScreenPoints.h"
#include "ui/toolkit/LazyLoad.h"

namespace QuarinGame {

using namespace Platform;
using KXGUI::CustomTweenRotation;
using KXGUI::KXGUITools::UICamera;

// The panels of a comic puzzle lie on a board, a grid whose cells are numbered row by row. These widgets let
// the player drag or turn a panel, and play its video clips. They don't know the other panels: the puzzle's
// window (CartoonUI) handles their callbacks, to swap panels, to forbid turns, and to play the next panel.

static constexpr float quarterTurn = 90;  // in degrees
// A direction counts quarter turns anticlockwise. E_LEFT is 0: the panel isn't turned.
static float AngleOf(ENUM_ITEM_DIRECTION direction) { return quarterTurn * static_cast<float>(direction); }
static ENUM_ITEM_DIRECTION DirectionOf(float angle) {  // from 0 to 360 degrees
    return ENUM_ITEM_DIRECTION(std::lround(angle / quarterTurn) % 4);
}

void CartoonPlayer::OnInit() {
    auto size = videoPlayer->GetRect()->Size() * 2.f;  // Videos have twice the canvas resolution.
    videoPlayer->target = Platform::Make<RenderTexture>(static_cast<int>(size.x), static_cast<int>(size.y));
    videoPlayer->playOnAwake = false;
    videoPlayer->onEnd = Bind(this, [this] { OnFinished(); });
    GetComponent<RawImage>()->SetTexture(videoPlayer->target);
}
void CartoonPlayer::OnDispose() {
    videoPlayer->SetClip({});
    videoPlayer->target = {};
}
void CartoonPlayer::Play(const Clip& clip) {
    videoPlayer->SetClip(clip);
    videoPlayer->Play();
}
void CartoonPlayer::Reset(const Clip& clip) {
    videoPlayer->SetClip(clip);
    videoPlayer->Pause();  // at the first frame
}

void CartoonFixedView::OnInit() {
    m_player->OnFinished = Bind(this, [this] { OnVideoFinished(m_cur_exit); });
}

std::vector<int> CartoonFixedView::SetAnchorPosAndReturnOccupyIndex(const Vec2& pos, int cell,
                                                                    int /*columns*/, int /*rows*/) {
    Item_index = cell;
    Widget()->SetAnchoredPosition(pos);
    return {cell};
}

void CartoonFixedView::Rewind() { m_player->Reset(m_model->GetFirstClip()); }
// A figure walks from panel to panel. It leaves each at an "exit slot", one of 8 numbered places on the edge.
bool CartoonFixedView::Play(int previousExitSlot) {
    auto clip = m_model->GetVideo(previousExitSlot);
    if (!clip) return false;
    m_cur_exit = clip->exitSlot;
    m_player->Play(clip->video);
    return true;
}

void CartoonFixedView::PutOnTop() {  // The last sibling is drawn above the others.
    gameObject()->SetSiblingIndex(static_cast<int>(gameObject()->Parent()->ChildCount()));
}
Vec2 CartoonFixedView::PointerToBoard(const Vec2& pointer) const {
    auto board = gameObject()->Parent()->GetRect();
    return ScreenToLocalOnPlane(*board, pointer, UICamera.Get()).value_or(Vec2(0));
}

void CartoonDragView::OnInit() {
    CartoonFixedView::OnInit();
    AddDragStartCallBack(Bind(this, [this] { PutOnTop(); }));
    // The first movement counts from the press. On a slow computer, it can be a large part of the drag.
    AddDragCallBack(Bind(this, [this](Weak<SceneObject>, const Vec2& movement, const Vec2& pointer) {
        auto onBoard = PointerToBoard(pointer) - PointerToBoard(pointer - movement);
        Widget()->SetAnchoredPosition(Widget()->AnchoredPosition() + onBoard);
        Dragging();  // The window swaps the panel with others that it passes.
    }));
    AddDragEndCallBack(Bind(this, [this] { DragMoveEnd(); }));
}

void CartoonRotateView::OnInit() {
    CartoonFixedView::OnInit();
    m_ori_rot = gameObject()->GetTransform()->LocalEuler();
    AddDragStartCallBack(Bind(this, [this] {
        StopAnimation();
        m_refusedDegrees = 0;
        m_hasTurned = false;
        PutOnTop();
    }));
    AddDragCallBack(Bind(this, [this](Weak<SceneObject>, const Vec2& pointerMovement, const Vec2& pointer) {
        Turn(pointerMovement, pointer);
    }));
    AddDragEndCallBack(Bind<&CartoonRotateView::SnapToDirection>(this));
}

// Called when a level starts. Shows the first frame of the first clip, and the panel turned as in the
// template.
void CartoonRotateView::Reset() {
    CartoonFixedView::Reset();
    StopAnimation();
    gameObject()->GetTransform()->SetLocalEuler(m_ori_rot);
    direction = DirectionOf(Angle());
    DirChanged();
}
void CartoonRotateView::StopAnimation() {
    for (auto& tween : gameObject()->GetAll<CustomTweenRotation>()) tween->SetEnabled(false);
}

void CartoonRotateView::Turn(const Vec2& pointerMovement, const Vec2& pointer) {
    auto centre = Widget()->AnchoredPosition();
    auto from = PointerToBoard(pointer - pointerMovement) - centre, to = PointerToBoard(pointer) - centre;
    // The angle between both vectors; positive means anticlockwise.
    float cross = from.x * to.y - from.y * to.x;
    float degrees = glm::degrees(std::atan2(cross, glm::dot(from, to)));
    // At most a quarter turn, so that no direction is skipped. On a slow computer, a quick drag makes it in
    // one frame. A movement across the centre has a large angle by accident: limit it to an eighth turn, which
    // alone doesn't change the direction.
    constexpr float centreRadius = 20;  // in canvas units
    bool crossesCentre = std::abs(cross) < centreRadius * glm::distance(from, to);
    float limit = crossesCentre ? quarterTurn / 2 : quarterTurn;
    degrees = std::clamp(degrees, -limit, limit);
    auto rotation = degrees < 0 ? ENUM_ROTATE_DIR::E_CLOCKWISE : ENUM_ROTATE_DIR::E_ANTI_CLOCKWISE;
    // How far the panel would then be from the angle to which it snaps when the player releases it.
    float newOffset = std::remainder(Angle() + degrees - AngleOf(direction), 360.f);
    // IsCanDrag() tells whether the other panels allow the next quarter turn. Turning back towards the angle
    // to which the panel snaps is always allowed.
    bool isTurningBack = newOffset * degrees <= 0;
    if (!IsCanDrag(rotation) && !isTurningBack) return RefuseTurn(degrees);
    gameObject()->GetTransform()->SetLocalEuler({0, 0, Angle() + degrees});
    if (std::abs(newOffset) > quarterTurn / 2) ChangeDir(rotation);
}
void CartoonRotateView::ChangeDir(ENUM_ROTATE_DIR rotation) {
    direction = TurnedByQuarter(direction, rotation);
    m_hasTurned = true;
    DirChanged();  // lets subclasses react
    OnDragging();  // Despite its name, only tells the window that the direction has changed.
}

// Called for each movement of a turn that isn't allowed. When these movements add up to a clear attempt,
// calls OnTurnRefused, once in a drag, unless the drag has already changed the direction.
void CartoonRotateView::RefuseTurn(float degrees) {
    constexpr float clearAttempt = 20;  // in degrees
    bool wasClear = std::abs(m_refusedDegrees) >= clearAttempt;
    m_refusedDegrees += degrees;
    if (!wasClear && !m_hasTurned && std::abs(m_refusedDegrees) >= clearAttempt) OnTurnRefused();
}

void CartoonRotateView::SnapToDirection() {
    constexpr float seconds = 0.5f;
    CustomTweenRotation::Begin(gameObject(), seconds, Vec3(0, 0, AngleOf(direction)));
}

// Only called at the start of a level. Of the two cells that the panel then covers, `cell` is the left or
// upper one. The panel turns about Item_index, so its pivot must be the centre of that cell.
std::vector<int> CartoonLongRotateView::SetAnchorPosAndReturnOccupyIndex(const Vec2& pos, int cell,
                                                                         int columns, int rows) {
    using enum ENUM_ITEM_DIRECTION;
    bool isHorizontal = direction == E_LEFT || direction == E_RIGHT;
    bool isAtTheEdge = isHorizontal ? cell % columns == columns - 1 : cell / columns == rows - 1;
    if (isAtTheEdge) return {};
    int secondCell = cell + (isHorizontal ? 1 : columns);
    float cellWidth = Widget()->Size().x / 2;
    Vec2 toSecondCell = isHorizontal ? Vec2(cellWidth, 0) : Vec2(0, -cellWidth);
    bool turnsAboutSecond = direction == E_LEFT || direction == E_UP;
    Item_index = turnsAboutSecond ? secondCell : cell;
    Tail_index = turnsAboutSecond ? cell : secondCell;
    Widget()->SetAnchoredPosition(turnsAboutSecond ? pos + toSecondCell : pos);
    return {Item_index, Tail_index};
}

}  // namespace QuarinGame
