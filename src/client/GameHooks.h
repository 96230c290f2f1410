#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/kernel/ModuleMgr.h"
#include "events/SafeAction.h"

// Functions that src/client calls, but src/game or src/main implements: src/client must not include files
// from there. Each feature assigns its functions at start-up. Calling an unassigned one does nothing and
// returns a default value. The last type of a SafeFunc is its result.
namespace QuarinGame {

class ChapterInfo;
class PlayerInfo;
class PlayerSystem;
enum class GameStatus;

// A static object of this class runs a function when the client starts, such as one that assigns hooks.
class AtStart {
public:
    AtStart(void (*function)());
    static void RunAll();
};

namespace GameHooks::Modules {
using List = std::vector<EngineCore::ModuleMgr::Entry>;
// Create the client's modules, in the order in which they are started, and updated in each frame.
inline constinit SafeFunc<List> CreateEngineModules, CreateGameModules;
}  // namespace GameHooks::Modules

// The city is a map with buildings. In front of it is the main screen, a window with tabs.
namespace GameHooks::CityMap {
// Loads the map with a view of the building, and opens the main screen on the tab of this window (empty: the
// city's tab). If the map is already loaded, only moves the camera to the building.
inline constinit SafeAction<const std::string& /*window*/, bool /*open the main screen*/,
                            int64_t /*building*/>
    Load;
inline constinit SafeAction<> Clear;  // unloads the map
}  // namespace GameHooks::CityMap

// The current scene: a search for hidden objects, a talk (a dialogue) or, in the city, an empty placeholder.
namespace GameHooks::Scenes {
inline constinit SafeAction<> CreateEmptyScene;  // makes the placeholder the current scene
inline constinit SafeFunc<bool> IsPlaying;       // whether the scene is a search or a talk
inline constinit SafeAction<> LeaveIfPlaying;    // replaces a search or talk by the placeholder
inline constinit SafeFunc<bool> IsSearching;
inline constinit SafeFunc<GameStatus> SearchStatus;  // call only if IsSearching()
// Call when a session starts. Requests the rewards of a search and a jigsaw that the player finished during an
// outage at the end of the last session.
inline constinit SafeAction<> ClaimRewardsOfLastSession;
}  // namespace GameHooks::Scenes

namespace GameHooks::PlayerSystems {
// Create the objects that hold a player's chapters, tasks and mails during a session.
using SystemFactory = SafeFunc<PlayerInfo&, Platform::Ref<PlayerSystem>>;
inline constinit SystemFactory CreateChapters, CreateTasks, CreateMails;
}  // namespace GameHooks::PlayerSystems

namespace GameHooks::Story {
// Asks the server whether a task is complete, and passes the answer to the callback.
inline constinit SafeAction<int64_t /*task*/, SafeAction<bool>> IsTaskComplete;
// Read the definitions of all jigsaws and comics.
inline constinit SafeAction<const std::string& /*json*/> ParseJigsaws, ParseComics;
// A sceneId is the id of a search, jigsaw or comic.
inline constinit SafeAction<int64_t /*sceneId*/> OpenIntroComic;   // the comic that introduces a chapter
inline constinit SafeAction<int64_t /*sceneId*/> OpenComicPuzzle;  // a comic with panels to turn and swap
// Opens the window in which the player prepares a search. It shows the name of the chapter, if any.
inline constinit SafeAction<int64_t /*sceneId*/, Platform::Weak<ChapterInfo>> OpenSearchStart;
}  // namespace GameHooks::Story

// The tutorial consists of guides ("guid" in names), each with several steps.
namespace GameHooks::Guide {
inline constinit SafeAction<> Load;                 // when a session starts: creates the unfinished guides
inline constinit SafeAction<> Abandon;              // when a session ends: removes all guides
inline constinit SafeAction<> OnReflashGuidStatus;  // starts the guides whose preconditions hold now
// When the city loads: stops the running guides. OnReflashGuidStatus() starts them again with the first step.
inline constinit SafeAction<> ReLoadGuid;
}  // namespace GameHooks::Guide

namespace GameHooks::Officers {
inline constinit SafeAction<> ClearDispatch;  // empties the team of officers for the next search
}  // namespace GameHooks::Officers

namespace GameHooks::MainScreen {
inline constinit SafeFunc<bool> SlidesInFromLeft;  // whether the selected tab's window comes from the left
inline constinit SafeFunc<bool> IsMainScreenFree;  // whether the main screen is open and uncovered
}  // namespace GameHooks::MainScreen

namespace GameHooks::Badges {
inline constinit SafeAction<> Init;  // shows red badges on buttons with news; further calls do nothing
}  // namespace GameHooks::Badges

namespace GameHooks::LocalServer {
// Restarts the game server on this computer if its process has ended. Call after a connection error, before
// the player can retry. If the server can't start, returns the key of a text that tells the player why, or
// else an empty string. Does nothing if the client uses another server.
inline constinit SafeFunc<std::string> RestartIfCrashed;
}  // namespace GameHooks::LocalServer

namespace GameHooks::Store {
// Call this after each login. Loads the offers for real money, if they aren't loaded yet, and lets the client
// send a receipt again if the last session ended before the server's reply.
inline constinit SafeAction<> Init;
}  // namespace GameHooks::Store

}  // namespace QuarinGame
