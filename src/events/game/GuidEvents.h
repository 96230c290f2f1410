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

// Events of the tutorial. It consists of guides ("Guid" or "GuidNew" in names), and each guide of steps,
// which show the player what to do. Some events are requests ("shows a talk"). Others report what has
// happened ("the holes have opened"), so that steps can wait for it.
namespace GameEvents::UI_Guid_Event {

using Platform::Vec2;
using Platform::Vec3;

// A guide is complete when the player has done what it asks for. It ends when all guides of its group are
// complete. This event reports that a guide is complete, and repeats that if the guide ends later.
inline constinit SafeAction<int64_t /*guide*/> OnGuidNewComplete;
// A node is a named condition for which steps can wait.
inline constinit SafeAction<const std::string& /*node*/, NodeStatus> OnGuidNewNodeStatusChange;

// Shows the mask, which darkens the screen except for holes. Through the first hole, the player must tap a
// button. If no button is named, the holes only highlight parts of the screen until the next tap.
inline constinit SafeAction<const std::vector<std::vector<Vec2>>& /*corners of each hole*/,
                            const std::vector<MaskEmptyType>& /*shape of each hole*/, MaskAnimType,
                            const std::string& /*button*/, bool /*needs a long press*/>
    OnShowMask;
inline constinit SafeAction<> OnMaskTickComplete;  // the holes have opened
inline constinit SafeAction<const Vec2& /*world position*/, bool /*on the button*/> OnMaskClick;
// These three change what reacts to taps. True restores the normal state, and false means:
inline constinit SafeAction<bool> OnEnableClick;      // nothing reacts to taps
inline constinit SafeAction<bool> OnUIEnableClick;    // only the mask and the button in its hole react
inline constinit SafeAction<bool> OnMaskEnableClick;  // taps pass through the mask to the game behind it
inline constinit SafeFunc<bool> OnGetUIMaskStatus;    // whether OnUIEnableClick was last raised with false

// Shows a talk: a speech bubble that slides from start to end.
inline constinit SafeAction<const std::string& /*text key*/, int32_t /*0: on the left, 1: on the right*/,
                            const Vec2& /*start*/, const Vec2& /*end*/,
                            int32_t /*tap that ends it: 1 in the mask's hole, 2 anywhere, others none*/>
    OnTalkEvent;
inline constinit SafeAction<> OnTalkClick;  // a tap anywhere, which ends a talk that waits for it
inline constinit SafeAction<bool /*always false*/> OnMaskTalkVisible;  // hides the talk

// Effects, such as the hand that points at a hole. `destroy` deletes them instead of only hiding them.
inline constinit SafeAction<int64_t /*effect*/, const std::string& /*asset*/, const Vec2& /*position*/,
                            const Vec2& /*scale*/, float /*rotation*/>
    OnLoadEffect;
inline constinit SafeAction<int64_t /*effect*/, bool /*destroy*/> OnRemoveEffect;
inline constinit SafeAction<bool /*destroy*/> OnClearMaskEffect;  // hides the mask and its effects
inline constinit SafeAction<> OnClearGuid;                        // hides the mask, the talk and all effects

// In a search, the player looks for hidden objects in a scene.
inline constinit SafeAction<bool /*won*/> OnFindSceneResult;  // a search has ended
inline constinit SafeAction<> OnSceneShowResult;              // shows the rewards that a guide has held back
// The player chooses officers for a search in a carousel. One who isn't chosen yet has come to the front.
inline constinit SafeAction<int32_t /*index in the carousel*/> OnSelectPolice;
// The window in which a search or a side game starts has opened or closed.
inline constinit SafeAction<bool /*open*/> OnSeekOpenClose;

// The guides unlock the tabs of the main screen one by one, each with an animation. OnMainIcon tells the main
// screen which tabs are still locked. The events after it pass the IconIndex of the new tab.
inline constinit SafeAction<const std::vector<GuidNewMainIconData>&> OnMainIcon;
inline constinit SafeAction<int32_t> OnMainIconUnLock;          // lets an icon fly to the new tab's place
inline constinit SafeAction<int32_t> OnMainIconStartMove;       // the icon has arrived; other tabs make room
inline constinit SafeAction<int32_t> OnMainIconMoveComplete;    // there is room now; the new tab fades in
inline constinit SafeAction<int32_t> OnMainIconUnLockComplete;  // the animation has ended

// The comic for new players is a part of the tutorial. Each of its guides shows some pages.
inline constinit SafeAction<int64_t /*guide*/> OnGuidNewEnd;  // ends this guide, as its pages were read
// A guide has ended. Passes the guide with the next pages of the comic; 0 if there is none.
inline constinit SafeAction<int64_t /*next guide*/> OnGuidNewNext;
// The player has chosen a portrait. There is one picture of it for their profile and one for the comic.
inline constinit SafeAction<const std::string& /*asset for the profile*/,
                            const std::string& /*asset for the comic*/,
                            const Vec3& /*world position of the portrait*/>
    OnStartCartoonSelectHead;

// An item in a window, such as a tab, has been opened.
inline constinit SafeAction<const std::string& /*window*/, const std::string& /*item*/> OnOnpenFrame;

}  // namespace GameEvents::UI_Guid_Event
}  // namespace QuarinGame
