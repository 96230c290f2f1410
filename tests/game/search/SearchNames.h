#pragma once
#include <cstdint>
#include <string>

// Windows and buttons that tests of searches use often.
inline const std::string mainScreen = "UI_mainpanel_1", banner = "UI_mainpanel_toparea",
                         entryPanel = "UI_start_1", officersWindow = "UI_select_police2", hud = "UI_sence_1",
                         pauseWindow = "UI_sence_pause", resultWindow = "UI_sence_win", dialog = "UI_popup_0";
inline const std::string startButton = "Button_action";       // of the entry panel
inline const std::string okButton = "Panel_use:one:btn0";     // of a dialog with one button
inline const std::string leftButton = "Panel_use:two:btn0";   // of a dialog with two buttons
inline const std::string rightButton = "Panel_use:two:btn1";  // of a dialog with two buttons

// Ids of search scenes: one for each play mode, and one that has a second room behind a door.
constexpr int64_t normalScene = 10101, foggyScene = 10102, darkScene = 10103, repeatedItemScene = 10104,
                  reversedNamesScene = 10105, sceneWithDoor = 10141;
