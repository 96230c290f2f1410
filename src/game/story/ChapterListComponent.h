#pragma once
#include "game/common/CustomDragMoveByCurve.h"
#include "game/story/ChapterSystem.h"
#include "ui/windows/BasicWidgets.h"
#include "ui/windows/GameUIContainer.h"

namespace QuarinGame {

// The part of the case file in which the player chooses a chapter: a carousel of all chapters.
class ChapterListComponent final : public EngineCore::GameUIComponent {
public:
    SafeAction<int64_t /*chapterId*/> OnEnterChapter;

private:
    class ChapterThumbComponent;

    void OnInit() override;
    void OnShow(const Platform::Value& chapterId) override;
    void FillCards();
    void Select(int32_t index);  // shows the chapter's name and the button to enter it
    void OnCarouselMoving();
    void OnEnterClicked();

    ChapterSet::List m_allChapterInfoList;
    Weak<ChapterInfo> m_currentSelectChapterInfo;  // null while the carousel moves
    Weak<CustomDragMoveByCurve> moveByCurve = Make<CustomDragMoveByCurve>("Panel_Curve");
    Weak<EngineCore::GameUIContainer> m_chapterListContainer =
        Make<EngineCore::GameUIContainer>("Panel_Pool:Police_Pool");
    Weak<EngineCore::GameButton> m_btnEnterChapter = Make<EngineCore::GameButton>("Button_send");
    Weak<EngineCore::GameLabel> m_lbChapterName = Make<EngineCore::GameLabel>("Text_name"),
                                m_lbChapterProgress = Make<EngineCore::GameLabel>("Text_number");
};

}  // namespace QuarinGame
