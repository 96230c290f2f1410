#pragma once
#include <cstdint>
#include <string>

#include "events/SafeAction.h"

namespace EngineCore {
class UntilHidden;
}

// Wherever the player pays.
namespace QuarinGame::Purse {

// All that costs diamonds goes through here: whoever wants to be asked before he spends them is asked,
// and everybody where it is in doubt that he means to. The question goes with the window that asks it.
void PopUpBuyConfirm(EngineCore::UntilHidden& asker, int32_t cash, const SafeAction<>& buy,
                     bool isInDoubt = false);
int32_t Stock(int64_t prop);  // how many of it he has
// Its tab, with that prop in front; or why that is still shut.
void GoToMarket(int64_t wanted = 0);

std::string DiscountText(int32_t perCent);  // as shops write it

}  // namespace QuarinGame::Purse
