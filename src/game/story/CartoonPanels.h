#pragma once
#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "platform/Component.h"
#include "platform/assets/AssetKinds.h"

namespace QuarinGame {

// In a comic puzzle, the player swaps and turns panels until a figure can walk through all of them. The
// panels lie on a board, which is a grid of cells.

// How the player can move a panel. A long panel covers two cells, and turns about the centre of one of them.
enum class ENUM_CARTOON_ITEM_TYPE { E_SQUARE_FIXED, E_SQUARE_DRAG, E_SQUARE_ROTATE, E_LONGRECT_ROTATE };

// How far a panel is turned: E_LEFT means not at all, each further value one more quarter turn anticlockwise.
// The names suit long panels: the second cell is to the left of the cell about which the panel turns, below
// it, and so on.
enum class ENUM_ITEM_DIRECTION { E_LEFT, E_DOWN, E_RIGHT, E_UP };
enum class ENUM_ROTATE_DIR { E_CLOCKWISE, E_ANTI_CLOCKWISE };
ENUM_ITEM_DIRECTION TurnedByQuarter(ENUM_ITEM_DIRECTION direction, ENUM_ROTATE_DIR rotation);

// Component of the root of a comic puzzle's prefab. In it, the object "Play_Rect" is the board. Its children
// are the panels, which fill it.
class CartoonTemplate final : public Platform::Component {
public:
    float m_min_width = 150, m_min_height = 150;  // size of a cell, in canvas units
    Platform::Vec2 Cell() const { return {m_min_width, m_min_height}; }

    void VisitFields(Platform::FieldVisitor& fields) override;
};

// Component of each panel, not only of fixed ones. Each video clip of the panel shows a figure that enters
// through one "door" and leaves through another. Doors turn with a square panel, but not with a long one.
class CartoonFixed final : public Platform::Component {
public:
    // "Slots" are the eight points on a panel's edge where doors can be. They never turn. Until the panel is
    // turned, each door is in the slot with the same number:
    //      1 2
    //    8     3
    //    7     4
    //      6 5

    // Exits that are neither doors nor slots, but end the walk: the figure is lost, or the player has won.
    static constexpr int C_FAIL_DOOR = 0, C_WIN_DOOR = 9;
    static constexpr int C_DEFAULT_ENTER_DOOR = 4;  // exit slot of an imaginary panel before the first one

    struct VideoItem {
        // A door, C_FAIL_DOOR or C_WIN_DOOR. GetVideo() replaces a door by the slot where it is now.
        int m_exit = C_FAIL_DOOR;
        Platform::Ref<Platform::VideoClip> m_video;
    };

    void Init();  // resets the direction and removes all clips
    // The name must end with the numbers of the entrance door and the exit door, such as 7 and 3 in
    // "1-4-7-3". A clip with an invalid name is never played.
    void Add(const std::string& name, const Platform::Ref<Platform::VideoClip>& video);
    // The clip whose first picture is shown until the panel plays. Null without clips.
    Platform::Ref<Platform::VideoClip> GetFirstClip() const;

    // The clip to play after the figure left the previous panel at the given slot. Empty if no clip of this
    // panel begins at the opposite slot.
    std::optional<VideoItem> GetVideo(int previousExitSlot) const;
    // The slot of this panel that lies opposite the given slot of the previous panel.
    static int EntranceOpposite(int previousExitSlot);
    int GetFirstEntranceSlot() const;  // slot of the entrance with the lowest door number; 0 without clips
    // Relative to the panel's centre. The edges are at -1 and 1.
    static Platform::Vec2 GetSlotPosition(int slot);
    // Whether a clip of the previous panel would lead into this panel if this panel had the given direction.
    bool CanFollow(const CartoonFixed& previous, ENUM_ITEM_DIRECTION newDirection) const;

    ENUM_CARTOON_ITEM_TYPE m_item_type = ENUM_CARTOON_ITEM_TYPE::E_SQUARE_FIXED;
    // How far the doors are turned: always E_LEFT for long panels. CartoonRotateView::direction tells how far
    // the panel itself is turned.
    ENUM_ITEM_DIRECTION direction = ENUM_ITEM_DIRECTION::E_LEFT;

    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    static int GetEnterDoor(int previousExitSlot, ENUM_ITEM_DIRECTION direction);
    int GetExitDoor(int door) const;  // returns the slot of a door

    std::vector<Platform::Ref<Platform::VideoClip>> m_videos;
    std::map<int, VideoItem> m_entrance_2_video_dict;  // by entrance door; the exits are doors, too
};
// Names in prefab files.
constexpr std::array<const char*, 4> NamesOf(ENUM_CARTOON_ITEM_TYPE) {
    return {"fixed", "drag", "rotate", "longRotate"};
}

}  // namespace QuarinGame
