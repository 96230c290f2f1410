#pragma once
#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "platform/Component.h"
#include "platform/assets/AssetKinds.h"

namespace QuarinGame {

// Direction of a panel. An unturned panel points left, and each quarter turn is anticlockwise.
enum class ENUM_ITEM_DIRECTION { E_LEFT, E_DOWN, E_RIGHT, E_UP };
enum class ENUM_ROTATE_DIR { E_CLOCKWISE, E_ANTI_CLOCKWISE };
ENUM_ITEM_DIRECTION Turned(ENUM_ITEM_DIRECTION direction, ENUM_ROTATE_DIR sense);

// On the root of a comic puzzle's prefab. The panels are the children of its "Play_Rect", and fill it.
class CartoonTemplate final : public Platform::Component {
public:
    float m_min_width = 150, m_min_height = 150;  // size of a cell
    Platform::Vec2 Cell() const { return {m_min_width, m_min_height}; }

    void VisitFields(Platform::FieldVisitor& fields) override;
};

// How the player can move a panel. A long one covers two cells, and turns about the centre of one of them.
enum class ENUM_CARTOON_ITEM_TYPE { E_SQUARE_FIXED, E_SQUARE_DRAG, E_SQUARE_ROTATE, E_LONGRECT_ROTATE };

// On a panel of a comic puzzle. Each of its clips leads from one door to another. There are two doors on each
// side, numbered clockwise from 1 at the top left. The doors turn with the panel and keep their numbers. A
// place is numbered in the same way, but doesn't turn: it is where a door is now.
class CartoonFixed final : public Platform::Component {
public:
    static constexpr int C_FAIL_DOOR = 0, C_WIN_DOOR = 9, C_DEFAULT_ENTER_DOOR = 4;

    struct VideoItem {
        int m_exit = C_FAIL_DOOR;
        Platform::Ref<Platform::VideoClip> m_video;
    };

    void Init();  // Resets the direction and removes all clips.
    // The name says page, panel, entrance and exit door, such as "1-4-7-3". The panel ignores clips with
    // other names, but GetFirstClip() can still return them.
    void Add(const std::string& name, const Platform::Ref<Platform::VideoClip>& video);
    Platform::Ref<Platform::VideoClip> GetFirstClip() const;

    // The clip that continues one that left the previous panel at the given place. m_exit is a place, too.
    std::optional<VideoItem> GetVideo(int previousExit) const;
    // The place of this panel that touches the given place of the previous one.
    static int GetEntrancePlace(int previousExit);
    int GetFirstEntrancePlace() const;  // place of the entrance with the lowest door number; 0 without clips
    static Platform::Vec2 GetDoorPosition(int place);  // from the panel's centre, in half panel sizes
    // Whether a clip of the previous panel leads into this one if this one has the given direction.
    bool CanFollow(const CartoonFixed& before, ENUM_ITEM_DIRECTION direction) const;

    ENUM_CARTOON_ITEM_TYPE m_item_type = ENUM_CARTOON_ITEM_TYPE::E_SQUARE_FIXED;
    ENUM_ITEM_DIRECTION direction = ENUM_ITEM_DIRECTION::E_LEFT;

    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    static int GetEnterDoor(int previousExit, ENUM_ITEM_DIRECTION direction);
    int GetExitDoor(int door) const;

    std::vector<Platform::Ref<Platform::VideoClip>> m_videos;
    std::map<int, VideoItem> m_entrance_2_video_dict;
};
constexpr std::array<const char*, 4> NamesOf(ENUM_CARTOON_ITEM_TYPE) {
    return {"fixed", "drag", "rotate", "longRotate"};
}

}  // namespace QuarinGame
