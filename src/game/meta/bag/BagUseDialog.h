#pragma once
#include "game/meta/bag/BagHelper.h"

namespace QuarinGame {

// What the bag offers for a prop in one button.
enum class PropInfoTypeEnum { Sale, Use, Shop, None };

struct BagUseData {
    PropData prop;
    PropInfoTypeEnum infoType = PropInfoTypeEnum::Use;  // or Sale
};

namespace BagUseDialogHelper {
void EnterBagUseDialog(const BagUseData& data);  // asks how many of a stack to use or to sell, and does it
}

}  // namespace QuarinGame
