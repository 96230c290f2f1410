#pragma once
#include <optional>
#include <string>

#include "Goods.h"
#include "Refusal.h"
#include "state.pb.h"

namespace Server {

// The moment of the request under way, in milliseconds since 1970.
int64_t Now();
int64_t Today();  // its day, counted since 1970; it begins at local midnight
// What was had on that day can be had again. Tomorrow isn't over yet: somebody has set the clock back.
bool IsOver(int64_t day);
constexpr int64_t dayMillis = 24 * 3600 * 1000;

constexpr int32_t fullEnergy = 120;  // recovery ends here; gifts may go beyond
constexpr int64_t recoveryMillis = 300'000;

// The id under which a player has a thing of the tables: a task, an officer, a chapter. It needs more than 32
// bits, so that a client which mixes up the two ids, or cuts one short, shows it at once.
inline int64_t PlayersOwn(int64_t id) { return 7'000'000'000 + id; }

// One player while a request is answered. Whatever is changed here is kept when the answer succeeds.
class Player {
public:
    Player(int64_t id, const std::string& stored);

    const int64_t id;
    PlayerState state;
    // What is to be stored; none when nothing has changed, but for what the clock and the tables bring
    // anyway.
    std::optional<std::string> Changes() const;

    void BeginTheGame();

    void Gain(const Goods& goods);  // levels rise with it
    void Pay(const Goods& price);   // refuses when the player has too little of anything
    int32_t Has(int64_t prop) const;

    void Push(const google::protobuf::Message& message);      // with the next ping, and there only once
    void TakeBack(const google::protobuf::Message& message);  // what no ping has fetched yet

private:
    void RecoverEnergy();
    void Rise();
    std::string Bytes() const;

    std::string m_found;  // the state when the request began
};

}  // namespace Server
