#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/kernel/ModuleMgr.h"
#include "events/SafeAction.h"

// Functions that src/client calls and src/game implements, because src/client must not include files from
// there. Each feature assigns its functions at start-up; calling an unassigned one does nothing.
namespace QuarinGame {

class ChapterInfo;
class PlayerInfo;
class PlayerSystem;
enum class GameStatus;

// Define a static object of this class to run a function once at start-up. Features use it to assign the
// functions below and to subscribe to events.
class AtStart {
public:
    AtStart(void (*run)());
    static void RunAll();
};

namespace GameHooks::Modules {
using List = std::vector<EngineCore::ModuleMgr::Entry>;
// In the order in which they are started and updated.
inline constinit SafeFunc<List> OfEngine, OfGame;
}  // namespace GameHooks::Modules

namespace GameHooks::Scenes {
inline constinit SafeAction<> EnterMainScene;  // creates the main scene and makes it the current one
inline constinit SafeFunc<bool> IsPlaying;     // whether the current scene is a search, an incident or a talk
inline constinit SafeAction<> LeavePlayed;     // ends the current scene if IsPlaying()
inline constinit SafeFunc<bool> IsSearching;
inline constinit SafeFunc<GameStatus> SearchStatus;
}  // namespace GameHooks::Scenes

namespace GameHooks::CityMap {
inline constinit SafeAction<const std::string& /*window*/, bool /*show the main screen*/,
                            int64_t /*building*/>
    Load;
inline constinit SafeAction<> Clear;
}  // namespace GameHooks::CityMap

namespace GameHooks::Story {
using MakeSystem = SafeFunc<PlayerInfo&, Platform::Ref<PlayerSystem>>;
inline constinit MakeSystem MakeChapters, MakeTasks, MakeMails;
// The callback runs when the server has answered.
inline constinit SafeAction<int64_t /*task*/, SafeAction<bool>> IsTaskComplete;
inline constinit SafeAction<const std::string& /*json*/> TakeJigsaws;
inline constinit SafeAction<const std::string& /*json*/> TakeCartoons;
inline constinit SafeAction<int64_t /*scene*/> OpenStartCartoon, OpenCartoonPuzzle;
inline constinit SafeAction<int64_t /*scene*/, Platform::Weak<ChapterInfo>> OpenSearchStart;
}  // namespace GameHooks::Story

namespace GameHooks::Guide {
inline constinit SafeAction<> Load;                 // call when a session starts
inline constinit SafeAction<> Abandon;              // call when a session ends
inline constinit SafeAction<> ReLoadGuid;           // restarts the current tutorial group on the main screen
inline constinit SafeAction<> OnReflashGuidStatus;  // call when tutorial groups may start
}  // namespace GameHooks::Guide

namespace GameHooks::Officers {
inline constinit SafeAction<> ClearDispatch;
}  // namespace GameHooks::Officers

namespace GameHooks::MainScreen {
inline constinit SafeFunc<bool> SlidesRight;       // whether the selected tab's window moves to the right
inline constinit SafeFunc<bool> IsMainScreenFree;  // whether no window covers the main screen and its tabs
}  // namespace GameHooks::MainScreen

namespace GameHooks::Badges {
inline constinit SafeAction<> Sync;
}  // namespace GameHooks::Badges

namespace GameHooks::OwnServer {
// Call after a connection error, before the player can retry. Restarts the local game server if its process
// has ended. Returns the text key of the reason if it can't start. Empty if it is running, or if the client
// uses another server.
inline constinit SafeFunc<std::string> WhyMissing;
}  // namespace GameHooks::OwnServer

namespace GameHooks::Store {
inline constinit SafeAction<> Init;  // only the first call does anything
}  // namespace GameHooks::Store

}  // namespace QuarinGame
