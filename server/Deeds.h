#pragma once
#include "Player.h"

namespace Server {

// What the achievements count; the numbers are those of their table.
enum class Deed {
    SearchWon = 1,
    JigsawWon,
    EventWon,
    TaskRewarded,
    OfficerEmployed,
    FriendMade,
    BuildingUnlocked,
    SignIn
};
void Count(Player& player, Deed deed, int32_t times = 1);

// The tasks in progress wait for these.
void HasPlayed(Player& player, int64_t scene);  // a search, a jigsaw or a comic
void HasTalked(Player& player, int64_t dialogue);
void HasSolved(Player& player, int64_t event);
void HasFound(Player& player, const google::protobuf::RepeatedField<int64_t>& exhibits);

// Both are true for 0, no task. One is done when its reward is taken.
bool IsTaskBegun(Player& player, int64_t taskId);
bool IsTaskDone(Player& player, int64_t taskId);

void Complete(Player& player, int64_t taskId);

bool IsUnlocked(Player& player, int64_t building);

void GiveTitle(Player& player, int64_t title);  // nothing for one without a row

// What the worn title brings: more seconds for a search, and more of what a game pays.
int32_t SecondsOfTitle(Player& player);
Goods WithTitle(Player& player, Goods goods);

// After each request: gives the tasks that are due, completes those whose conditions are met, opens and
// closes chapters, and tells the client with the next ping.
void Review(Player& player);
void ReviewChapters(Player& player);

}  // namespace Server
