#pragma once
#include <string>

#include "events/SafeAction.h"

namespace QuarinGame {

// Content of the common message dialog. Texts are keys of the language table.
struct PopUpData {
    bool isOneBtn = true;
    std::string title;
    std::string content;
    // False: the content is the text itself, not a key, and a single button keeps its default text.
    bool IsMultipleLanguage = true;
    std::string content_param0;           // replaces "{0}" in the content
    std::string OneButtonText = "UI.OK";  // of the only button, or of the first one
    std::string twoStr;                   // of the second button
    SafeAction<> oneAction, twoAction;
    int order_in_layer = -1;  // if above 0, replaces the dialog's usual sorting order
    bool isClose = false;     // whether it has a close button
    bool isCancelled =
        false;  // The window that opened the dialog has closed: the dialog closes without calling an action.
};

}  // namespace QuarinGame
