#pragma once
#include "ui/windows/BasicWidgets.h"

namespace QuarinGame {

// Two bubbles, one for each side of the screen, in which somebody says a line.
class GuidNewTalkComponent final : public EngineCore::GameUIComponent {
    class GuidNewTalkItem final : public EngineCore::GameUIComponent {
    public:
        void Say(const std::string& content, const Platform::Vec2& startPos, const Platform::Vec2& endPos,
                 bool waitsForTap);

    private:
        Platform::Weak<EngineCore::GameLabel> m_LabContent =
            Make<EngineCore::GameLabel>("TextGroup:Text_detail");
        Platform::Weak<EngineCore::GameUIComponent> m_goOn =
            Make<EngineCore::GameUIComponent>("TextGroup:go_on");
    };

    void OnShow(const Platform::Value&) override;
    void OnTalkEvent(const std::string& content, int32_t type, const Platform::Vec2& startPos,
                     const Platform::Vec2& endPos, int32_t needClick);
    void Hush();

    Platform::Weak<GuidNewTalkItem> m_leftRoot = Make<GuidNewTalkItem>("left"),
                                    m_rightRoot = Make<GuidNewTalkItem>("right"), m_currentRoot;
};

}  // namespace QuarinGame
