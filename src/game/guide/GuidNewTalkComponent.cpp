#include "game/guide/GuidNewTalkComponent.h"

#include <algorithm>

#include "client/services/LocalizeModule.h"
#include "events/game/GuidEvents.h"

namespace QuarinGame {

using namespace Platform;
namespace Guid = GameEvents::UI_Guid_Event;  // "Guid" in names means a guide of the tutorial.

// A talk is a speech bubble with the speaker's head, which slides in on the left or right side of the screen.
// There is one GuidNewTalkItem for each side; m_currentRoot is the one with the last talk.

void GuidNewTalkComponent::GuidNewTalkItem::OnPlayTalk(const std::string& content, const Vec2& startPos,
                                                       const Vec2& endPos, bool waitsForTap) {
    m_goOn->SetActive(waitsForTap);  // the hint that a tap continues
    m_LabContent->SetText(LocalizeModule::GetString(content));
    m_tweener->from = Vec3(startPos, 0);
    m_tweener->to = Vec3(endPos, 0);
    SetVisible(true);  // plays the tween
}

// The part of these areas that the talk would cover if it were at this position.
float GuidNewTalkComponent::GuidNewTalkItem::CoveredArea(const GuidCoverage::Rectangles& areas,
                                                         const Vec2& position) const {
    auto coveredBy = [&](const GameUIComponent& component, const Vec2& centre) {
        auto size = component.Widget()->Size();
        return GuidCoverage::CoveredArea(areas,
                                         {centre.x - size.x / 2, centre.y - size.y / 2, size.x, size.y});
    };
    Vec2 headOffset(m_head->gameObject()->Get<KXGUI::TweenPosition>()->to);  // when its tween has ended
    return coveredBy(*m_bubble, position) + coveredBy(*m_head, position + headOffset);
}

// Moves the talk to where it covers the least of `targets`, such as a button to tap. If several positions
// are equal in that, it takes the one that covers the least of the visible text.
void GuidNewTalkComponent::GuidNewTalkItem::AvoidCovering(const GuidCoverage::Rectangles& targets,
                                                          const GuidCoverage::Rectangles& text) {
    // In order of preference: the present position, then others on the same side of the screen, on the other
    // side, and in the middle.
    std::vector<Vec2> positions{Vec2(m_tweener->to)};
    float side = m_tweener->to.x;
    for (float x : {side, -side, side / 2, -side / 2})
        for (float y : {-130, 130, -250}) positions.push_back({x, y});
    auto coveredAreas = [&](const Vec2& position) {
        constexpr float overlapStep = 500;  // in square canvas units; smaller differences don't matter
        return std::pair(CoveredArea(targets, position),
                         std::floor(CoveredArea(text, position) / overlapStep));
    };
    auto best = std::min_element(positions.begin(), positions.end(), [&](auto& one, auto& other) {
        return coveredAreas(one) < coveredAreas(other);
    });
    if (best == positions.begin()) return;
    m_tweener->from = m_tweener->CurrentValue();
    m_tweener->to = Vec3(*best, 0);
    m_tweener->ResetAndPlayForward();
}

void GuidNewTalkComponent::OnShow(const Value&) {
    WhileShown(Guid::OnTalkEvent, Bind<&GuidNewTalkComponent::OnTalkEvent>(this));
    WhileShown(Guid::OnMaskTalkVisible, Bind(this, [this](bool visible) {
                   if (!visible) HideTalk();  // The event is never raised with true.
               }));
    WhileShown(Guid::OnClearGuid, Bind<&GuidNewTalkComponent::HideTalk>(this));
}

void GuidNewTalkComponent::OnTalkEvent(const std::string& content, int32_t type, const Vec2& startPos,
                                       const Vec2& endPos, int32_t needClick) {
    HideTalk();
    // A type other than 0 and 1 keeps the side of the last talk.
    if (type == 0) m_currentRoot = m_leftRoot;
    if (type == 1) m_currentRoot = m_rightRoot;
    // needClick is the tap that ends the talk: 1 on the highlighted button, 2 anywhere, others none.
    if (m_currentRoot) m_currentRoot->OnPlayTalk(content, startPos, endPos, /*waitsForTap=*/needClick == 2);
}

void GuidNewTalkComponent::AvoidCovering(const GuidCoverage::Rectangles& targets,
                                         const GuidCoverage::Rectangles& text) {
    m_currentRoot->AvoidCovering(targets, text);
}
// Called when the talk reappears, for example after a window in front of it has closed.
void GuidNewTalkComponent::ReplayAnimation() {
    if (HasTalk()) m_currentRoot->SetVisible(true);  // plays the tweens again
}

void GuidNewTalkComponent::HideTalk() {
    if (m_currentRoot) m_currentRoot->SetVisible(false);
}

}  // namespace QuarinGame
