#pragma once
#include "events/game/PopUpData.h"

namespace EngineCore {
class UntilHidden;
}

namespace QuarinGame {

// Asks and tells the player, in the one dialog that all features share:
//
//     PopUpManager::OpenPopUp({.content = "friend_full"});
//
// What is asked while another question is open comes on top of it, and that one again when it is answered.
class PopUpManager {
public:
    static void OpenPopUp(const PopUpData& data);
    // The question goes with the window or widget that asks it, as when the line breaks meanwhile.
    static void OpenPopUp(const PopUpData& data, EngineCore::UntilHidden& asker);
    // A notice with "OK". The parameter fills the text's "{0}".
    static void OpenNormalOnePop(const std::string& content, const std::string& param = "");

    // What is too dear is offered in a store.
    static void OpenCashBuyErrorPop(const std::string& content);
    static void OpenCashBuyError() { OpenCashBuyErrorPop("shop_no_note_tips"); }
    static void OpenGoToVitShop();
    static void OpenGoToCashShop();
    static void OpenGoToCoinShop();
};

}  // namespace QuarinGame
