#pragma once
#include <vector>

#include "game/story/CartoonPanels.h"
#include "platform/render/VideoPlayer.h"
#include "ui/windows/GameUIComponent.h"

namespace QuarinGame {

// Plays the clips of a panel.
class CartoonPlayer final : public EngineCore::GameUIComponent {
public:
    using Clip = Platform::Ref<Platform::VideoClip>;

    SafeAction<> OnFinished;

    void Play(const Clip& clip);
    void Reset(const Clip& clip);  // Shows its first picture.
    void Stop() { videoPlayer->Pause(); }

private:
    void OnInit() override;
    void OnDispose() override;

    Platform::Weak<Platform::VideoPlayer> videoPlayer = GetComponent<Platform::VideoPlayer>();
};

// The widget of a panel. This base class is for panels that can't be moved.
class CartoonFixedView : public EngineCore::GameUIComponent {
public:
    SafeAction<int /*exit*/> OnVideoFinished;

    const Platform::Weak<CartoonFixed> m_model = GetComponent<CartoonFixed>();
    int Item_index = 0;  // the panel's cell; for a long panel the one about which it turns

    virtual void Reset() { Rewind(); }  // Call after the panel got new clips.
    // Moves the panel to a cell with the centre pos. Returns the covered cells, or none if it doesn't fit.
    virtual std::vector<int> SetAnchorPosAndReturnOccupyIndex(const Platform::Vec2& pos, int index,
                                                              int columns);
    virtual bool CanBeExchanged() const { return false; }  // Whether other panels may take its place.

    void Rewind();
    bool Play(int previousExit);  // Returns false if no clip begins there.
    void Stop() { m_player->Stop(); }

protected:
    void OnInit() override;
    void PutOnTop();
    Platform::Vec2 PointerOnBoard(const Platform::Vec2& pointer) const;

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
    SafeFunc<ENUM_ROTATE_DIR, bool> IsCanDrag;  // whether it may turn to the next quarter
    SafeAction<> OnDragging;                    // The panel has a new direction.
    SafeAction<> OnTurnRefused;                 // The player tries in vain to turn it.

    ENUM_ITEM_DIRECTION direction = ENUM_ITEM_DIRECTION::E_LEFT;

    void Reset() override;

protected:
    void OnInit() override;
    virtual void DirChanged() {}

private:
    void StopTurning();
    void Turn(const Platform::Vec2& delta, const Platform::Vec2& pointer);
    void ChangeDir(ENUM_ROTATE_DIR sense);
    void RefuseTurn(float step);
    void GoBack();
    float Angle() const { return gameObject()->GetTransform()->LocalEuler().z; }

    float m_refused = 0;       // degrees of the current drag that were refused
    bool m_hasTurned = false;  // whether the current drag has changed the direction
};

// Turns about its centre, together with its doors.
class CartoonSquareRotateView final : public CartoonRotateView {
    void DirChanged() override { m_model->direction = direction; }
};

// Turns about one of its two cells. Its doors don't turn.
class CartoonLongRotateView final : public CartoonRotateView {
public:
    int Tail_index = 0;  // the other cell

    std::vector<int> SetAnchorPosAndReturnOccupyIndex(const Platform::Vec2& pos, int index,
                                                      int columns) override;
};

}  // namespace QuarinGame
