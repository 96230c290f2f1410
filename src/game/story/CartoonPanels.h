#pragma once
#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "platform/Component.h"
#include "platform/assets/AssetKinds.h"

namespace QuarinGame {

// Where a panel points: an unturned one to the left, then anticlockwise by quarters.
enum class ENUM_ITEM_DIRECTION { E_LEFT, E_DOWN, E_RIGHT, E_UP };
enum class ENUM_ROTATE_DIR { E_CLOCKWISE, E_ANTI_CLOCKWISE };
ENUM_ITEM_DIRECTION Turned(ENUM_ITEM_DIRECTION direction, ENUM_ROTATE_DIR sense);

// On the root of a comic that is to be put in order. Its panels lie in "Play_Rect" and fill it.
class CartoonTemplate final : public Platform::Component {
public:
    float m_min_width = 150, m_min_height = 150;  // of a cell
    Platform::Vec2 Cell() const { return {m_min_width, m_min_height}; }

    void VisitFields(Platform::FieldVisitor& fields) override;
};

// What the player can do with a panel. A long one covers two cells, and turns about one.
enum class ENUM_CARTOON_ITEM_TYPE { E_SQUARE_FIXED, E_SQUARE_DRAG, E_SQUARE_ROTATE, E_LONGRECT_ROTATE };

// On a panel: its clips, by the doors through which the traveller comes and goes. A panel has two doors on
// each side, counted clockwise from the left one on top. They keep their numbers when the panel is turned,
// but not their places.
class CartoonFixed final : public Platform::Component {
public:
    static constexpr int C_FAIL_DOOR = 0, C_WIN_DOOR = 9, C_DEFAULT_ENTER_DOOR = 4;

    struct VideoItem {
        int m_exit = C_FAIL_DOOR;
        Platform::Ref<Platform::MovingClip> m_video;
    };

    void Init();  // unturned, and without clips
    // By a name such as "1-4-7-3": page, panel, entrance and exit. One that says no way is left out.
    void Add(const std::string& name, const Platform::Ref<Platform::MovingClip>& video);
    Platform::Ref<Platform::MovingClip> GetFirstClip() const;

    // What happens to somebody who left the panel before at that place, and the place where this one is left.
    std::optional<VideoItem> GetVideo(int previousExit) const;
    // Where somebody stands before this panel who left the one before at that place.
    static int GetArrival(int previousExit);
    int GetWayIn() const;                      // the place of its first entrance; 0: it has none
    static Platform::Vec2 GetEdge(int place);  // from the panel's middle; its half size is 1
    // Whether it can be reached from the other one once it points there.
    bool CanFollow(const CartoonFixed& before, ENUM_ITEM_DIRECTION direction) const;

    ENUM_CARTOON_ITEM_TYPE m_item_type = ENUM_CARTOON_ITEM_TYPE::E_SQUARE_FIXED;
    ENUM_ITEM_DIRECTION direction = ENUM_ITEM_DIRECTION::E_LEFT;

    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    static int GetEnterDoor(int previousExit, ENUM_ITEM_DIRECTION direction);
    int GetExitDoor(int door) const;

    std::vector<Platform::Ref<Platform::MovingClip>> m_videos;
    std::map<int, VideoItem> m_entrance_2_video_dict;
};
constexpr std::array<const char*, 4> NamesOf(ENUM_CARTOON_ITEM_TYPE) {
    return {"fixed", "drag", "rotate", "longRotate"};
}

}  // namespace QuarinGame
