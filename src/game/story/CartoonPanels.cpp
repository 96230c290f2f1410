#include "game/story/CartoonPanels.h"

#include <cstdio>

#include "platform/Log.h"

namespace QuarinGame {

using namespace Platform;

// In a comic puzzle, each panel (CartoonFixed) has video clips of a figure that walks through it: one for
// each door by which it can enter. The player swaps and turns panels until the figure can cross them all.

// A panel has 8 doors, through which the figure enters and leaves. They are in 8 slots, two on each side.
// Both are numbered clockwise from 1 at the top left. Doors turn with the panel, slots don't.
constexpr int doorCount = 8;

// A direction counts quarter turns anticlockwise; E_LEFT means not turned. Each quarter turn moves the doors
// back by two slots, such as door 3 from slot 3 to slot 1.
static int SlotsMovedBack(ENUM_ITEM_DIRECTION direction) { return 2 * static_cast<int>(direction); }
static int SlotOf(int door, ENUM_ITEM_DIRECTION direction) {
    return (door - 1 + doorCount - SlotsMovedBack(direction)) % doorCount + 1;
}

ENUM_ITEM_DIRECTION TurnedByQuarter(ENUM_ITEM_DIRECTION direction, ENUM_ROTATE_DIR rotation) {
    int anticlockwiseQuarters = rotation == ENUM_ROTATE_DIR::E_CLOCKWISE ? 3 : 1;
    return ENUM_ITEM_DIRECTION((static_cast<int>(direction) + anticlockwiseQuarters) % 4);
}

int CartoonFixed::EntranceSlotAfter(int previousExitSlot) {
    // By exit slot. After slot 1 (top left), the figure enters the next panel at slot 6 (bottom left).
    constexpr int m_pre_exit_2_cur_entrance_dict[doorCount] = {6, 5, 8, 7, 2, 1, 4, 3};
    return m_pre_exit_2_cur_entrance_dict[previousExitSlot - 1];
}
Vec2 CartoonFixed::GetSlotPosition(int slot) {
    constexpr float offset = 1 / 3.f;  // from the middle of a side; a side is 2 long
    const Vec2 positions[doorCount] = {{-offset, 1}, {offset, 1},   {1, offset},   {1, -offset},
                                       {offset, -1}, {-offset, -1}, {-1, -offset}, {-1, offset}};
    return positions[slot - 1];
}

void CartoonFixed::Init() {
    doorDirection = ENUM_ITEM_DIRECTION::E_LEFT;
    m_videos.clear();
    m_entrance_2_video_dict.clear();
}
void CartoonFixed::Add(const std::string& name, const Ref<VideoClip>& video) {
    m_videos.push_back(video);
    int entrance = 0, exit = 0, lengthRead = 0;
    // In "1-4-7-3", the entrance is door 7, and the exit door 3. The numbers before only identify the panel.
    // The exit can also be C_FAIL_DOOR (0) or C_WIN_DOOR (9), which end the walk.
    bool isValid = std::sscanf(name.c_str(), "%*[^-]-%*[^-]-%d-%d%n", &entrance, &exit, &lengthRead) == 2 &&
                   lengthRead == static_cast<int>(name.size()) && entrance >= 1 && entrance <= doorCount &&
                   exit >= C_FAIL_DOOR && exit <= C_WIN_DOOR;
    if (!isValid) return DebugUtil::LogError("invalid name of a comic panel's clip: ", name);
    if (!m_entrance_2_video_dict.emplace(entrance, VideoItem{exit, video}).second)
        DebugUtil::LogError("a comic panel has two clips with the same entrance: ", name);
}

Ref<VideoClip> CartoonFixed::GetFirstClip() const {
    return m_videos.empty() ? Ref<VideoClip>() : m_videos.front();
}

// The door where the figure would enter if the doors had the given direction.
int CartoonFixed::GetEnterDoor(int previousExitSlot, ENUM_ITEM_DIRECTION direction) {
    return (EntranceSlotAfter(previousExitSlot) - 1 + SlotsMovedBack(direction)) % doorCount + 1;
}
// Despite its name, returns the slot of the exit door. Returns C_FAIL_DOOR and C_WIN_DOOR as they are.
int CartoonFixed::GetExitDoor(int door) const {
    if (door == C_FAIL_DOOR || door == C_WIN_DOOR) return door;
    return SlotOf(door, doorDirection);
}

// A slot that shows the player how the figure could enter, or 0 if the panel has no clips.
int CartoonFixed::AnyEntranceSlot() const {
    if (m_entrance_2_video_dict.empty()) return 0;
    return SlotOf(/*door=*/m_entrance_2_video_dict.begin()->first, doorDirection);
}

std::optional<CartoonFixed::ClipToPlay> CartoonFixed::GetVideo(int previousExitSlot) const {
    auto entry = m_entrance_2_video_dict.find(GetEnterDoor(previousExitSlot, doorDirection));
    if (entry == m_entrance_2_video_dict.end()) return {};
    int exitSlot = GetExitDoor(entry->second.m_exit);
    return ClipToPlay{exitSlot, entry->second.m_video};
}

bool CartoonFixed::CanFollow(const CartoonFixed& previous, ENUM_ITEM_DIRECTION ownDirection) const {
    for (auto& [entrance, item] : previous.m_entrance_2_video_dict) {
        int exitSlot = previous.GetExitDoor(item.m_exit);
        // Slots 7 and 8 don't count: they are on the left, and so lead back.
        if (exitSlot >= 1 && exitSlot <= 6 &&
            m_entrance_2_video_dict.contains(GetEnterDoor(exitSlot, ownDirection)))
            return true;
    }
    return false;
}

// The board of a puzzle, on which the panels lie. The fields are the size of its cells, in canvas units.
void CartoonTemplate::VisitFields(FieldVisitor& fields) {
    fields("m_min_width", m_min_width);
    fields("m_min_height", m_min_height);
}
REGISTER_COMPONENT(CartoonTemplate)
// m_item_type tells whether the player can drag or turn the panel.
void CartoonFixed::VisitFields(FieldVisitor& fields) { fields("m_item_type", m_item_type); }
REGISTER_COMPONENT(CartoonFixed)

}  // namespace QuarinGame
