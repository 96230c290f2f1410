#pragma once
#include <span>

#include "game/common/GuidTypes.h"
#include "game/guide/GuidTools.h"
#include "platform/ValueTween.h"
#include "platform/render/Material.h"
#include "ui/windows/BasicWidgets.h"

namespace QuarinGame {

// The dark mask that the tutorial ("Guid" in names) lays over the game, with holes ("Empty" in names) over
// what the player should tap or read. Behind the first hole can be a target: the button to tap. A tap in this
// hole removes the mask and is passed on to the target; other taps are blocked. Without a target, a tap
// anywhere removes the mask. Corners are in world space, and screen points in pixels from the bottom left.
class GuidNewMaskSystem final : public EngineCore::GameImage {
public:
    // Replaces all holes; at most three rectangles and one circle are visible. eventName is the name of the
    // target; empty: none.
    void AddMutliEmpty(const std::vector<Corners>& holes, const std::vector<MaskEmptyType>& shapes,
                       MaskAnimType animation, const std::string& eventName);
    void ClearMask();  // removes the holes and fades the mask out

    // Name of the target if a tap at this point would reach it; otherwise empty.
    std::string TargetAt(const Platform::Vec2& screen) const;
    // Null if there is no target, or no such button behind the first hole. False if another window covers it.
    std::optional<bool> IsTargetInFront() const;

    // The hole over the target, or all holes if there is no target. In the mask's local space.
    std::vector<Platform::Rectangle> TappableAreas() const;
    // Whether there are also holes that only show text to read, beside the one over the target.
    bool HasTextHoles() const { return TappableHoles().size() < m_holes.size(); }

    // Call these for touches on the mask: a tap, and the start and the end of a long press.
    void OnMaskClick(const Platform::Vec2& screen);
    void OnMaskPressDown(const Platform::Vec2& screen);
    void OnMaskPressUp();

private:
    void OnInit() override;

    struct Hole {
        MaskEmptyType shape;
        Corners world;
        // Shader parameters at the start and the end of the opening animation, in the mask's local space:
        // left, bottom, right and top of a rectangle, or centre and radius of a circle.
        Platform::Vec4 from, to;
    };
    Hole MakeHole(const Corners& corners, MaskEmptyType shape, MaskAnimType animation) const;
    void DrawHoles(float progress);  // progress of the opening animation, 0 to 1
    void ShowFrames();               // shows a glowing frame around each tappable hole
    void RemoveHoles();              // also hides the frames; the mask stays dark
    void ClearMaskNotEventName();    // ClearMask() that keeps m_eventName, for the end of a long press
    void FadeIn();
    void FadeOut();
    bool HasTarget() const { return !m_holes.empty() && !m_eventName.empty(); }
    std::span<const Hole> TappableHoles() const { return {m_holes.data(), HasTarget() ? 1 : m_holes.size()}; }
    bool InnerEmpty(const Platform::Vec2& world) const;  // whether the point is in a tappable hole
    Platform::Vec2 FirstHoleCentreOnScreen() const;
    // Returns a point that hits the target: the touched one or, if that is on the rim, the hole's centre.
    Platform::Vec2 PointOnTarget(const Platform::Vec2& touched) const;

    Platform::Ref<Platform::Material> m_maskMat;
    std::vector<Hole> m_holes;
    std::string m_eventName;                // name of the target button; empty: none
    std::optional<Platform::Vec2> m_press;  // position of a long press that was passed on and hasn't ended
    Platform::ValueTween m_opening;         // the opening animation
};

}  // namespace QuarinGame
