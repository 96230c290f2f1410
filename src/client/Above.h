#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/kernel/ModuleMgr.h"
#include "events/SafeAction.h"

// What the client asks of the game above it. Each feature serves its own fields at the start; one that nobody
// serves does nothing.
namespace QuarinGame {

class ChapterInfo;
class PlayerInfo;
class PlayerSystem;
enum class GameStatus;

// Runs once, when the root object wakes: there a feature serves its fields and begins to listen. Made beside
// the feature's class, as a static object.
class AtStart {
public:
    AtStart(void (*run)());
    static void RunAll();
};

namespace Above::Modules {
using List = std::vector<EngineCore::ModuleMgr::Entry>;
// In the order in which they start and tick.
inline constinit SafeFunc<List> OfEngine, OfGame;
}  // namespace Above::Modules

namespace Above::Scenes {
inline constinit SafeAction<> EnterMainScene;  // makes it, and makes it the current one
inline constinit SafeFunc<bool> IsPlaying;     // whether the current scene is a search, an incident or a talk
inline constinit SafeAction<> LeavePlayed;     // ends it, if it is
inline constinit SafeFunc<bool> IsSearching;
inline constinit SafeFunc<GameStatus> SearchStatus;
}  // namespace Above::Scenes

namespace Above::CityMap {
inline constinit SafeAction<const std::string& /*window*/, bool /*show the main screen*/,
                            int64_t /*building*/>
    Load;
inline constinit SafeAction<> Clear;
}  // namespace Above::CityMap

namespace Above::Story {
using MakeSystem = SafeFunc<PlayerInfo&, Platform::Ref<PlayerSystem>>;
inline constinit MakeSystem MakeChapters, MakeTasks, MakeMails;
inline constinit SafeAction<int64_t /*task*/, SafeAction<bool>> IsTaskComplete;  // the server answers later
inline constinit SafeAction<const std::string& /*json*/> TakeJigsaws;
inline constinit SafeAction<const std::string& /*json*/> TakeCartoons;
inline constinit SafeAction<int64_t /*scene*/> OpenStartCartoon, OpenCartoonPuzzle;
inline constinit SafeAction<int64_t /*scene*/, Platform::Weak<ChapterInfo>> OpenSearchStart;
}  // namespace Above::Story

namespace Above::Guide {
inline constinit SafeAction<> Load;                 // for the session that begins
inline constinit SafeAction<> Abandon;              // with the session that ends
inline constinit SafeAction<> ReLoadGuid;           // whoever was led begins anew, at home
inline constinit SafeAction<> OnReflashGuidStatus;  // guides may start now
}  // namespace Above::Guide

namespace Above::Officers {
inline constinit SafeAction<> ClearDispatch;
}  // namespace Above::Officers

namespace Above::MainScreen {
inline constinit SafeFunc<bool> SlidesRight;  // so does the window of the tab that was chosen last
inline constinit SafeFunc<bool> IsAtHome;     // nothing lies over the main screen but its tabs
}  // namespace Above::MainScreen

namespace Above::Badges {
inline constinit SafeAction<> Sync;
}  // namespace Above::Badges

namespace Above::OwnServer {
// Ask this when the line is lost, before the player may try again: our own game server, a process beside this
// one, is started again when it has ended. When it can't start, gives the text that says why. An empty one
// when all is well, or when the game is played on another server.
inline constinit SafeFunc<std::string> WhyMissing;
}  // namespace Above::OwnServer

namespace Above::Store {
inline constinit SafeAction<> Init;  // only the first call does anything
}  // namespace Above::Store

}  // namespace QuarinGame
