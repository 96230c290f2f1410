#include "config/tables/ConfFact.h"

#include <utility>

#include "config/tables/AllTables.h"

namespace QuarinGame {

static bool reloadStarted = false;

bool ConfFact::ResLoaded() {
    bool all = true;
    ForEachTable([&]<class R>() { all = all && R::resLoaded; });
    return all;
}

void ConfFact::ReloadConfig() {
    ForEachTable([]<class R>() { R::Clear(); });
    reloadStarted = true;
}

bool ConfFact::IsReloadCompleted() {
    return reloadStarted && ResLoaded() && std::exchange(reloadStarted, false);
}

}  // namespace QuarinGame
