#pragma once
#include <vector>

#include "game/story/CartoonPanels.h"
#include "platform/render/VideoPlayer.h"
#include "ui/windows/GameUIComponent.h"

namespace QuarinGame {

// Widgets of the panels of a comic puzzle, which lie on a grid of cells. There is a class for each way in
// which the player can move a panel.

// The player swaps and turns the panels, then lets a figure walk through them. Each panel plays a video clip
// in which the figure enters and leaves through "doors" in the panel's edge. "Slots" are the fixed places of
// the doors, numbered from 1 to 8: a turn can move a door to another slot. A clip that ends the walk has
// C_WIN_DOOR (the puzzle is solved) or C_FAIL_DOOR in place of an exit slot.

// Plays the video clips of a panel.
class CartoonPlayer final : public EngineCore::GameUIComponent {
public:
    using Clip = Platform::Ref<Platform::VideoClip>;

    SafeAction<> OnFinished;

    void Play(const Clip& clip);
    void Reset(const Clip& clip);  // shows the first frame of the clip
    void Stop() { videoPlayer->Pause(); }

private:
    void OnInit() override;
    void OnDispose() override;

    Platform::Weak<Platform::VideoPlayer> videoPlayer = GetComponent<Platform::VideoPlayer>();
};

// A panel that can't be moved, and the base class of the others.
class CartoonFixedView : public EngineCore::GameUIComponent {
public:
    SafeAction<int /*exitSlot*/> OnVideoFinished;

    const Platform::Weak<CartoonFixed> m_model = GetComponent<CartoonFixed>();  // clips and doors
    int Item_index = 0;  // the panel's cell; for a long panel the cell about which it turns

    virtual void Reset() { Rewind(); }  // for a new level: also undoes the player's turns
    // Moves the panel to a cell, whose centre is pos. Returns all cells that the panel covers, or none if it
    // doesn't fit. columns and rows: size of the board in cells.
    virtual std::vector<int> SetAnchorPosAndReturnOccupyIndex(const Platform::Vec2& pos, int cell,
                                                              int columns, int rows);
    virtual bool CanBeExchanged() const { return false; }  // whether other panels can swap cells with it

    void Rewind();  // shows the first frame of the first clip
    // Plays the clip that begins where the figure left the previous panel. False if there is none. For the
    // first panel, pass C_DEFAULT_ENTER_DOOR.
    bool Play(int previousExitSlot);
    void Stop() { m_player->Stop(); }

protected:
    void OnInit() override;
    void PutOnTop();
    Platform::Vec2 PointerToBoard(const Platform::Vec2& pointer) const;  // converts a screen point

private:
    EngineCore::Weak<CartoonPlayer> m_player = Make<CartoonPlayer>(gameObject());
    int m_cur_exit = CartoonFixed::C_FAIL_DOOR;  // exit slot of the clip that was played last
};

// A panel that can be dragged onto another one, to swap them.
class CartoonDragView final : public CartoonFixedView {
public:
    SafeAction<> Dragging, DragMoveEnd;  // called at each movement, and when the panel is released

    bool CanBeExchanged() const override { return true; }

private:
    void OnInit() override;
};

// A panel that the player turns by dragging. When released, it snaps to a quarter turn.
class CartoonRotateView : public CartoonFixedView {
public:
    SafeFunc<ENUM_ROTATE_DIR, bool> IsCanDrag;  // whether the next quarter turn is allowed
    SafeAction<> OnDragging;                    // called when the panel has a new direction
    SafeAction<> OnTurnRefused;                 // called when the player tries a turn that isn't allowed

    ENUM_ITEM_DIRECTION direction = ENUM_ITEM_DIRECTION::E_LEFT;  // how far it is turned; E_LEFT: not at all

    void Reset() override;

protected:
    void OnInit() override;
    virtual void DirChanged() {}

private:
    void StopAnimation();
    void Turn(const Platform::Vec2& pointerMovement, const Platform::Vec2& pointer);
    void ChangeDir(ENUM_ROTATE_DIR rotation);
    void RefuseTurn(float degrees);
    void SnapToDirection();
    float Angle() const { return gameObject()->GetTransform()->LocalEuler().z; }  // degrees anticlockwise

    Platform::Vec3 m_ori_rot{0};  // rotation at the start of the level, in degrees
    float m_refusedDegrees = 0;   // sum of the turns that the current drag has tried but that aren't allowed
    bool m_hasTurned = false;     // whether the current drag has changed the direction
};

// A square panel, which turns about its centre. Its doors turn with it.
class CartoonSquareRotateView final : public CartoonRotateView {
    void DirChanged() override { m_model->doorDirection = direction; }
};

// A panel that covers two cells and turns about one of them. Its turns only rearrange the board: the doors
// keep their slots.
class CartoonLongRotateView final : public CartoonRotateView {
public:
    int Tail_index = 0;  // the other cell

    std::vector<int> SetAnchorPosAndReturnOccupyIndex(const Platform::Vec2& pos, int cell, int columns,
                                                      int rows) override;
};

}  // namespace QuarinGame
