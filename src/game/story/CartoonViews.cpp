#include "game/story/CartoonViews.h"

#include <cmath>

#include "platform/canvas/Image.h"
#include "platform/canvas/ScreenPoints.h"
#include "ui/toolkit/LazyLoad.h"

namespace QuarinGame {

using namespace Platform;
using KXGUI::CustomTweenRotation;
using KXGUI::KXGUITools::UICamera;

static constexpr float quarter = 90;  // degrees

void CartoonPlayer::OnInit() {
    auto size = videoPlayer->GetRect()->Size() * 2.f;  // Pictures have twice the canvas resolution.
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
    videoPlayer->Pause();
}

void CartoonFixedView::OnInit() {
    m_player->OnFinished = Bind(this, [this] { OnVideoFinished(m_cur_exit); });
}

std::vector<int> CartoonFixedView::SetAnchorPosAndReturnOccupyIndex(const Vec2& pos, int index, int) {
    Item_index = index;
    Widget()->SetAnchoredPosition(pos);
    return {index};
}

void CartoonFixedView::Rewind() { m_player->Reset(m_model->GetFirstClip()); }
bool CartoonFixedView::Play(int previousExit) {
    auto item = m_model->GetVideo(previousExit);
    if (!item) return false;
    m_cur_exit = item->m_exit;
    m_player->Play(item->m_video);
    return true;
}

void CartoonFixedView::PutOnTop() {
    gameObject()->SetSiblingIndex(static_cast<int>(gameObject()->Parent()->ChildCount()));
}
Vec2 CartoonFixedView::PointerOnBoard(const Vec2& pointer) const {
    auto board = gameObject()->Parent()->GetRect();
    return ScreenToLocalOnRect(*board, pointer, UICamera.Get()).value_or(Vec2(0));
}

void CartoonDragView::OnInit() {
    CartoonFixedView::OnInit();
    AddDragStartCallBack(Bind(this, [this](Weak<SceneObject>, const Vec2& pointer) {
        m_pointerOffset = Widget()->AnchoredPosition() - PointerOnBoard(pointer);
        PutOnTop();
    }));
    AddDragCallBack(Bind(this, [this](Weak<SceneObject>, const Vec2&, const Vec2& pointer) {
        Widget()->SetAnchoredPosition(PointerOnBoard(pointer) + m_pointerOffset);
        Dragging();
    }));
    AddDragEndCallBack(Bind(this, [this] { DragMoveEnd(); }));
}

void CartoonRotateView::OnInit() {
    CartoonFixedView::OnInit();
    AddDragStartCallBack(Bind(this, [this] {
        StopTurning();
        m_refused = 0;
        m_hasTurned = false;
        PutOnTop();
    }));
    AddDragCallBack(Bind(
        this, [this](Weak<SceneObject>, const Vec2& delta, const Vec2& pointer) { Turn(delta, pointer); }));
    AddDragEndCallBack(Bind<&CartoonRotateView::GoBack>(this));
}

void CartoonRotateView::Reset() {
    CartoonFixedView::Reset();
    direction = ENUM_ITEM_DIRECTION::E_LEFT;
    StopTurning();
    gameObject()->GetTransform()->SetLocalRotation(noRotation);
}
void CartoonRotateView::StopTurning() {
    for (auto& tween : gameObject()->GetAll<CustomTweenRotation>()) tween->SetEnabled(false);
}

void CartoonRotateView::Turn(const Vec2& delta, const Vec2& pointer) {
    auto middle = Widget()->AnchoredPosition();
    auto from = PointerOnBoard(pointer - delta) - middle, to = PointerOnBoard(pointer) - middle;
    float step = glm::degrees(std::atan2(from.x * to.y - from.y * to.x, glm::dot(from, to)));
    step = std::clamp(step, -quarter / 2, quarter / 2);  // One step can't skip a quarter.
    auto sense = step < 0 ? ENUM_ROTATE_DIR::E_CLOCKWISE : ENUM_ROTATE_DIR::E_ANTI_CLOCKWISE;
    float offset = std::remainder(Angle() + step - quarter * static_cast<float>(direction), 360.f);
    // If the next quarter is refused, the panel can still turn back to its resting angle.
    if (!IsCanDrag(sense) && offset * step > 0) return RefuseTurn(step);
    gameObject()->GetTransform()->SetLocalEuler({0, 0, Angle() + step});
    if (std::abs(offset) > quarter / 2) ChangeDir(sense);
}
void CartoonRotateView::ChangeDir(ENUM_ROTATE_DIR sense) {
    direction = Turned(direction, sense);
    m_hasTurned = true;
    DirChanged();
    OnDragging();
}

// Explains only after a clear attempt, and not if the same drag has already turned the panel.
void CartoonRotateView::RefuseTurn(float step) {
    constexpr float meant = 20;
    bool wasMeant = std::abs(m_refused) >= meant;
    m_refused += step;
    if (!wasMeant && !m_hasTurned && std::abs(m_refused) >= meant) OnTurnRefused();
}

void CartoonRotateView::GoBack() {
    CustomTweenRotation::Begin(gameObject(), 0.5f, Vec3(0, 0, quarter * static_cast<float>(direction)));
}

// The panel points left here, so the cell about which it turns is the right one of the two.
std::vector<int> CartoonLongRotateView::SetAnchorPosAndReturnOccupyIndex(const Vec2& pos, int index,
                                                                         int columns) {
    if (index % columns == columns - 1) return {};
    Tail_index = index;
    Item_index = index + 1;
    Widget()->SetAnchoredPosition(pos + Vec2(Widget()->Size().x / 2, 0));
    return {Item_index, Tail_index};
}

}  // namespace QuarinGame
