#pragma once
#include "game/guide/GuidCoverage.h"
#include "ui/windows/BasicWidgets.h"

namespace QuarinGame {

// Two talk bubbles, one for each side of the screen, of which at most one is shown.
class GuidNewTalkComponent final : public EngineCore::GameUIComponent {
public:
    // Whether a talk was shown and not hidden since, even if this component is inactive now.
    bool HasTalk() const { return m_currentRoot && m_currentRoot->CachedVisible(); }
    // Moves the bubble to where it covers the least of the targets, and of the text if several positions are
    // equal. Call it only while a talk is shown.
    void AvoidCovering(const GuidCoverage::Rectangles& targets, const GuidCoverage::Rectangles& text);
    void ReplayAnimation();  // call when the guide's window is visible again

private:
    // One bubble with the speaker's head. It slides from startPos to endPos.
    class GuidNewTalkItem final : public EngineCore::GameUIComponent {
    public:
        void OnPlayTalk(const std::string& content, const Platform::Vec2& startPos,
                        const Platform::Vec2& endPos, bool waitsForTap);
        void AvoidCovering(const GuidCoverage::Rectangles& targets, const GuidCoverage::Rectangles& text);

    private:
        float CoveredArea(const GuidCoverage::Rectangles& areas, const Platform::Vec2& position) const;

        Platform::Weak<KXGUI::TweenPosition> m_tweener = gameObject()->Get<KXGUI::TweenPosition>();
        Platform::Weak<EngineCore::GameLabel> m_LabContent =
            Make<EngineCore::GameLabel>("TextGroup:Text_detail");
        Platform::Weak<EngineCore::GameUIComponent> m_bubble = Make<EngineCore::GameUIComponent>("TextGroup"),
                                                    m_head = Make<EngineCore::GameUIComponent>("Image_1"),
                                                    m_goOn =
                                                        m_bubble->Make<EngineCore::GameUIComponent>("go_on");
    };

    void OnShow(const Platform::Value&) override;
    // Shows a talk. `content` is the key of the text, and `type` the side: 0 left, 1 right. `needClick` is 2
    // if the talk waits for a tap anywhere.
    void OnTalkEvent(const std::string& content, int32_t type, const Platform::Vec2& startPos,
                     const Platform::Vec2& endPos, int32_t needClick);
    void HideTalk();

    Platform::Weak<GuidNewTalkItem> m_leftRoot = Make<GuidNewTalkItem>("left"),
                                    m_rightRoot = Make<GuidNewTalkItem>("right"),
                                    m_currentRoot;  // the bubble of the last talk
};

}  // namespace QuarinGame
