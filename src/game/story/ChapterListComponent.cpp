#include "game/story/ChapterListComponent.h"

#include <algorithm>

#include "client/services/Analytics.h"
#include "client/services/LocalizeModule.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "ui/windows/SpecialWidgets.h"

namespace QuarinGame {

using namespace EngineCore;
using Platform::Bind;

// A card of the carousel in which the player chooses a chapter. It shows the chapter's cover, grey while the
// chapter is locked.
class ChapterListComponent::ChapterThumbComponent final : public GameUIComponent {
public:
    void Show(const ChapterInfo& chapter) {
        auto* row = chapter.ChapterConfData();
        m_cover->SetTextureName(row ? row->cover : "");
        m_cover->SetGray(chapter.ChapterStatus == ChapterStatus::LOCK);
        SetVisible(true);
    }

private:
    Weak<GameTexture> m_cover = Make<GameTexture>("Img_Cover");
};

void ChapterListComponent::OnInit() {
    SetCloseBtnID("Button_close");
    moveByCurve->RegisterStopAction(Bind<&ChapterListComponent::Select>(this));
    moveByCurve->RegisterMovingAction(Bind<&ChapterListComponent::OnCarouselMoving>(this));
    m_btnEnterChapter->ClickSound = "";  // OnEnterClicked() plays the sound.
    m_btnEnterChapter->AddClickCallBack(Bind<&ChapterListComponent::OnEnterClicked>(this));
}

// Selects the chapter with the given id. If it isn't in the list, selects the first unlocked chapter, or else
// the first done one.
void ChapterListComponent::OnShow(const Value& chapterId) {
    auto chapters = ChapterSystem::Mine();  // null if no player has logged in; the list is empty then
    m_allChapterInfoList = chapters ? chapters->PlayerChapterSet() : ChapterSet::List();
    FillCards();
    auto& all = m_allChapterInfoList;
    auto selected = std::find_if(all.begin(), all.end(),
                                 [&](auto& info) { return info->m_chapterID == chapterId.Integer(); });
    for (auto status : {ChapterStatus::UNLOCK, ChapterStatus::DONE})
        if (selected == all.end())
            selected = std::find_if(all.begin(), all.end(),
                                    [&](auto& info) { return info->ChapterStatus == status; });
    Select(static_cast<int32_t>(selected - all.begin()));  // If none was found, the index is invalid.
}
void ChapterListComponent::FillCards() {
    auto count = static_cast<int>(m_allChapterInfoList.size());
    m_chapterListContainer->EnsureSize<ChapterThumbComponent>(count);
    std::vector<Weak<ChapterThumbComponent>> cards;
    for (int i = 0; i < count; ++i) {
        cards.push_back(m_chapterListContainer->GetChild<ChapterThumbComponent>(i));
        cards.back()->Show(*m_allChapterInfoList[i]);
    }
    moveByCurve->InitCustomItems(cards);
    // The carousel only registers for drags when it is shown with cards.
    moveByCurve->SetVisible(false);
    moveByCurve->SetVisible(true);
}

// An invalid index selects no chapter.
void ChapterListComponent::Select(int32_t index) {
    auto count = static_cast<int32_t>(m_allChapterInfoList.size());
    bool isValid = index >= 0 && index < count;
    m_currentSelectChapterInfo = isValid ? m_allChapterInfoList[index] : Weak<ChapterInfo>();
    if (!m_currentSelectChapterInfo) {
        m_lbChapterName->SetText("");
        m_lbChapterProgress->SetText("");
        return m_btnEnterChapter->SetVisible(false);
    }
    moveByCurve->SetSelected_Item_Index(index);
    auto& chapter = *m_currentSelectChapterInfo;
    auto* row = chapter.ChapterConfData();
    m_lbChapterName->SetText(row ? LocalizeModule::GetString(row->name) : "");
    m_lbChapterProgress->SetText(Platform::Format("{0} / {1}", {index + 1, count}));
    // The selected chapter belongs to the logged-in player, so Mine() isn't null. The ids of published
    // chapters count up from 1.
    bool isPublished = chapter.m_chapterID <= ChapterSystem::Mine()->PublishedChapterCount();
    m_btnEnterChapter->SetVisible(isPublished);
    m_btnEnterChapter->SetGrayAndUnClick(/*enabled=*/chapter.ChapterStatus != ChapterStatus::LOCK);
}
void ChapterListComponent::OnCarouselMoving() {
    m_currentSelectChapterInfo = {};
    m_btnEnterChapter->SetVisible(false);
}

void ChapterListComponent::OnEnterClicked() {
    if (!m_currentSelectChapterInfo || m_currentSelectChapterInfo->ChapterStatus == ChapterStatus::LOCK)
        return;
    EngineCoreEvents::AudioEvents::PlayEffectAudio(EngineCommonAudioKey::Button_Click_Common, {});
    auto id = m_currentSelectChapterInfo->m_chapterID;
    OnEnterChapter(id);  // a callback of the window, which opens the chapter
    LogEvent(UBSEventKeyName::file_choice, {}, UBSParams{{UBSParamKeyName::Select_ChapterID, id}});
    SetVisible(false);
}

}  // namespace QuarinGame
