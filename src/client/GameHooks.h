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

// A static object of this class runs a function once at start-up, such as one that assigns the hooks below.
class AtStart {
public:
    AtStart(void (*function)());
    static void RunAll();
};

namespace GameHooks::Modules {
using List = std::vector<EngineCore::ModuleMgr::Entry>;
// Create the modules, in the order in which they are started and updated.
inline constinit SafeFunc<List> CreateEngineModules, CreateGameModules;
}  // namespace GameHooks::Modules

// The current scene: a search for hidden objects, a talk (a dialogue), or, in the city, the empty main scene.
namespace GameHooks::Scenes {
inline constinit SafeAction<> CreateMainScene;  // and makes it the current one
inline constinit SafeFunc<bool> IsPlaying;      // whether the scene is a search or a talk
inline constinit SafeAction<> LeaveIfPlaying;   // ends the current scene if IsPlaying()
inline constinit SafeFunc<bool> IsSearching;
inline constinit SafeFunc<GameStatus> SearchStatus;  // call only if IsSearching()
}  // namespace GameHooks::Scenes

namespace GameHooks::CityMap {
// Loads the map with a view of the building, and opens the window unless its name is empty. If the map is
// already loaded, only moves the camera to the building.
inline constinit SafeAction<const std::string& /*window*/, bool /*show the main screen*/,
                            int64_t /*building*/>
    Load;
inline constinit SafeAction<> Clear;  // unloads the map
}  // namespace GameHooks::CityMap

namespace GameHooks::PlayerSystems {
// Create the session data of one feature for a player.
using SystemFactory = SafeFunc<PlayerInfo&, Platform::Ref<PlayerSystem>>;
inline constinit SystemFactory CreateChapters, CreateTasks, CreateMails;
}  // namespace GameHooks::PlayerSystems

namespace GameHooks::Story {
// Asks the server whether a task is complete, and passes the answer to the callback.
inline constinit SafeAction<int64_t /*task*/, SafeAction<bool>> IsTaskComplete;
// Read the definitions of all jigsaws and comics. In names, a comic is a "cartoon".
inline constinit SafeAction<const std::string& /*json*/> ParseJigsaws, ParseCartoons;
// In the tables, each comic and each search is a scene, and has a scene id.
inline constinit SafeAction<int64_t /*sceneId*/> OpenStartCartoon;   // the comic that introduces a chapter
inline constinit SafeAction<int64_t /*sceneId*/> OpenCartoonPuzzle;  // a comic with panels to turn and swap
// Opens the window in which the player prepares a search. The chapter is null unless its case file was open.
inline constinit SafeAction<int64_t /*sceneId*/, Platform::Weak<ChapterInfo>> OpenSearchStart;
}  // namespace GameHooks::Story

// The tutorial consists of guides with several steps. "Guid" stands for "guide", "reflash" for "refresh".
namespace GameHooks::Guide {
inline constinit SafeAction<> Load;        // call when a session starts
inline constinit SafeAction<> Abandon;     // call when a session ends
inline constinit SafeAction<> ReLoadGuid;  // lets the running guides start again; call when the city loads
inline constinit SafeAction<> OnReflashGuidStatus;  // starts the guides that are due
}  // namespace GameHooks::Guide

namespace GameHooks::Officers {
inline constinit SafeAction<> ClearDispatch;  // empties the team of officers for the next search
}  // namespace GameHooks::Officers

namespace GameHooks::MainScreen {
inline constinit SafeFunc<bool> SlidesInFromLeft;  // whether the selected tab's window does this
inline constinit SafeFunc<bool> IsMainScreenFree;  // whether no window covers the main screen and its tabs
}  // namespace GameHooks::MainScreen

namespace GameHooks::Badges {
inline constinit SafeAction<> Init;  // starts to mark what is new with badges; further calls do nothing
}  // namespace GameHooks::Badges

namespace GameHooks::LocalServer {
// Restarts the game server on this computer if its process has ended. Call after a connection error, before
// the player can retry. If the server can't start, returns the key of a text that tells the player why, or
// else an empty string. Does nothing if the client uses another server.
inline constinit SafeFunc<std::string> RestartIfCrashed;
}  // namespace GameHooks::LocalServer

namespace GameHooks::Store {
inline constinit SafeAction<> Init;  // loads the offers for real money; further calls do nothing
}  // namespace GameHooks::Store

}  // namespace QuarinGame
