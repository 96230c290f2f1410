#include "game/guide/GuidNewTalkComponent.h"

#include <algorithm>

#include "client/services/LocalizeModule.h"
#include "events/game/GuidEvents.h"

namespace QuarinGame {

using namespace Platform;
namespace Guid = GameEvents::UI_Guid_Event;

static constexpr int32_t waitsForAnyTap = 2;

void GuidNewTalkComponent::GuidNewTalkItem::Say(const std::string& content, const Vec2& startPos,
                                                const Vec2& endPos, bool waitsForTap) {
    m_goOn->SetActive(waitsForTap);
    m_LabContent->SetText(LocalizeModule::GetString(content));
    auto slide = gameObject()->Get<KXGUI::TweenPosition>();
    slide->from = Vec3(startPos, 0);
    slide->to = Vec3(endPos, 0);
    SetVisible(true);
}

bool GuidNewTalkComponent::GuidNewTalkItem::Covers(const Rectangle& part, const Vec2& place) const {
    auto lies = [&](const GameUIComponent& own, const Vec2& centre) {
        auto away = glm::abs(centre - part.Centre()) * 2.f,
             sizes = own.Widget()->Size() + Vec2(part.width, part.height);
        return away.x < sizes.x && away.y < sizes.y;
    };
    Vec2 head(m_head->gameObject()->Get<KXGUI::TweenPosition>()->to);
    return lies(*m_bubble, place) || lies(*m_head, place + head);
}

void GuidNewTalkComponent::GuidNewTalkItem::MakeWayFor(const std::vector<Rectangle>& shown) {
    auto slide = gameObject()->Get<KXGUI::TweenPosition>();
    auto isFree = [&](const Vec2& place) {
        return std::none_of(shown.begin(), shown.end(), [&](auto& part) { return Covers(part, place); });
    };
    Vec2 place(slide->to);
    if (isFree(place)) return;
    // On the same side if there is room.
    for (float x : {place.x, -place.x})
        for (float y : {-130, 130, -250}) {
            if (!isFree({x, y})) continue;
            slide->from = slide->Read();
            slide->to = {x, y, 0};
            return slide->ResetAndPlayForward();
        }
}

void GuidNewTalkComponent::OnShow(const Value&) {
    WhileShown(Guid::OnTalkEvent, Bind<&GuidNewTalkComponent::OnTalkEvent>(this));
    WhileShown(Guid::OnMaskTalkVisible, Bind(this, [this](bool visible) {
                   if (!visible) Hush();
               }));
    WhileShown(Guid::OnClearGuid, Bind<&GuidNewTalkComponent::Hush>(this));
}

void GuidNewTalkComponent::OnTalkEvent(const std::string& content, int32_t type, const Vec2& startPos,
                                       const Vec2& endPos, int32_t needClick) {
    Hush();
    if (type == 0) m_currentRoot = m_leftRoot;
    if (type == 1) m_currentRoot = m_rightRoot;
    // Any other type: the same side again.
    if (m_currentRoot) m_currentRoot->Say(content, startPos, endPos, needClick == waitsForAnyTap);
}

void GuidNewTalkComponent::MakeWayFor(const std::vector<Rectangle>& shown) {
    m_currentRoot->MakeWayFor(shown);
}
void GuidNewTalkComponent::ComeBack() {
    if (IsSpeaking()) m_currentRoot->SetVisible(true);
}

void GuidNewTalkComponent::Hush() {
    if (m_currentRoot) m_currentRoot->SetVisible(false);
}

}  // namespace QuarinGame
