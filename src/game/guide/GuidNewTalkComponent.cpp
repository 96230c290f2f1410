#include "game/guide/GuidNewTalkComponent.h"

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

void GuidNewTalkComponent::Hush() {
    if (m_currentRoot) m_currentRoot->SetVisible(false);
}

}  // namespace QuarinGame
