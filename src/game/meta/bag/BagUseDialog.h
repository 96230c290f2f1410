#pragma once
#include "game/meta/bag/BagHelper.h"

namespace QuarinGame {

// Actions that the bag window offers for a stack. Shop opens the market.
enum class PropInfoTypeEnum { Sale, Use, Shop, None };

struct BagUseData {
    PropData prop;                                      // the stack; prop.prop is its row in the table
    PropInfoTypeEnum infoType = PropInfoTypeEnum::Use;  // Use or Sale
};

namespace BagUseDialogHelper {
void EnterBagUseDialog(const BagUseData& data);  // asks how many props of the stack to sell or use
}

}  // namespace QuarinGame
