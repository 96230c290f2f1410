#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "events/SafeAction.h"
#include "platform/Math.h"

namespace QuarinGame {

class EntityBase;
class SceneItemEntity;
enum class GameStatus;
enum class GameResult;
enum class PauseReason;

// The running search: the player looks for hidden items in a scene, against the clock. The screen lists the
// few items to find next, and usually only those can be picked. When one is found, another joins the list.
namespace GameEvents::MainGameEvents {

using Items = std::vector<Platform::Weak<SceneItemEntity>>;
using Platform::Vec2;

inline constinit SafeAction<> OnStartGame;                   // The search has started.
inline constinit SafeAction<GameStatus> OnGameStatusChange;  // started, paused, continued or ended
// Adds or removes a reason to pause the search, which continues when no reason is left. This doesn't pause
// the server's clock: send CSSceneSuspendRequest and CSSceneResumeRequest for that.
inline constinit SafeAction<PauseReason, bool /*true: add, false: remove*/> SetSearchPaused;
inline constinit SafeAction<GameResult> OnGameOver;  // The search has ended.
inline constinit SafeAction<int32_t /*seconds left*/> OnGameTimeTick;
inline constinit SafeAction<bool /*inSeconds*/, float /*seconds, or per cent of the time left*/> AddGameTime;

inline constinit SafeAction<Platform::Weak<SceneItemEntity>> OnPickedSceneObject;
// The player has tapped a place without an item. Too many such taps cost time: then OnPunish follows.
inline constinit SafeAction<float /*seconds since client start*/, const Vec2& /*screen point*/> OnErrorTouch;
inline constinit SafeAction<float /*lost seconds*/, const Vec2& /*screen point*/, float /*seconds left*/>
    OnPunish;

// The items to find. The last type of a SafeFunc is its result.
inline constinit SafeFunc<std::vector<Platform::Weak<EntityBase>>> GetSceneTaskItemEntityList;  // all items
inline constinit SafeFunc<Items> GetFoundTaskItemEntityList;
inline constinit SafeFunc<Items> GetCurrentFindingEntities;  // those in the list on the screen
// Adds up to `count` items to that list, and returns the added ones.
inline constinit SafeFunc<int32_t /*count*/, Items> RequestNextFindingTaskEntities;
// Returns up to `count` items that haven't been found yet, for hints.
inline constinit SafeFunc<int32_t /*count*/, Items> GetSceneItemEntityList;
inline constinit SafeFunc<const std::string& /*the item's EntityId*/, bool> IsSceneItemFound;

// Turns the camera until the point is visible. If the camera shows the room behind a door and the point isn't
// there, returns to the main room first.
inline constinit SafeAction<const Platform::Vec3& /*point*/> TurnViewTo;

// Help from tools and from the player's officers, who act by themselves. Hints mark items that are still to
// find: RequestHintSceneItemList chooses them, and NotifyHintSceneItemEntityList shows the marks. Only hints
// of tools may turn the view to the items: an officer's hint could turn it while the player taps.
inline constinit SafeAction<int32_t /*count*/, bool /*turns the view*/> RequestHintSceneItemList;
inline constinit SafeAction<const Items&, bool /*turns the view*/> NotifyHintSceneItemEntityList;
// A light sweeps over the screen and marks the items.
inline constinit SafeAction<float /*seconds*/, int32_t /*count*/, bool /*turns the view*/>
    ScanAndNotifyHintItems;
inline constinit SafeAction<int32_t /*count*/> AutoPickSceneItems;  // finds items for the player
inline constinit SafeFunc<std::vector<int64_t>> RequestHeroList;    // returns the ids of these officers
// Some scenes make the search harder: they are foggy or dark, or list the items' names backwards.
inline constinit SafeAction<int32_t /*count*/> RevertItemNameToNormal;  // makes up to `count` names readable
inline constinit SafeAction<bool /*true: show the fog or darkness, false: hide it*/> EnableSceneSpecialEffect;

}  // namespace GameEvents::MainGameEvents
}  // namespace QuarinGame
