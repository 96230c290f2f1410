#include "game/guide/GuidNewTalkComponent.h"

#include <algorithm>

#include "client/services/LocalizeModule.h"
#include "events/game/GuidEvents.h"

namespace QuarinGame {

using namespace Platform;
namespace Guid = GameEvents::UI_Guid_Event;

static constexpr int32_t waitsForAnyTap = 2;

void GuidNewTalkComponent::GuidNewTalkItem::OnPlayTalk(const std::string& content, const Vec2& startPos,
                                                       const Vec2& endPos, bool waitsForTap) {
    m_goOn->SetActive(waitsForTap);
    m_LabContent->SetText(LocalizeModule::GetString(content));
    m_tweener->from = Vec3(startPos, 0);
    m_tweener->to = Vec3(endPos, 0);
    SetVisible(true);
}

// The area that the bubble and the speaker's head would cover if the bubble stood at this place.
float GuidNewTalkComponent::GuidNewTalkItem::CoveredArea(const GuidCoverage::Rectangles& parts,
                                                         const Vec2& place) const {
    auto under = [&](const GameUIComponent& own, const Vec2& centre) {
        auto size = own.Widget()->Size();
        return GuidCoverage::CoveredArea(parts,
                                         {centre.x - size.x / 2, centre.y - size.y / 2, size.x, size.y});
    };
    Vec2 head(m_head->gameObject()->Get<KXGUI::TweenPosition>()->to);
    return under(*m_bubble, place) + under(*m_head, place + head);
}

void GuidNewTalkComponent::GuidNewTalkItem::AvoidCovering(const GuidCoverage::Rectangles& shown,
                                                          const GuidCoverage::Rectangles& words) {
    std::vector<Vec2> places{Vec2(m_tweener->to)};
    // Prefer the same side of the screen, then the other side, then the middle.
    float side = m_tweener->to.x;
    for (float x : {side, -side, side / 2, -side / 2})
        for (float y : {-130, 130, -250}) places.push_back({x, y});
    auto hides = [&](const Vec2& place) {
        constexpr float aWord = 500;  // in square canvas units; smaller overlaps don't count
        return std::pair(CoveredArea(shown, place), std::floor(CoveredArea(words, place) / aWord));
    };
    auto best = std::min_element(places.begin(), places.end(),
                                 [&](auto& one, auto& other) { return hides(one) < hides(other); });
    if (best == places.begin()) return;
    m_tweener->from = m_tweener->Read();
    m_tweener->to = Vec3(*best, 0);
    m_tweener->ResetAndPlayForward();
}

void GuidNewTalkComponent::OnShow(const Value&) {
    WhileShown(Guid::OnTalkEvent, Bind<&GuidNewTalkComponent::OnTalkEvent>(this));
    WhileShown(Guid::OnMaskTalkVisible, Bind(this, [this](bool visible) {
                   if (!visible) HideTalk();
               }));
    WhileShown(Guid::OnClearGuid, Bind<&GuidNewTalkComponent::HideTalk>(this));
}

void GuidNewTalkComponent::OnTalkEvent(const std::string& content, int32_t type, const Vec2& startPos,
                                       const Vec2& endPos, int32_t needClick) {
    HideTalk();
    if (type == 0) m_currentRoot = m_leftRoot;
    if (type == 1) m_currentRoot = m_rightRoot;
    // Any other type keeps the side of the last talk.
    if (m_currentRoot) m_currentRoot->OnPlayTalk(content, startPos, endPos, needClick == waitsForAnyTap);
}

void GuidNewTalkComponent::AvoidCovering(const GuidCoverage::Rectangles& shown,
                                         const GuidCoverage::Rectangles& words) {
    m_currentRoot->AvoidCovering(shown, words);
}
void GuidNewTalkComponent::ShowAgain() {
    if (IsTalkShown()) m_currentRoot->SetVisible(true);
}

void GuidNewTalkComponent::HideTalk() {
    if (m_currentRoot) m_currentRoot->SetVisible(false);
}

}  // namespace QuarinGame
