#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "events/game/GuidWindowEvents.h"
#include "platform/Math.h"

namespace QuarinGame {

enum class NodeStatus;
enum class MaskEmptyType;
enum class MaskAnimType;
struct GuidNewMainIconData;

// Events of the tutorial, which consists of guides ("Guid" in names). Each guide has steps and belongs to a
// group of guides.
namespace GameEvents::UI_Guid_Event {

using Platform::Vec2;
using Platform::Vec3;

// A guide is complete when it has done its work. It ends when all guides of its group are complete.
inline constinit SafeAction<int64_t /*guide*/> OnGuidNewComplete;   // complete; raised again if it ends later
inline constinit SafeAction<int64_t /*next guide*/> OnGuidNewNext;  // a guide has ended; 0 if none follows it
inline constinit SafeAction<int64_t /*guide*/> OnGuidNewEnd;        // a request to end this guide at once
// A node is a named condition for which steps can wait.
inline constinit SafeAction<const std::string& /*node*/, NodeStatus> OnGuidNewNodeStatusChange;

// The mask darkens the screen except for holes. Through the first hole, the player must tap a button. If no
// button is named, the holes only highlight parts of the screen until the next tap.
inline constinit SafeAction<const std::vector<std::vector<Vec2>>& /*corners of each hole*/,
                            const std::vector<MaskEmptyType>& /*shape of each hole*/, MaskAnimType,
                            const std::string& /*button*/, bool /*long press*/>
    OnShowMask;
inline constinit SafeAction<> OnMaskTickComplete;  // the holes have opened
inline constinit SafeAction<const Vec2& /*world position*/, bool /*on the button*/> OnMaskClick;
// With false, a part of the screen ignores taps until the same event is raised with true.
inline constinit SafeAction<bool> OnMaskEnableClick;  // the mask, which lets taps through to the game
inline constinit SafeAction<bool> OnEnableClick;      // the mask and the game
inline constinit SafeAction<bool> OnUIEnableClick;    // the game, but not the button in the mask's hole
inline constinit SafeFunc<bool> OnGetUIMaskStatus;    // whether OnUIEnableClick was last raised with false

// Shows a talk: a speech bubble that slides from start to end.
inline constinit SafeAction<const std::string& /*text key*/, int32_t /*0: on the left, 1: on the right*/,
                            const Vec2& /*start*/, const Vec2& /*end*/,
                            int32_t /*tap that ends it: 1 on the mask's button, 2 anywhere, others none*/>
    OnTalkEvent;
inline constinit SafeAction<> OnTalkClick;                             // a tap anywhere that can end a talk
inline constinit SafeAction<bool /*always false*/> OnMaskTalkVisible;  // hides the talk

// Effects, such as the hand that points at a hole. `destroy` deletes them instead of only hiding them.
inline constinit SafeAction<int64_t /*effect*/, const std::string& /*asset*/, const Vec2& /*position*/,
                            const Vec2& /*scale*/, float /*rotation*/>
    OnLoadEffect;
inline constinit SafeAction<int64_t /*effect*/, bool /*destroy*/> OnRemoveEffect;
inline constinit SafeAction<bool /*destroy*/>
    OnClearMaskEffect;                      // hides the mask, and hides or deletes its effects
inline constinit SafeAction<> OnClearGuid;  // hides the mask, the talk and all effects

inline constinit SafeAction<bool /*won*/> OnFindSceneResult;  // a search has ended
inline constinit SafeAction<> OnSceneShowResult;  // shows the rewards of a search, which a guide held back
// An officer whom the player can choose for a search has come to the front of the carousel.
inline constinit SafeAction<int32_t /*index in the carousel*/> OnSelectPolice;

// Icons of the main screen that the guides unlock one after the other. A new icon flies to its place, the
// others make room, and the new one appears there. The number is always that of the new icon.
inline constinit SafeAction<const std::vector<GuidNewMainIconData>&> OnMainIcon;  // sets all icons
inline constinit SafeAction<int32_t> OnMainIconUnLock;          // a request: unlock this icon
inline constinit SafeAction<int32_t> OnMainIconStartMove;       // it has arrived; the others must make room
inline constinit SafeAction<int32_t> OnMainIconMoveComplete;    // the others have made room
inline constinit SafeAction<int32_t> OnMainIconUnLockComplete;  // it has appeared

// The player has chosen a portrait in the comic for new players. There is one picture of it for the player's
// profile and one for the comic.
inline constinit SafeAction<const std::string& /*asset for the profile*/,
                            const std::string& /*asset for the comic*/,
                            const Vec3& /*world position of the portrait*/>
    OnStartCartoonSelectHead;
// An item in a window, such as a tab, has been opened.
inline constinit SafeAction<const std::string& /*window*/, const std::string& /*item*/> OnOnpenFrame;
// The start window of a search or a side game has opened or closed.
inline constinit SafeAction<bool /*open*/> OnSeekOpenClose;

}  // namespace GameEvents::UI_Guid_Event
}  // namespace QuarinGame
