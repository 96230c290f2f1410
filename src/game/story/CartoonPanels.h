#pragma once
#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "platform/Component.h"
#include "platform/assets/AssetKinds.h"

namespace QuarinGame {

// In a comic puzzle, panels lie on a board, which is a grid of cells. The player swaps and turns them, then
// lets a figure walk through them, row by row. Each panel plays a video clip in which the figure crosses it.
// The walk stops early at a panel without a clip that begins where the figure comes in.

enum class ENUM_CARTOON_ITEM_TYPE {
    E_SQUARE_FIXED,     // can't be moved or turned
    E_SQUARE_DRAG,      // can be dragged onto another panel of this type, to swap them
    E_SQUARE_ROTATE,    // can be turned about its centre
    E_LONGRECT_ROTATE,  // covers two cells: its head, about whose centre it can be turned, and its tail
};
// The names of these types in prefab files.
constexpr std::array<const char*, 4> NamesOf(ENUM_CARTOON_ITEM_TYPE) {
    return {"fixed", "drag", "rotate", "longRotate"};
}

// How far a panel is turned, in degrees anticlockwise. The names tell on which side of its head a long panel
// then has its tail.
enum class ENUM_ITEM_DIRECTION { E_LEFT /*0*/, E_DOWN /*90*/, E_RIGHT /*180*/, E_UP /*270*/ };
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

// Component of every panel, not only of fixed ones. In a clip, the figure enters and leaves the panel through
// "doors" in its edge, which turn with the panel. "Slots" are the fixed places on the edge of its cell where
// the doors can be. Both have these numbers, so door 1 is in slot 1 until the panel is turned:
//      1 2
//    8     3
//    7     4
//      6 5
// For doors and slots, a long panel counts as an unturned square one: its turns only rearrange the board.
class CartoonFixed final : public Platform::Component {
public:
    // A clip that ends the walk has one of these numbers in place of an exit door.
    static constexpr int C_FAIL_DOOR = 0;  // the walk has failed; the player can try again
    static constexpr int C_WIN_DOOR = 9;   // the puzzle is solved

    // The figure enters each panel opposite to where it left the previous one: after slot 4, at slot 7.
    static int EntranceSlotAfter(int previousExitSlot);
    // Relative to the centre of the cell, in units of half a cell. y points upwards.
    static Platform::Vec2 GetSlotPosition(int slot);

    void Init();  // removes all clips and turns the doors back
    // The last two numbers of the name are the entrance and the exit: "1-4-7-3" leads from door 7 to door 3.
    // The others don't matter here. A clip with an invalid name is never played.
    void Add(const std::string& name, const Platform::Ref<Platform::VideoClip>& video);
    // The clip whose first frame is shown until the panel plays. Null without clips.
    Platform::Ref<Platform::VideoClip> GetFirstClip() const;

    struct ClipToPlay {
        int exitSlot;  // or C_FAIL_DOOR or C_WIN_DOOR
        Platform::Ref<Platform::VideoClip> video;
    };
    // The clip to play after the figure left the previous panel at the given slot. Empty if no clip begins
    // where the figure then enters this panel.
    std::optional<ClipToPlay> GetVideo(int previousExitSlot) const;
    // Despite its name, an exit slot: pass it for the first panel, as if there were another one before it.
    static constexpr int C_DEFAULT_ENTER_DOOR = 4;

    int AnyEntranceSlot() const;  // a slot where one of the clips begins; 0 without clips
    // Whether a clip of the previous panel would lead into this panel if this panel had the given direction.
    bool CanFollow(const CartoonFixed& previous, ENUM_ITEM_DIRECTION ownDirection) const;

    ENUM_CARTOON_ITEM_TYPE m_item_type = ENUM_CARTOON_ITEM_TYPE::E_SQUARE_FIXED;
    // How far the doors are turned: as far as the panel, but always E_LEFT (not at all) in a long one.
    ENUM_ITEM_DIRECTION doorDirection = ENUM_ITEM_DIRECTION::E_LEFT;

    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    struct VideoItem {
        int m_exit = C_FAIL_DOOR;  // a door, C_FAIL_DOOR or C_WIN_DOOR
        Platform::Ref<Platform::VideoClip> m_video;
    };

    // The door through which the figure would enter this panel if its doors had the given direction.
    static int GetEnterDoor(int previousExitSlot, ENUM_ITEM_DIRECTION direction);
    // Despite its name, returns the slot of an exit door. Returns C_FAIL_DOOR and C_WIN_DOOR as they are.
    int GetExitDoor(int door) const;

    std::vector<Platform::Ref<Platform::VideoClip>> m_videos;
    std::map<int, VideoItem> m_entrance_2_video_dict;  // by entrance door
};

}  // namespace QuarinGame
