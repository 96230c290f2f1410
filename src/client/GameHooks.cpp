#include "client/GameHooks.h"

namespace QuarinGame {

// A local static, because the AtStart objects of other files may be created before this file's variables.
static auto& StartFunctions() {
    static std::vector<void (*)()> functions;
    return functions;
}
AtStart::AtStart(void (*function)()) { StartFunctions().push_back(function); }
void AtStart::RunAll() {
    for (auto function : StartFunctions()) function();
}

}  // namespace QuarinGame
