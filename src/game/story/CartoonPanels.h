#pragma once
#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "platform/Component.h"
#include "platform/assets/AssetKinds.h"

namespace QuarinGame {

// Direction of a panel in a comic puzzle. All panels point left at first. The order is that of anticlockwise
// quarter turns.
enum class ENUM_ITEM_DIRECTION { E_LEFT, E_DOWN, E_RIGHT, E_UP };
enum class ENUM_ROTATE_DIR { E_CLOCKWISE, E_ANTI_CLOCKWISE };
ENUM_ITEM_DIRECTION TurnedByQuarter(ENUM_ITEM_DIRECTION direction, ENUM_ROTATE_DIR rotation);

// On the root of a comic puzzle's prefab. The panels are the children of the object "Play_Rect" and fill it.
class CartoonTemplate final : public Platform::Component {
public:
    float m_min_width = 150, m_min_height = 150;  // size of a cell
    Platform::Vec2 Cell() const { return {m_min_width, m_min_height}; }

    void VisitFields(Platform::FieldVisitor& fields) override;
};

// How the player can move a panel. A long one covers two cells, and turns about the centre of one of them.
enum class ENUM_CARTOON_ITEM_TYPE { E_SQUARE_FIXED, E_SQUARE_DRAG, E_SQUARE_ROTATE, E_LONGRECT_ROTATE };

// On a panel of a comic puzzle. Each video clip of the panel shows a figure that enters through one "door"
// and leaves through another. There are two doors on each side, numbered clockwise from 1 at the top left.
// When the panel is turned, each door keeps its number but moves to another place. Places are numbered in the
// same way, but stay where they are.
class CartoonFixed final : public Platform::Component {
public:
    // Not doors: a clip with the exit C_FAIL_DOOR or C_WIN_DOOR ends the run through the panels.
    static constexpr int C_FAIL_DOOR = 0, C_WIN_DOOR = 9;
    static constexpr int C_DEFAULT_ENTER_DOOR = 4;  // exit place of an imaginary panel before the first one

    struct VideoItem {
        int m_exit = C_FAIL_DOOR;  // a door, but a place in the result of GetVideo()
        Platform::Ref<Platform::VideoClip> m_video;
    };

    void Init();  // resets the direction and removes all clips
    // The name consists of page, panel, entrance door and exit door, such as "1-4-7-3". Clips with other
    // names are never played, but GetFirstClip() can return them.
    void Add(const std::string& name, const Platform::Ref<Platform::VideoClip>& video);
    Platform::Ref<Platform::VideoClip> GetFirstClip() const;

    // The clip to play after the previous panel was left at the given place. Empty if no clip enters there.
    std::optional<VideoItem> GetVideo(int previousExit) const;
    // The place of this panel that touches the given place of the previous panel.
    static int GetEntrancePlace(int previousExit);
    int GetFirstEntrancePlace() const;  // place of the entrance with the lowest door number; 0 without clips
    // Relative to the panel's centre. The edges are at -1 and 1.
    static Platform::Vec2 GetDoorPosition(int place);
    // Whether a clip of the previous panel leads into this panel if this panel has the given direction.
    bool CanFollow(const CartoonFixed& previous, ENUM_ITEM_DIRECTION direction) const;

    ENUM_CARTOON_ITEM_TYPE m_item_type = ENUM_CARTOON_ITEM_TYPE::E_SQUARE_FIXED;
    ENUM_ITEM_DIRECTION direction = ENUM_ITEM_DIRECTION::E_LEFT;

    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    static int GetEnterDoor(int previousExit, ENUM_ITEM_DIRECTION direction);
    int GetExitDoor(int door) const;  // the place of a door

    std::vector<Platform::Ref<Platform::VideoClip>> m_videos;
    std::map<int, VideoItem> m_entrance_2_video_dict;  // keys and exits are doors
};
constexpr std::array<const char*, 4> NamesOf(ENUM_CARTOON_ITEM_TYPE) {
    return {"fixed", "drag", "rotate", "longRotate"};
}

}  // namespace QuarinGame
