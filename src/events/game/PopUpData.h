#pragma once
#include <string>

#include "events/SafeAction.h"

namespace QuarinGame {

// What the common dialog says and asks. Texts are keys of the language table.
struct PopUpData {
    bool isOneBtn = true;
    std::string title;
    std::string content;
    bool IsMultipleLanguage =
        true;                    // false: the content is the text itself, and a single button keeps its own
    std::string content_param0;  // for the content's "{0}"
    std::string OneButtonText = "UI.OK";  // of the single button, or the first of two
    std::string twoStr;                   // of the second one
    SafeAction<> oneAction, twoAction;
    int order_in_layer = -1;  // above 0: in place of the dialog's usual sorting order
    bool isClose = false;     // whether it has a close button
    bool isOutdated = false;  // whoever asks has gone: it goes, too, without an answer
};

}  // namespace QuarinGame
