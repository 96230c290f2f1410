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

// The running search: the player looks for hidden items in a scene, against the clock. A few of the items are
// listed on the screen at a time, and usually only those can be picked.
namespace GameEvents::MainGameEvents {

using Items = std::vector<Platform::Weak<SceneItemEntity>>;
using Platform::Vec2;

inline constinit SafeAction<> OnStartGame;                   // The search has started.
inline constinit SafeAction<GameStatus> OnGameStatusChange;  // a notification; to pause, use SetSearchPaused
// Adds or removes a reason to pause the search. It continues when no reason is left. This doesn't pause the
// server's clock: send CSSceneSuspendRequest and CSSceneResumeRequest for that.
inline constinit SafeAction<PauseReason, bool /*pause*/> SetSearchPaused;
inline constinit SafeAction<GameResult> OnGameOver;  // The search has ended.
inline constinit SafeAction<int32_t /*seconds left*/> OnGameTimeTick;
inline constinit SafeAction<bool /*true: seconds, false: per cent of the time left*/, float> AddGameTime;

inline constinit SafeAction<Platform::Weak<SceneItemEntity>> OnPickedSceneObject;
// The player has tapped a place without an item. Too many such taps cost time: then OnPunish follows.
inline constinit SafeAction<float /*seconds since client start*/, const Vec2& /*screen point*/> OnErrorTouch;
inline constinit SafeAction<float /*lost seconds*/, const Vec2& /*screen point*/, float /*seconds left*/>
    OnPunish;

// The last type of a SafeFunc is its result. The first one returns all items to find, as their base class.
inline constinit SafeFunc<std::vector<Platform::Weak<EntityBase>>> GetSceneTaskItemEntityList;
inline constinit SafeFunc<Items> GetFoundTaskItemEntityList;
inline constinit SafeFunc<Items> GetCurrentFindingEntities;                          // the listed ones
inline constinit SafeFunc<int32_t /*count*/, Items> RequestNextFindingTaskEntities;  // lists more items
inline constinit SafeFunc<int32_t /*count*/, Items> GetSceneItemEntityList;  // some not yet found, for hints
inline constinit SafeFunc<const std::string& /*its EntityId*/, bool> IsSceneItemFound;

// Turns the camera until the point is visible. If the camera shows the room behind a door and the point isn't
// there, returns to the main room first.
inline constinit SafeAction<const Platform::Vec3& /*point*/> TurnViewTo;

// Effects of tools and of the player's officers, who help by themselves. Hints mark items that are still to
// find: RequestHintSceneItemList chooses them, and NotifyHintSceneItemEntityList shows the marks. Only hints
// of tools may turn the view to the items: an officer's hint could turn it while the player taps.
inline constinit SafeAction<int32_t /*count*/, bool /*turns the view*/> RequestHintSceneItemList;
inline constinit SafeAction<const Items&, bool /*turns the view*/> NotifyHintSceneItemEntityList;
// A light sweeps over the screen and marks the items.
inline constinit SafeAction<float /*seconds*/, int32_t /*count*/, bool /*turns the view*/>
    ScanAndNotifyHintItems;
inline constinit SafeAction<int32_t /*count*/> AutoPickSceneItems;  // finds items for the player
inline constinit SafeFunc<std::vector<int64_t>> RequestHeroList;    // the officers in the search
// Some scenes show the items' names backwards, or are foggy or dark. These effects help against that.
inline constinit SafeAction<int32_t /*count*/> RevertItemNameToNormal;  // makes names readable
inline constinit SafeAction<bool> EnableSceneSpecialEffect;             // false: hides the fog or darkness

}  // namespace GameEvents::MainGameEvents
}  // namespace QuarinGame
