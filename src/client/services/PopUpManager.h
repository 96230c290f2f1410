#pragma once
#include "events/game/PopUpData.h"

namespace EngineCore {
class Hideable;
}

namespace QuarinGame {

// Opens the dialog that all features share:
//
//     PopUpManager::OpenPopUp({.content = "friend_full"});
//
// Texts are keys of the language table. If the dialog is open already, the new message is shown first, and
// the earlier one again afterwards.
class PopUpManager {
public:
    static void OpenPopUp(const PopUpData& data);
    // Closes the dialog without an answer when the owner, a window or widget, is hidden.
    static void OpenPopUp(const PopUpData& data, EngineCore::Hideable& owner);
    // A message with one button. The parameter replaces "{0}" in the text.
    static void OpenNormalOnePop(const std::string& content, const std::string& param = "");

    // Messages for players who can't afford something, most with a button that opens a shop.
    static void OpenCashBuyErrorPop(const std::string& content);  // leads to the coin shop
    static void OpenCashBuyError() { OpenCashBuyErrorPop("shop_no_note_tips"); }
    static void OpenGoToVitShop();   // too little energy
    static void OpenGoToCashShop();  // too few diamonds; no button if the shop has nothing for sale
    static void OpenGoToCoinShop();  // too few coins; no button
};

}  // namespace QuarinGame
