#pragma once
#include "game/meta/bag/BagHelper.h"

namespace QuarinGame {

// What the single button in the bag's info panel does.
enum class PropInfoTypeEnum { Sale, Use, Shop, None };

struct BagUseData {
    PropData prop;
    PropInfoTypeEnum infoType = PropInfoTypeEnum::Use;  // Use or Sale
};

namespace BagUseDialogHelper {
void EnterBagUseDialog(const BagUseData& data);  // sells or uses a part of a stack
}

}  // namespace QuarinGame
