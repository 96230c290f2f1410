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

// The tutorial guides ("Guid"): their steps, masks, talks and effects. A mask darkens the screen except for
// holes, where the player should tap. A talk is a speech bubble on the mask.
namespace GameEvents::UI_Guid_Event {

using Platform::Vec2;
using Platform::Vec3;

// A guide that is complete waits for the other guides of its group. When all are complete, they end together.
// Raised when a guide is complete, and again when it ends.
inline constinit SafeAction<int64_t /*guide*/> OnGuidNewComplete;
// Raised when a guide ends. Passes the guide that follows it; 0 if there is none.
inline constinit SafeAction<int64_t /*next guide*/> OnGuidNewNext;
inline constinit SafeAction<int64_t /*guide*/> OnGuidNewEnd;  // a request to end the guide
// A node is a named condition for which steps can wait.
inline constinit SafeAction<const std::string& /*node*/, NodeStatus> OnGuidNewNodeStatusChange;

inline constinit SafeAction<const std::vector<std::vector<Vec2>>& /*corners of the holes*/,
                            const std::vector<MaskEmptyType>& /*shapes of the holes*/, MaskAnimType,
                            const std::string& /*button tapped through the first hole*/, bool /*long press*/>
    OnShowMask;
inline constinit SafeAction<const Vec2& /*world position*/, bool /*in a hole*/> OnMaskClick;
inline constinit SafeAction<bool /*visible*/> OnMaskTalkVisible;  // only raised with false, to hide the talk
inline constinit SafeAction<> OnMaskTickComplete;  // the opening animation of the holes has ended
// These three allow (true) or block taps.
inline constinit SafeAction<bool> OnMaskEnableClick;  // in the holes
inline constinit SafeAction<bool> OnEnableClick;      // on everything behind the guide's window
inline constinit SafeAction<bool> OnUIEnableClick;    // on the game's other windows
inline constinit SafeFunc<bool> OnGetUIMaskStatus;    // whether taps on the game's other windows are blocked

// Shows a talk, which slides from start to end.
inline constinit SafeAction<const std::string& /*text key*/, int32_t /*0: on the left, 1: on the right*/,
                            const Vec2& /*start*/, const Vec2& /*end*/,
                            int32_t /*ended by a tap: 1 in a hole, 2 anywhere, others never*/>
    OnTalkEvent;
inline constinit SafeAction<> OnTalkClick;  // a tap anywhere, while a talk waits for it

// Effects such as the pointing hand. With destroy, they are removed; otherwise they are only hidden.
inline constinit SafeAction<int64_t /*effect*/, const std::string& /*asset*/, const Vec2& /*position*/,
                            const Vec2& /*scale*/, float /*rotation*/>
    OnLoadEffect;
inline constinit SafeAction<int64_t /*effect*/, bool /*destroy*/> OnRemoveEffect;
inline constinit SafeAction<bool /*destroy*/> OnClearMaskEffect;  // removes the mask with its effects
inline constinit SafeAction<> OnClearGuid;                        // removes everything that the guides show

inline constinit SafeAction<> OnSceneShowResult;  // shows the rewards of a search, which the guide held back
inline constinit SafeAction<bool /*won*/> OnFindSceneResult;  // a search has ended
// An officer whom the player can choose for a search has come to the front of the carousel.
inline constinit SafeAction<int32_t /*index in the carousel*/> OnSelectPolice;

// Icons of the main screen that the guides unlock one after the other. A new icon flies to its place, and the
// others make room for it.
inline constinit SafeAction<const std::vector<GuidNewMainIconData>&> OnMainIcon;  // sets all icons
inline constinit SafeAction<int32_t /*new icon*/> OnMainIconUnLock;               // starts the animation
inline constinit SafeAction<int32_t /*new icon*/> OnMainIconStartMove;            // the others must make room
inline constinit SafeAction<int32_t /*new icon*/> OnMainIconMoveComplete;         // the others have made room
inline constinit SafeAction<int32_t /*new icon*/> OnMainIconUnLockComplete;       // the animation has ended

// The player has chosen a portrait in the comic for new players. There is one picture of it for the player's
// profile and one for the comic.
inline constinit SafeAction<const std::string& /*asset for the profile*/,
                            const std::string& /*asset for the comic*/,
                            const Vec3& /*world position of the portrait*/>
    OnStartCartoonSelectHead;
// An item in a window, such as a tab, has been opened.
inline constinit SafeAction<const std::string& /*window*/, const std::string& /*item*/> OnOnpenFrame;
// The entry panel of a search or an incident opened or closed.
inline constinit SafeAction<bool /*open*/> OnSeekOpenClose;

}  // namespace GameEvents::UI_Guid_Event
}  // namespace QuarinGame
