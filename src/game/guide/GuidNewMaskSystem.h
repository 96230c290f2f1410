#pragma once
#include <span>

#include "game/common/GuidTypes.h"
#include "game/guide/GuidTools.h"
#include "platform/ValueTween.h"
#include "platform/render/Material.h"
#include "ui/windows/BasicWidgets.h"

namespace QuarinGame {

// The dark sheet over the game, with holes for what the player shall touch. It hands touches in a hole on to
// the button below. Screen points are pixels from the bottom left.
class GuidNewMaskSystem final : public EngineCore::GameImage {
public:
    // The new holes take the place of all others. At most three rectangles and a circle are seen; further
    // ones take touches all the same. With a button for the touches, that is the first; what lies in the
    // others is to be read. Without any hole or any button, the next tap clears the sheet.
    void AddMutliEmpty(const std::vector<Corners>& holes, const std::vector<MaskEmptyType>& shapes,
                       MaskAnimType opens, const std::string& eventName);
    void ClearMask();

    // Who would get a tap there; empty when it doesn't go through.
    std::string TargetAt(const Platform::Vec2& screen) const;
    // Whether no other window has come between the player and what he shall touch; none while that isn't to
    // be seen.
    std::optional<bool> IsTargetInFront() const;

    std::vector<Platform::Rectangle> Shown() const;                           // what the player shall touch
    bool HasMoreToRead() const { return ToTouch().size() < m_holes.size(); }  // beside that

    void OnMaskClick(const Platform::Vec2& screen);
    void OnMaskPressDown(const Platform::Vec2& screen);
    void OnMaskPressUp();

private:
    void OnInit() override;

    // As the shader takes it, in the sheet's own space: left, bottom, right and top; or centre and radius.
    struct Hole {
        MaskEmptyType shape;
        Corners world;
        Platform::Vec4 from, to;
    };
    Hole HoleOf(const Corners& wanted, MaskEmptyType shape, MaskAnimType opens) const;
    void Draw(float share);  // how far the holes are open, 0 to 1
    void ShowFrames();
    void Cover();
    void ClearMaskNotEventName();  // a long touch still belongs to somebody
    void SetDark(bool dark);
    bool HasTarget() const { return !m_holes.empty() && !m_eventName.empty(); }
    std::span<const Hole> ToTouch() const { return {m_holes.data(), HasTarget() ? 1 : m_holes.size()}; }
    bool InnerEmpty(const Platform::Vec2& world) const;
    Platform::Vec2 MiddleOfHole() const;
    Platform::Vec2 Aim(const Platform::Vec2& screen) const;

    Platform::Ref<Platform::Material> m_maskMat;
    std::vector<Hole> m_holes;
    std::string m_eventName;                // who gets a touch in the first hole
    std::optional<Platform::Vec2> m_press;  // a long one that was handed on, until it ends
    Platform::ValueTween m_opening;
};

}  // namespace QuarinGame
