#pragma once
#include <vector>

#include "game/story/CartoonPanels.h"
#include "platform/render/VideoPlayer.h"
#include "ui/windows/GameUIComponent.h"

namespace QuarinGame {

// The screen of a panel.
class CartoonPlayer final : public EngineCore::GameUIComponent {
public:
    using Clip = Platform::Ref<Platform::MovingClip>;

    SafeAction<> OnFinished;

    void Play(const Clip& clip);
    void Reset(const Clip& clip);  // to its first picture
    void Stop() { videoPlayer->Pause(); }

private:
    void OnInit() override;
    void OnDispose() override;

    Platform::Weak<Platform::VideoPlayer> videoPlayer = GetComponent<Platform::VideoPlayer>();
};

// A panel before the player's eyes, in which a traveller comes and goes. This one is pinned to its cell.
class CartoonFixedView : public EngineCore::GameUIComponent {
public:
    SafeAction<int /*exit*/> OnVideoFinished;

    const Platform::Weak<CartoonFixed> m_model = GetComponent<CartoonFixed>();
    int Item_index = 0;  // its cell; the one about which it turns, if it covers two

    virtual void Reset() { Rewind(); }  // its clips are others now
    // Lays it on a cell with that middle. Gives the cells that it covers now; none when it has no room.
    virtual std::vector<int> SetAnchorPosAndReturnOccupyIndex(const Platform::Vec2& pos, int index,
                                                              int columns);
    virtual bool CanBeExchanged() const { return false; }  // makes room for others

    void Rewind();
    bool Play(int previousExit);  // false when nobody can come in there
    void Stop() { m_player->Stop(); }

protected:
    void OnInit() override;
    void PutOnTop();
    Platform::Vec2 PointerOnBoard(const Platform::Vec2& pointer) const;

private:
    EngineCore::Weak<CartoonPlayer> m_player = Make<CartoonPlayer>(gameObject());
    int m_cur_exit = 0;
};

// One that can be dragged to another one's place.
class CartoonDragView final : public CartoonFixedView {
public:
    SafeAction<> Dragging, DragMoveEnd;
    int Home_index = 0;  // where it lay when the drag began

    bool CanBeExchanged() const override { return true; }

private:
    void OnInit() override;

    Platform::Vec2 m_grip{0};  // from the pointer to its middle
};

// One that turns under the finger, quarter by quarter.
class CartoonRotateView : public CartoonFixedView {
public:
    SafeFunc<ENUM_ROTATE_DIR, bool> IsCanDrag;  // whether it may go on to the next quarter
    SafeAction<> OnDragging;                    // it has come there
    SafeAction<> OnPuzzled;                     // the player wonders why it doesn't turn

    ENUM_ITEM_DIRECTION direction = ENUM_ITEM_DIRECTION::E_LEFT;

    void Reset() override;

protected:
    void OnInit() override;
    virtual void DirChanged() {}

private:
    void StopTurning();
    void Turn(const Platform::Vec2& delta, const Platform::Vec2& pointer);
    void ChangeDir(ENUM_ROTATE_DIR sense);
    void Resist(float step);
    void GoBack();
    float Angle() const { return gameObject()->GetTransform()->LocalEuler().z; }

    float m_refused = 0;       // degrees of this drag
    bool m_hasTurned = false;  // in this drag
};

// About its own middle: its doors turn with it.
class CartoonSquareRotateView final : public CartoonRotateView {
    void DirChanged() override { m_model->direction = direction; }
};

// About one of its two cells. What is drawn on it reads the same in each direction.
class CartoonLongRotateView final : public CartoonRotateView {
public:
    int Tail_index = 0;  // the other cell

    std::vector<int> SetAnchorPosAndReturnOccupyIndex(const Platform::Vec2& pos, int index,
                                                      int columns) override;
};

}  // namespace QuarinGame
