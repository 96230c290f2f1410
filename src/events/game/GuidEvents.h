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

// The tutorial guides ("Guid"): their steps, masks, dialogues and effects. A mask darkens the screen except
// for holes, where the player should tap.
namespace GameEvents::UI_Guid_Event {

using Platform::Vec2;
using Platform::Vec3;

inline constinit SafeAction<int64_t /*guide*/> OnGuidNewEnd;  // a request to end the guide
inline constinit SafeAction<int64_t /*next guide*/> OnGuidNewNext;
inline constinit SafeAction<int64_t /*guide*/> OnGuidNewComplete;
inline constinit SafeAction<const std::string& /*node*/, NodeStatus> OnGuidNewNodeStatusChange;

inline constinit SafeAction<const std::vector<std::vector<Vec2>>& /*corners of the holes*/,
                            const std::vector<MaskEmptyType>&, MaskAnimType,
                            const std::string& /*button that gets a tap in the hole*/, bool /*long press*/>
    OnShowMask;
inline constinit SafeAction<const Vec2& /*world*/, bool /*in the hole*/> OnMaskClick;
inline constinit SafeAction<bool /*visible*/> OnMaskTalkVisible;  // the dialogue on the mask
inline constinit SafeAction<> OnMaskTickComplete;     // the opening animation of the holes has ended
inline constinit SafeAction<bool> OnMaskEnableClick;  // taps in the holes have an effect
inline constinit SafeAction<bool> OnEnableClick;      // taps pass through the guide's window
inline constinit SafeAction<bool> OnUIEnableClick;    // taps reach the game's other windows
inline constinit SafeFunc<bool> OnGetUIMaskStatus;    // whether taps on the game's other windows are blocked

inline constinit SafeAction<const std::string& /*content*/, int32_t /*type*/, const Vec2& /*start*/,
                            const Vec2& /*end*/, int32_t /*needs a click*/>
    OnTalkEvent;
inline constinit SafeAction<> OnTalkClick;

inline constinit SafeAction<int64_t /*effect*/, const std::string& /*asset*/, const Vec2& /*position*/,
                            const Vec2& /*scale*/, float /*rotation*/>
    OnLoadEffect;
inline constinit SafeAction<int64_t /*effect*/, bool /*destroy*/> OnRemoveEffect;
inline constinit SafeAction<bool /*destroy*/> OnClearMaskEffect;
inline constinit SafeAction<> OnClearGuid;  // removes everything that the guides show

inline constinit SafeAction<> OnSceneShowResult;  // shows the reward view of a search, which waits for it
inline constinit SafeAction<bool /*won*/> OnFindSceneResult;
inline constinit SafeAction<int32_t /*card*/> OnSelectPolice;

// Icons of the main screen that the guides unlock one after the other.
inline constinit SafeAction<const std::vector<GuidNewMainIconData>&> OnMainIcon;
inline constinit SafeAction<int32_t /*icon*/> OnMainIconUnLock;
inline constinit SafeAction<int32_t /*icon*/> OnMainIconUnLockComplete;
inline constinit SafeAction<int32_t /*icon*/> OnMainIconStartMove;
inline constinit SafeAction<int32_t /*icon*/> OnMainIconMoveComplete;

// The player has chosen a portrait in the comic for new players.
inline constinit SafeAction<const std::string& /*head*/, const std::string& /*comic*/, const Vec3& /*world*/>
    OnStartCartoonSelectHead;
// An item in a window, such as a tab, has been opened.
inline constinit SafeAction<const std::string& /*window*/, const std::string& /*item*/> OnOnpenFrame;
// The entry panel of a search or an incident opened or closed.
inline constinit SafeAction<bool /*open*/> OnSeekOpenClose;

}  // namespace GameEvents::UI_Guid_Event
}  // namespace QuarinGame
