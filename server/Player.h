#pragma once
#include <optional>
#include <string>

#include "Goods.h"
#include "Refusal.h"
#include "state.pb.h"

namespace Server {

// Time of the current request, in milliseconds since 1970. The server runs on the player's computer, so the
// player can change its clock.
int64_t Now();
int64_t Today();  // local date of the current request, in days since 1970
// Whether daily limits that were last reset on `day` must be reset now. If the clock was set back by a day,
// `day` is tomorrow: returns false, so that players can't reset limits in this way.
bool IsNewDaySince(int64_t day);
constexpr int64_t dayMillis = 24 * 3600 * 1000;

constexpr int32_t fullEnergy = 120;          // Energy recovers up to here. Rewards can exceed it.
constexpr int64_t recoveryMillis = 300'000;  // for one point of energy

// The id of a player's own task, officer or chapter, made from the id in the tables. It exceeds 32 bits, so
// that a client that confuses or truncates the ids fails at once.
inline int64_t InstanceId(int64_t id) { return 7'000'000'000 + id; }

// A player's state during one request. Changes are saved if the request succeeds.
class Player {
public:
    Player(int64_t id, const std::string& stored);

    const int64_t id;
    PlayerState state;
    // The serialized state, or nothing if the request didn't change it. Recovered energy and new values from
    // the tables don't count as changes, as each load recomputes them.
    std::optional<std::string> StateIfChanged() const;

    void InitializeNewPlayer();

    void Gain(const Goods& goods);          // can raise the level
    void Pay(const Goods& price);           // Throws Refusal if the player can't afford it.
    int32_t PropCount(int64_t prop) const;  // Props are the items in the player's bag.

    // Queues a message for the reply to the client's next ping. A message that is queued already isn't
    // repeated.
    void Push(const google::protobuf::Message& message);
    void CancelPush(const google::protobuf::Message& message);  // unless a ping has delivered it already

private:
    void RecoverEnergy();
    void LevelUp();
    std::string Serialize() const;

    std::string m_initialState;  // the serialized state when the request began
};

}  // namespace Server
