#pragma once
#include <cstdint>
#include <map>
#include <string>

#include "Refusal.h"
#include "state.pb.h"

namespace Server {

// The moment of the request under way, in milliseconds since 1970.
inline int64_t now = 0;
constexpr int64_t dayMillis = 24 * 3600 * 1000;
inline int64_t Today() { return now / dayMillis; }  // counted since 1970

constexpr int32_t fullEnergy = 120;  // recovery ends here; gifts may go beyond
constexpr int64_t recoveryMillis = 300'000;

// The id under which a player has a thing of the tables: a task, an officer, a chapter. It needs more than 32
// bits, so that a client which mixes up the two ids, or cuts one short, shows it at once.
inline int64_t PlayersOwn(int64_t id) { return 7'000'000'000 + id; }

// What the game gives and takes.
struct Goods {
    int32_t coin = 0, cash = 0, energy = 0, exp = 0;
    std::map<int64_t, int32_t> props;

    Goods& operator+=(const Goods& more);
    Goods operator*(int32_t times) const;  // refuses what no balance can hold
};

// One player while a request is answered. Whatever is changed here is kept when the answer succeeds.
class Player {
public:
    Player(int64_t id, std::string bytes);

    const int64_t id;
    PlayerState state;
    const std::string stored;  // the state as it is on the disk

    void BeginTheGame();

    void Gain(const Goods& goods);  // levels rise with it
    void Pay(const Goods& price);   // refuses when the player has too little of anything
    int32_t Has(int64_t prop) const;

    void Push(const google::protobuf::Message& message);  // with the next ping

private:
    void RecoverEnergy();
    void Rise();
};

}  // namespace Server
