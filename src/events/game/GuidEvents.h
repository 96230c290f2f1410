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

// The tutorial guide: its steps, masks, dialogues and effects.
namespace GameEvents::UI_Guid_Event {

using Platform::Vec2;
using Platform::Vec3;

inline constinit SafeAction<int64_t /*guide*/> OnGuidNewEnd;  // request to end it
inline constinit SafeAction<int64_t /*next guide*/> OnGuidNewNext;
inline constinit SafeAction<int64_t /*guide*/> OnGuidNewComplete;
inline constinit SafeAction<const std::string& /*node*/, NodeStatus> OnGuidNewNodeStatusChange;

inline constinit SafeAction<const std::vector<std::vector<Vec2>>& /*corners of the holes*/,
                            const std::vector<MaskEmptyType>&, MaskAnimType,
                            const std::string& /*button that gets a tap in the hole*/, bool /*long press*/>
    OnShowMask;
inline constinit SafeAction<const Vec2& /*world*/, bool /*in the hole*/> OnMaskClick;
inline constinit SafeAction<bool> OnMaskTalkVisible;
inline constinit SafeAction<> OnMaskTickComplete;  // the opening animation of its holes has ended
inline constinit SafeAction<bool> OnMaskEnableClick;
inline constinit SafeAction<bool> OnEnableClick;    // taps pass through the guide's window
inline constinit SafeAction<bool> OnUIEnableClick;  // taps reach the game's other windows
inline constinit SafeFunc<bool> OnGetUIMaskStatus;

inline constinit SafeAction<const std::string& /*content*/, int32_t /*type*/, const Vec2& /*start*/,
                            const Vec2& /*end*/, int32_t /*needs a click*/>
    OnTalkEvent;
inline constinit SafeAction<> OnTalkClick;

inline constinit SafeAction<int64_t /*effect*/, const std::string& /*asset*/, const Vec2& /*position*/,
                            const Vec2& /*scale*/, float /*rotation*/>
    OnLoadEffect;
inline constinit SafeAction<int64_t /*effect*/, bool /*destroy*/> OnRemoveEffect;
inline constinit SafeAction<bool /*destroy*/> OnClearMaskEffect;
inline constinit SafeAction<> OnClearGuid;

inline constinit SafeAction<> OnSceneShowResult;
inline constinit SafeAction<bool /*the reply names a scene*/> OnFindSceneResult;
inline constinit SafeAction<int32_t /*card*/> OnSelectPolice;

inline constinit SafeAction<const std::vector<GuidNewMainIconData>&> OnMainIcon;
inline constinit SafeAction<int32_t /*icon*/> OnMainIconUnLock;
inline constinit SafeAction<int32_t /*icon*/> OnMainIconUnLockComplete;
inline constinit SafeAction<int32_t /*icon*/> OnMainIconStartMove;
inline constinit SafeAction<int32_t /*icon*/> OnMainIconMoveComplete;

inline constinit SafeAction<const std::string& /*head*/, const std::string& /*comic*/, const Vec3& /*world*/>
    OnStartCartoonSelectHead;
inline constinit SafeAction<const std::string& /*window*/, const std::string& /*item*/> OnOnpenFrame;
// The entry panel of a search or an incident opened or closed.
inline constinit SafeAction<bool /*open*/> OnSeekOpenClose;

}  // namespace GameEvents::UI_Guid_Event
}  // namespace QuarinGame
