#pragma once
#include <set>

#include "Player.h"

namespace Server {

// Record what the player did, for the tasks in progress that require it.
void OnSceneFinished(Player& player, int64_t scene);  // a search or jigsaw that was won, or a comic
void OnDialogueFinished(Player& player, int64_t dialogue);
void OnIncidentWon(Player& player, int64_t incident);
void OnExhibitsFound(Player& player, const google::protobuf::RepeatedField<int64_t>& exhibits);

// Both return true for 0, which means no task.
bool IsTaskBegun(Player& player, int64_t taskId);
bool IsTaskRewardClaimed(Player& player, int64_t taskId);
bool IsTaskCompleted(Player& player, int64_t taskId);  // Also true before the reward is claimed.

// Whether any task that the player has or had requires this scene or incident.
bool EverHadTaskForScene(Player& player, int64_t scene);
bool EverHadTaskForIncident(Player& player, int64_t incident);
// Whether a task in progress still requires this scene.
bool HasOpenTaskForScene(Player& player, int64_t scene);
std::set<int64_t> ExhibitsWantedByTasks(Player& player, int64_t scene);

void Complete(Player& player, int64_t taskId);

// Call after each request: gives and completes tasks, and updates chapters, activities and achievements. The
// next ping notifies the client.
void UpdateProgress(Player& player);

}  // namespace Server
