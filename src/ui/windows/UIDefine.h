#pragma once

// Asset names of the windows. Comments tell what a window is for if its name doesn't. Misspelt names are
// kept. A search is the main part of the game: the player looks for hidden objects in a scene. An incident
// is a task for the player's officers. An activity offers rewards for a limited time.
namespace UIDefine {

#define WINDOW(name, asset) inline constexpr const char* name = "UI_" asset ".prefab"
WINDOW(UI_GAME_MAIN, "sence_1");              // the search
WINDOW(UI_GAME_MAIN_SETTING, "sence_pause");  // pause menu of the search
WINDOW(UI_ENGER_GAME_UI, "start_1");          // choice of the team before a search
WINDOW(UI_BAG, "bag_1");
WINDOW(UI_BAGUSE, "bag_useprop");
WINDOW(UI_JIGSAW, "jigsaws_1");
WINDOW(UI_ENTER_JIGSAW, "jigsaws_start");
WINDOW(UI_JIGSAW_STUDY, "jigsaws_2");  // explains how to play
WINDOW(UI_WIN, "sence_win");           // result of any game, won or lost
WINDOW(UI_SCENETALK, "castchat_1");    // dialogue
WINDOW(UI_PLAYER_INFO, "playerdetail_1");
WINDOW(UI_TALKREWAR, "castchat_2");               // reward of a dialogue
WINDOW(UI_POLICE, "Police");                      // the player's officers, who can join a team
WINDOW(UI_GAMEENTRY, "mainpanel_1");              // main screen
WINDOW(UI_SYNC_LOADING, "Loading_Sync");          // blocks input during a request
WINDOW(UI_BANNER, "mainpanel_toparea");           // top bar of the main screen
WINDOW(UI_EVENT_INGAME_ENTRY, "event_start");     // start of an incident or a comic puzzle
WINDOW(UI_EVENT_INGAME_PLAY, "event_ingame_1");   // one phase of an incident
WINDOW(UI_EVENT_INGAME_SCORE, "event_ingame_2");  // score of a phase
WINDOW(UI_SHOP, "store_1");
WINDOW(UI_SHOPENERGY, "store_energy");
WINDOW(UI_SHOPCOIN, "store_coin");
WINDOW(UI_IAPCASH, "store_cash");            // sells cash, a currency of the game, for real money
WINDOW(UI_POPUP, "popup_0");                 // common dialog for messages and questions
WINDOW(UI_SELECT_POLICE, "select_police2");  // chooses an officer for the team
WINDOW(UI_NOTIC, "activities_1");            // notice board of the login screen
WINDOW(UI_NOTICGAME, "activities_2");        // notice board within the game
WINDOW(UI_SCENE_RANDOM_COLLECTION_ACTIVITY, "activities_common");  // items to collect in searches
WINDOW(UI_PRE_ACTIVITY, "activities_common_2");                    // activity that hasn't started yet
WINDOW(UI_SLOTS, "slots_1");                                       // lottery
WINDOW(UI_ACTIVITY, "activities_3");                               // list of the current activities
WINDOW(UI_CARTOON, "Cartoon");                                     // comic puzzle
WINDOW(UI_ACHIEVEMENT, "achievement_1");
WINDOW(UI_ACHIEVEMENT_POP, "achievement_2");  // one achievement with its stages
WINDOW(UI_MAIL, "mail_1");
WINDOW(UI_FRIEND, "friend_1");
WINDOW(UI_GUEST_LOGIN, "login_1");
WINDOW(UI_CHAPTER, "archives_1");              // case files
WINDOW(UI_GUID, "Guid");                       // overlay of the tutorial
WINDOW(UI_GIFTRESULT, "GiftResult");           // props (items for the bag) that the player has received
WINDOW(UI_SIGNIN, "dailyattendance");          // calendar of daily rewards
WINDOW(UI_GAME_READY, "sence_ready");          // countdown before a search
WINDOW(UI_COMICS_1, "comics_1");               // intro comic
WINDOW(UI_COMICS_GUID, "comics_newhand_new");  // comic for new players
WINDOW(UI_CITY, "city");                       // not a window, but a tab of the main screen
WINDOW(UI_Loading, "Loading_1");
WINDOW(UI_FB_Loading, "FB_Loading_1");        // during an account change
WINDOW(UI_UNLOCK, "unlockbuilding_animate");  // unlocks a building
WINDOW(UI_BUILD_TOP, "build_top");            // icon that the tutorial shows over a building
WINDOW(UI_DEMO_SCENE, "TempChapter");         // list of demo searches; nothing opens it
WINDOW(UI_LEVEL_UP, "levelup");
WINDOW(UI_TOOL_TIPS, "ToolTips");  // explains a prop while its icon is pressed
// These windows don't exist. Don't open them; passing them to FrameMgr::HideAllFrames() has no effect.
WINDOW(UI_CLEARING, "sence_clearing");
WINDOW(UI_LOGIN, "sence_login");
WINDOW(UI_GM, "GMCmdWindow");
inline constexpr const char* UI_POP_TIPS = "UI_common_liltips";
#undef WINDOW

}  // namespace UIDefine
