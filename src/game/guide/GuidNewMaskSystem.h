#pragma once
#include <span>

#include "game/common/GuidTypes.h"
#include "game/guide/GuidTools.h"
#include "platform/ValueTween.h"
#include "platform/render/Material.h"
#include "ui/windows/BasicWidgets.h"

namespace QuarinGame {

// The dark mask that the tutorial ("Guid" in names) lays over the game, with holes over what the player
// should tap. It passes touches in a hole on to the target button behind the mask. Screen points are in
// pixels from the bottom left.
class GuidNewMaskSystem final : public EngineCore::GameImage {
public:
    // Replaces all holes; at most three rectangles and one circle are visible. If eventName names a target
    // button, the player must tap it through the first hole, and the others show text to read. Without a
    // target, a tap anywhere removes the mask.
    void AddMutliEmpty(const std::vector<Corners>& holes, const std::vector<MaskEmptyType>& shapes,
                       MaskAnimType animation, const std::string& eventName);
    void ClearMask();  // removes the holes and fades the mask out

    // Name of the button that would get a tap at this point; empty if the mask blocks it.
    std::string TargetAt(const Platform::Vec2& screen) const;
    // False if another window covers the target. Empty if there is no target, or none behind the first hole.
    std::optional<bool> IsTargetInFront() const;

    // The hole over the target, or all holes if there is no target.
    std::vector<Platform::Rectangle> TappableAreas() const;
    bool HasTextHoles() const { return TappableHoles().size() < m_holes.size(); }

    // Call these for touches on the mask.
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
    void RemoveHoles();
    void ClearMaskNotEventName();  // keeps m_eventName, for the end of a long press
    void FadeMask(bool dark);
    bool HasTarget() const { return !m_holes.empty() && !m_eventName.empty(); }
    std::span<const Hole> TappableHoles() const { return {m_holes.data(), HasTarget() ? 1 : m_holes.size()}; }
    bool InnerEmpty(const Platform::Vec2& world) const;  // whether the point is in a tappable hole
    Platform::Vec2 ScreenCentreOfFirstHole() const;
    // Moves a tap that hits the hole but misses the target to the centre of the hole.
    Platform::Vec2 SnapToTarget(const Platform::Vec2& screen) const;

    Platform::Ref<Platform::Material> m_maskMat;
    std::vector<Hole> m_holes;
    std::string m_eventName;                // name of the target button; empty: none
    std::optional<Platform::Vec2> m_press;  // position of a long press that was passed on and hasn't ended
    Platform::ValueTween m_opening;         // the opening animation
};

}  // namespace QuarinGame
