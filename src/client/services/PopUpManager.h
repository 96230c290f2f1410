#pragma once
#include "events/game/PopUpData.h"

namespace EngineCore {
class UntilHidden;
}

namespace QuarinGame {

// Opens the dialog that all features share:
//
//     PopUpManager::OpenPopUp({.content = "friend_full"});
//
// If the dialog is open already, the new question is shown first, and the earlier one again afterwards.
class PopUpManager {
public:
    static void OpenPopUp(const PopUpData& data);
    // Closes the dialog without an answer when the owner, a window or widget, is hidden.
    static void OpenPopUp(const PopUpData& data, EngineCore::UntilHidden& owner);
    // A notice with one button. The parameter replaces "{0}" in the text.
    static void OpenNormalOnePop(const std::string& content, const std::string& param = "");

    // The player lacks something. All but the last lead to a shop; the cash shop only if it sells anything.
    static void OpenCashBuyErrorPop(const std::string& content);
    static void OpenCashBuyError() { OpenCashBuyErrorPop("shop_no_note_tips"); }
    static void OpenGoToVitShop();
    static void OpenGoToCashShop();
    static void OpenGoToCoinShop();
};

}  // namespace QuarinGame
