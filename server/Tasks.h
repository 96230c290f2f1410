#pragma once
#include <set>

#include "Player.h"

namespace Server {

// The tasks in progress wait for these.
void HasPlayed(Player& player, int64_t scene);  // a search, a jigsaw or a comic
void HasTalked(Player& player, int64_t dialogue);
void HasSolved(Player& player, int64_t event);
void HasFound(Player& player, const google::protobuf::RepeatedField<int64_t>& exhibits);

// Both are true for 0, no task. One is done when its reward is taken.
bool IsTaskBegun(Player& player, int64_t taskId);
bool IsTaskDone(Player& player, int64_t taskId);
bool IsTaskCompleted(Player& player, int64_t taskId);  // its reward may still wait

// Whether one of the player's tasks leads there, or did.
bool HasTaskIn(Player& player, int64_t scene);
bool HasTaskAt(Player& player, int64_t event);
bool IsAwaitedIn(Player& player, int64_t scene);  // and it isn't done yet
std::set<int64_t> ExhibitsWantedFrom(Player& player, int64_t scene);

void Complete(Player& player, int64_t taskId);

// After each request: gives the tasks that are due, completes those whose conditions are met, opens and
// closes chapters, looks for activities that have begun, and tells the client with the next ping.
void Review(Player& player);

}  // namespace Server
