#pragma once
#include <gtest/gtest.h>
#include <unistd.h>

#include <string>
#include <vector>

#include "msg.pb.h"
#include "support/TablesFile.h"
#include "support/TestClient.h"

// The tests in this folder run the game server as a separate process, and send it requests like a client.
// A reply says in one of these ways whether the request was refused:
// - `result` is 0 after success, otherwise a status code.
// - `result` is `granted` or `denied`, only for daily rewards, portraits, officers and skills.
// - `status` or `responsestatus` is only present after a refusal. Without it, its code() is 0.
//
// In the protocol and the tables, "vit" is energy, "cash" diamonds, a "cartoon" a comic, "check-in" the daily
// reward, an "event" an incident to which officers are sent, and "guild" the bit mask of finished tutorial
// groups. Exhibits are the objects to find in a scene, props the items in the player's bag.

constexpr int masterKey = 4;  // type of a GmAddAttr (a debug command) that unlocks all scenes
constexpr int fullEnergy = 120;
constexpr int granted = 1, denied = 0;
constexpr int claimedToday = 1, unclaimedToday = 0;  // status of today's reward in SCPlayerCheckInInfoResp

// Minimal tables: one or two rows for each part of the game.
struct World {
    // Props. The tool adds time to a search, and the finder finds an exhibit by itself.
    static constexpr int tool = 1, finder = 3, pizza = 11, picnic = 13, coffee = 14, badge = 70, parcel = 50;
    // Scenes. The kind of a scene depends on its id.
    static constexpr int scene = 10101, dark = 10102, jigsaw = 20001, jigsawWithTicket = 20002, comic = 30001;
    // Only the first incident costs energy. The names of the others say how many of their keywords the
    // first officer has.
    static constexpr int incident = 2, matchingIncident = 3, halfMatchingIncident = 4, hopelessIncident = 5;
    static constexpr int extraTimeSkill = 11, lightSkill = 12;  // of the first and the second officer
    // The achievement that counts new friends. Here, the id of an achievement is the same as its type.
    static constexpr int friendAchievement = static_cast<int>(QuarinGame::AchievementGoal::FriendMade);
    // When a task is given.
    static constexpr int byLevel = static_cast<int>(QuarinGame::TaskTriggerMode::TriggerByLevel),
                         afterTask = static_cast<int>(QuarinGame::TaskTriggerMode::TriggerByCompleteTask);

    TablesFile tables;
    std::string contentFolder = testing::TempDir() + "placement" + std::to_string(getpid());

    World();
    ~World();

    std::vector<std::string> Arguments(const std::string& players = ":memory:") const;  // for a GameServer
};

std::vector<std::string> InTestMode(std::vector<std::string> arguments);

SCPlayerInfoResponse Info(TestClient& player);
int PropCount(TestClient& player, int64_t prop);
void AddAttribute(TestClient& player, int type, int count);  // type: an EUNM_BASE_REWARD or masterKey

// A server with the tables of World, and a player who is logged in.
class ServerFixture : public testing::Test {
protected:
    World m_world;
    GameServer m_server{InTestMode(m_world.Arguments())};
    // Send<Reply>(request) returns the reply, and Send(request) only its message id, or 0 if there is none.
    // Each request contains the time, which only PassTime changes, for all clients. Each test starts in
    // January 2027, as CTest runs it in a process of its own.
    TestClient m_player{m_server};

    void SetUp() override { m_player.LogIn(); }

    int PropCount(int64_t prop) { return ::PropCount(m_player, prop); }
    void Give(int64_t prop, int count);
    void AddAttribute(int type, int count) { ::AddAttribute(m_player, type, count); }
    void UnlockAllScenes() { AddAttribute(masterKey, 1); }

    // Polls every 4 s, as the client does. A gap of more than 10 s doesn't count as playing time.
    void PassTimeOnline(int seconds);

    // Enters and starts a search with the first officer. ClaimSearch wins it. startArrives is false if the
    // client's start request gets lost.
    SCSceneEnterResponse Search(bool startArrives = true);
    SCSceneRewardResponse ClaimSearch();

    // Fetches the pending notifications, which the server delivers only once. Returns their message ids.
    std::vector<int> FetchPushes();
};
