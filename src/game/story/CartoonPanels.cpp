#include "game/story/CartoonPanels.h"

#include <cstdio>

#include "platform/Log.h"

namespace QuarinGame {

using namespace Platform;

// A panel has 8 doors, and there are 8 places around it. Both are numbered clockwise from 1 at the top left,
// two on each side. Doors turn with the panel, places don't.
constexpr int doorCount = 8;

// By how many places the panel's doors have moved anticlockwise: two for each quarter turn.
static int MovedPlaces(ENUM_ITEM_DIRECTION direction) { return 2 * static_cast<int>(direction); }

ENUM_ITEM_DIRECTION TurnedByQuarter(ENUM_ITEM_DIRECTION direction, ENUM_ROTATE_DIR rotation) {
    int anticlockwiseQuarters = rotation == ENUM_ROTATE_DIR::E_CLOCKWISE ? 3 : 1;
    return ENUM_ITEM_DIRECTION((static_cast<int>(direction) + anticlockwiseQuarters) % 4);
}

int CartoonFixed::GetEntrancePlace(int previousExit) {
    // The place that lies opposite each exit: 6 (bottom left) for exit 1 (top left), and so on.
    constexpr int m_pre_exit_2_cur_entrance_dict[doorCount] = {6, 5, 8, 7, 2, 1, 4, 3};
    return m_pre_exit_2_cur_entrance_dict[previousExit - 1];
}
Vec2 CartoonFixed::GetDoorPosition(int place) {
    constexpr float offset = 1 / 3.f;  // from the middle of a side
    const Vec2 positions[doorCount] = {{-offset, 1}, {offset, 1},   {1, offset},   {1, -offset},
                                       {offset, -1}, {-offset, -1}, {-1, -offset}, {-1, offset}};
    return positions[place - 1];
}

void CartoonFixed::Init() {
    direction = ENUM_ITEM_DIRECTION::E_LEFT;
    m_videos.clear();
    m_entrance_2_video_dict.clear();
}
void CartoonFixed::Add(const std::string& name, const Ref<VideoClip>& video) {
    m_videos.push_back(video);
    int entrance = 0, exit = 0, length = 0;
    // Reads the last two numbers of a name such as "1-4-7-3".
    bool isValid = std::sscanf(name.c_str(), "%*[^-]-%*[^-]-%d-%d%n", &entrance, &exit, &length) == 2 &&
                   length == static_cast<int>(name.size()) && entrance >= 1 && entrance <= doorCount &&
                   exit >= C_FAIL_DOOR && exit <= C_WIN_DOOR;
    if (!isValid) return DebugUtil::LogError("invalid name of a comic panel's clip: ", name);
    if (!m_entrance_2_video_dict.emplace(entrance, VideoItem{exit, video}).second)
        DebugUtil::LogError("a comic panel has two clips with the same entrance: ", name);
}

Ref<VideoClip> CartoonFixed::GetFirstClip() const {
    return m_videos.empty() ? Ref<VideoClip>() : m_videos.front();
}

// The door of a panel with this direction that touches the given place of the previous panel.
int CartoonFixed::GetEnterDoor(int previousExit, ENUM_ITEM_DIRECTION direction) {
    return (GetEntrancePlace(previousExit) - 1 + MovedPlaces(direction)) % doorCount + 1;
}
// The place of a door. Works for entrances, too.
int CartoonFixed::GetExitDoor(int door) const {
    if (door == C_FAIL_DOOR || door == C_WIN_DOOR) return door;
    return (door - 1 + doorCount - MovedPlaces(direction)) % doorCount + 1;
}

int CartoonFixed::GetFirstEntrancePlace() const {
    return m_entrance_2_video_dict.empty() ? 0 : GetExitDoor(m_entrance_2_video_dict.begin()->first);
}

std::optional<CartoonFixed::VideoItem> CartoonFixed::GetVideo(int previousExit) const {
    auto entry = m_entrance_2_video_dict.find(GetEnterDoor(previousExit, direction));
    if (entry == m_entrance_2_video_dict.end()) return {};
    return VideoItem{GetExitDoor(entry->second.m_exit), entry->second.m_video};
}

bool CartoonFixed::CanFollow(const CartoonFixed& previous, ENUM_ITEM_DIRECTION newDirection) const {
    for (auto& [entrance, item] : previous.m_entrance_2_video_dict) {
        int exit = previous.GetExitDoor(item.m_exit);
        // Places 7 and 8 are on the left of the previous panel, where the next panel never is.
        if (exit >= 1 && exit <= 6 && m_entrance_2_video_dict.contains(GetEnterDoor(exit, newDirection)))
            return true;
    }
    return false;
}

void CartoonTemplate::VisitFields(FieldVisitor& fields) {
    fields("m_min_width", m_min_width);
    fields("m_min_height", m_min_height);
}
REGISTER_COMPONENT(CartoonTemplate)
void CartoonFixed::VisitFields(FieldVisitor& fields) { fields("m_item_type", m_item_type); }
REGISTER_COMPONENT(CartoonFixed)

}  // namespace QuarinGame
