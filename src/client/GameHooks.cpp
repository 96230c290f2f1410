#include "client/GameHooks.h"

namespace QuarinGame {

static auto& Runs() {
    static std::vector<void (*)()> runs;
    return runs;
}
AtStart::AtStart(void (*run)()) { Runs().push_back(run); }
void AtStart::RunAll() {
    for (auto run : Runs()) run();
}

}  // namespace QuarinGame
