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
enum class RestReason;

// The running search and its display.
namespace GameEvents::MainGameEvents {

using Items = std::vector<Platform::Weak<SceneItemEntity>>;
using Platform::Vec2;

inline constinit SafeAction<> OnStartGame;
inline constinit SafeAction<GameStatus> OnGameStatusChange;  // a notice that only the search itself raises
// Whoever wants the search to rest says why, and takes back that one reason when it is over. The server's own
// clock is stopped by CSSceneSuspendRequest, and goes on with CSSceneResumeRequest.
inline constinit SafeAction<RestReason, bool /*rests*/> LetSearchRest;
inline constinit SafeAction<GameResult> OnGameOver;
inline constinit SafeAction<int32_t /*seconds left*/> OnGameTimeTick;
inline constinit SafeAction<bool /*in seconds, not in per cent*/, float> AddGameTime;

inline constinit SafeAction<Platform::Weak<SceneItemEntity>> OnPickedSceneObject;
inline constinit SafeAction<float /*real time*/, const Vec2& /*screen*/> OnErrorTouch;
inline constinit SafeAction<float /*penalty*/, const Vec2& /*screen*/, float /*seconds left*/> OnPunish;

inline constinit SafeFunc<std::vector<Platform::Weak<EntityBase>>> GetSceneTaskItemEntityList;  // all to find
inline constinit SafeFunc<Items> GetFoundTaskItemEntityList;
inline constinit SafeFunc<Items> GetCurrentFindingEntities;
inline constinit SafeFunc<int32_t /*count*/, Items> RequestNextFindingTaskEntities;
inline constinit SafeFunc<int32_t /*count*/, Items> GetSceneItemEntityList;  // random ones, not found yet
inline constinit SafeFunc<const std::string& /*item*/, bool> IsSceneItemFound;

// Turns the camera until the point is visible. Leaves the room behind a door first, if the point isn't there.
inline constinit SafeAction<const Platform::Vec3& /*place*/> BringIntoView;

// "Turns the view" is true for tools. Officers help unasked, and must not turn the view while the player taps.
inline constinit SafeAction<const Items&, bool /*turns the view*/> NotifyHintSceneItemEntityList;
inline constinit SafeAction<int32_t /*count*/, bool /*turns the view*/> RequestHintSceneItemList;
inline constinit SafeAction<int32_t /*count*/> AutoPickSceneItems;
inline constinit SafeAction<int32_t /*count*/> RevertItemNameToNormal;
inline constinit SafeAction<float /*seconds*/, int32_t /*count*/, bool /*turns the view*/>
    ScanAndNotifyHintItems;
inline constinit SafeAction<bool> EnableSceneSpecialEffect;  // fog, darkness
inline constinit SafeFunc<std::vector<int64_t>> RequestHeroList;

}  // namespace GameEvents::MainGameEvents
}  // namespace QuarinGame
