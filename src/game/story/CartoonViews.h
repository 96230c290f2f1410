#pragma once
#include <vector>

#include "game/story/CartoonPanels.h"
#include "platform/render/VideoPlayer.h"
#include "ui/windows/GameUIComponent.h"

namespace QuarinGame {

// Widgets of comic puzzles. Each panel of a puzzle has one of the views below, by how the player can move it.

// Plays the video clips of a panel.
class CartoonPlayer final : public EngineCore::GameUIComponent {
public:
    using Clip = Platform::Ref<Platform::VideoClip>;

    SafeAction<> OnFinished;

    void Play(const Clip& clip);
    void Reset(const Clip& clip);  // shows the first picture of the clip
    void Stop() { videoPlayer->Pause(); }

private:
    void OnInit() override;
    void OnDispose() override;

    Platform::Weak<Platform::VideoPlayer> videoPlayer = GetComponent<Platform::VideoPlayer>();
};

// A panel that can't be moved, and the base class of the others.
class CartoonFixedView : public EngineCore::GameUIComponent {
public:
    SafeAction<int /*exit place*/> OnVideoFinished;

    const Platform::Weak<CartoonFixed> m_model = GetComponent<CartoonFixed>();
    int Item_index = 0;  // the panel's cell; for a long panel the one about which it turns

    virtual void Reset() { Rewind(); }  // call after the panel got new clips
    // Moves the panel to the cell with this index, whose centre is pos. Returns all cells that the panel
    // covers, or none if it doesn't fit.
    virtual std::vector<int> SetAnchorPosAndReturnOccupyIndex(const Platform::Vec2& pos, int index,
                                                              int columns);
    virtual bool CanBeExchanged() const { return false; }  // whether other panels can swap cells with it

    void Rewind();
    bool Play(int previousExit);  // see CartoonFixed::GetVideo(); false if no clip enters there
    void Stop() { m_player->Stop(); }

protected:
    void OnInit() override;
    void PutOnTop();
    Platform::Vec2 PointerToBoard(const Platform::Vec2& pointer) const;

private:
    EngineCore::Weak<CartoonPlayer> m_player = Make<CartoonPlayer>(gameObject());
    int m_cur_exit = 0;
};

// A panel that can be dragged onto another one, to swap them.
class CartoonDragView final : public CartoonFixedView {
public:
    SafeAction<> Dragging, DragMoveEnd;

    bool CanBeExchanged() const override { return true; }

private:
    void OnInit() override;

    Platform::Vec2 m_pointerOffset{0};  // from the pointer to the panel's centre
};

// A panel that can be turned by dragging, in quarters.
class CartoonRotateView : public CartoonFixedView {
public:
    SafeFunc<ENUM_ROTATE_DIR, bool> IsCanDrag;  // whether the panel may turn to the next quarter
    SafeAction<> OnDragging;                    // called when the panel has a new direction
    SafeAction<> OnTurnRefused;                 // called when the player tries a turn that isn't allowed

    ENUM_ITEM_DIRECTION direction = ENUM_ITEM_DIRECTION::E_LEFT;

    void Reset() override;

protected:
    void OnInit() override;
    virtual void DirChanged() {}

private:
    void StopAnimation();
    void Turn(const Platform::Vec2& delta, const Platform::Vec2& pointer);
    void ChangeDir(ENUM_ROTATE_DIR rotation);
    void RefuseTurn(float degrees);
    void SnapToDirection();
    float Angle() const { return gameObject()->GetTransform()->LocalEuler().z; }

    float m_refusedDegrees = 0;  // how far the current drag tried to turn beyond what is allowed
    bool m_hasTurned = false;    // whether the current drag has changed the direction
};

// A square panel, which turns about its centre. Its doors turn with it.
class CartoonSquareRotateView final : public CartoonRotateView {
    void DirChanged() override { m_model->direction = direction; }
};

// A panel of two cells, which turns about one of them. Its doors keep their places.
class CartoonLongRotateView final : public CartoonRotateView {
public:
    int Tail_index = 0;  // the other cell

    std::vector<int> SetAnchorPosAndReturnOccupyIndex(const Platform::Vec2& pos, int index,
                                                      int columns) override;
};

}  // namespace QuarinGame
