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

// How many quarter turns anticlockwise a panel is turned, from E_LEFT (none) on. The names tell where a long
// panel's second cell then lies, seen from the cell about which the panel turns.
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
// through one "door" and leaves through another.
class CartoonFixed final : public Platform::Component {
public:
    // "Slots" are the eight points on a panel's edge where doors can be. Doors turn with a square panel,
    // slots never turn. In unturned and in long panels, each door is in the slot with the same number:
    //      1 2
    //    8     3
    //    7     4
    //      6 5

    // Exits that are neither doors nor slots, but end the walk: the figure is lost, or the player has won.
    static constexpr int C_FAIL_DOOR = 0, C_WIN_DOOR = 9;
    static constexpr int C_DEFAULT_ENTER_DOOR = 4;  // the previousExitSlot for the first panel

    struct VideoItem {
        // C_FAIL_DOOR, C_WIN_DOOR or a door; in the result of GetVideo() that door's slot.
        int m_exit = C_FAIL_DOOR;
        Platform::Ref<Platform::VideoClip> m_video;
    };

    void Init();  // resets the direction and removes all clips
    // The name must end with the numbers of the entrance door and the exit door, such as 7 and 3 in
    // "1-4-7-3". A clip with an invalid name is never played.
    void Add(const std::string& name, const Platform::Ref<Platform::VideoClip>& video);
    // The clip whose first frame is shown until the panel plays. Null without clips.
    Platform::Ref<Platform::VideoClip> GetFirstClip() const;

    // The clip to play after the figure left the previous panel at the given slot, with its exit slot in
    // m_exit. Empty if the figure can't enter this panel there.
    std::optional<VideoItem> GetVideo(int previousExitSlot) const;
    // The slot where the figure enters a panel after it left the previous one at the given slot.
    static int EntranceSlotAfter(int previousExitSlot);
    int AnyEntranceSlot() const;  // a slot where the figure can enter; 0 without clips
    // Relative to the panel's centre. The edges are at -1 and 1.
    static Platform::Vec2 GetSlotPosition(int slot);
    // Whether a clip of the previous panel would lead into this panel if this panel had the given direction.
    bool CanFollow(const CartoonFixed& previous, ENUM_ITEM_DIRECTION newDirection) const;

    ENUM_CARTOON_ITEM_TYPE m_item_type = ENUM_CARTOON_ITEM_TYPE::E_SQUARE_FIXED;
    // How far the doors are turned: for long panels always E_LEFT, even if the panel itself is turned.
    ENUM_ITEM_DIRECTION direction = ENUM_ITEM_DIRECTION::E_LEFT;

    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    // The door where the figure would enter if this panel had the given direction.
    static int GetEnterDoor(int previousExitSlot, ENUM_ITEM_DIRECTION direction);
    int GetExitDoor(int door) const;  // returns the slot of a door

    std::vector<Platform::Ref<Platform::VideoClip>> m_videos;
    std::map<int, VideoItem> m_entrance_2_video_dict;  // by entrance door
};
// Names in prefab files.
constexpr std::array<const char*, 4> NamesOf(ENUM_CARTOON_ITEM_TYPE) {
    return {"fixed", "drag", "rotate", "longRotate"};
}

}  // namespace QuarinGame
