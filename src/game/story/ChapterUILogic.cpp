#include <array>

#include "client/services/Analytics.h"
#include "client/services/CommonHelper.h"
#include "client/services/LocalizeModule.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "events/game/StoryEvents.h"
#include "game/story/ChapterListComponent.h"
#include "game/story/ChapterTabs.h"
#include "ui/toolkit/Tweens.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using namespace GameEvents;
using Platform::Bind;

namespace {

// The "case file", a window with tabs ("tags" in names) about one chapter of the story.
class ChapterUILogic final : public UILogicBase {
    void OnInit() override {
        for (size_t i = 0; i < m_tabs.size(); ++i)
            m_tabs[i].button->AddChangeCallBack(
                Bind(this, [this, i](bool isSelected) { OnTabChanged(m_tabs[i], isSelected); }));
        m_npcListComponent->OnShowNPCDetailInfo = Bind<&ChapterUILogic::ShowNPCDetailInfo>(this);
        m_chapterListComponent->OnEnterChapter = Bind<&ChapterUILogic::SetChapterID>(this);
        m_btnShowChapterList->AddClickCallBack(Bind(this, [this] {
            m_chapterListComponent->Parameter = m_currentDisplayChapterInfo->m_chapterID;
            m_chapterListComponent->SetVisible(true);
        }));
    }

    // The parameter is a ChapterInfo or a chapter id. Without it, the window shows the current chapter.
    void OnShow(const Value& param) override {
        if (auto chapter = param.AsObject<ChapterInfo>())
            Refresh(chapter);
        else
            SetChapterID(param.Integer());
        // An update of another chapter switches the window to that chapter.
        WhileShown(ChapterEvents::OnChapterInfoUpdated, Bind<&ChapterUILogic::Refresh>(this));
        LogEvent(UBSEventKeyName::file_in);
        CommonHelper::UItween(m_tweenPos);
    }
    void OnHide() override {
        m_npcDetailComponent->SetVisible(false);
        m_chapterListComponent->SetVisible(false);
        localTagButton->SetChecked(true);  // The window always opens with the map.
    }

    // 0 means the current chapter.
    void SetChapterID(int64_t id) {
        auto chapters = ChapterSystem::Mine();
        if (!chapters) return Refresh({});
        auto current = chapters->CurrentChapterInfo();
        Refresh(chapters->GetChapterLatestInfo(id == 0 && current ? current->m_chapterID : id));
    }
    void Refresh(const Weak<ChapterInfo>& chapter) {
        m_currentDisplayChapterInfo = chapter ? Ref<ChapterInfo>(chapter.Get()) : NoChapter();
        auto* row = m_currentDisplayChapterInfo->ChapterConfData();
        m_chapterThumbTexture->SetTextureName(row ? row->cover : "");
        m_lbChapterName->SetText(row ? LocalizeModule::GetString(row->name) : "");

        // Only a done chapter has a report (chapterDescTag). If the report is still open, selects the map
        // instead. OnTabChanged() then fills the map.
        bool isDone = m_currentDisplayChapterInfo->ChapterStatus == ChapterStatus::DONE;
        chapterDescTag->SetVisible(isDone);
        if (!isDone && m_chapterDescTagComponent->Visible()) return localTagButton->SetChecked(true);
        for (auto& tab : m_tabs)
            if (tab.panel->Visible()) tab.fill(m_currentDisplayChapterInfo);
    }
    // An empty chapter, so that m_currentDisplayChapterInfo is never null. playerChapterId is the server's id
    // of the player's progress in a chapter.
    static Ref<ChapterInfo> NoChapter() {
        return Platform::Make<ChapterInfo>(/*id=*/0, ChapterStatus::LOCK, /*playerChapterId=*/0);
    }

    void ShowNPCDetailInfo(const ChapterNpcInfo& person) {
        m_npcDetailComponent->SetNpcInfo(person);
        m_npcDetailComponent->SetVisible(true);
    }

    struct Tab {
        Weak<GameCheckBox> button;  // checked while the tab is selected
        Weak<GameUIComponent> panel;
        SafeAction<Weak<ChapterInfo>> fill;  // shows the chapter's data on the panel
    };
    template <auto fill, class Panel>
    static Tab MakeTab(const Weak<GameCheckBox>& button, const Weak<Panel>& panel) {
        return {button, panel, Bind<fill>(panel.Get())};
    }
    void OnTabChanged(const Tab& tab, bool isSelected) {
        if (isSelected) {
            AudioEvents::PlayEffectAudio(EngineCommonAudioKey::table_change, {});
            tab.fill(m_currentDisplayChapterInfo);
        }
        tab.panel->SetVisible(isSelected);
    }

    Ref<ChapterInfo> m_currentDisplayChapterInfo = NoChapter();
    Weak<GameTexture> m_chapterThumbTexture = Make<GameTexture>("RawImage_case");
    Weak<GameLabel> m_lbChapterName = Make<GameLabel>("RawImage_case:Text");
    Weak<GameButton> m_btnShowChapterList = Make<GameButton>("RawImage_case:Button_list");
    Weak<ChapterListComponent> m_chapterListComponent = Make<ChapterListComponent>("Panel_caselist");
    Weak<NPCDetailComponent> m_npcDetailComponent = Make<NPCDetailComponent>("Panel_detail");
    Weak<KXGUI::TweenPosition> m_tweenPos =
        Make<GameUIComponent>("Panel_down")->GetComponent<KXGUI::TweenPosition>();
    // The buttons of the tabs: the map, the clues, the people, the tasks and the report.
    Weak<GameCheckBox> localTagButton = Make<GameCheckBox>("leftBtn:LocalTag"),
                       clueTagButton = Make<GameCheckBox>("leftBtn:ClueTag"),
                       npcTagButton = Make<GameCheckBox>("leftBtn:NPCTag"),
                       taskTagButton = Make<GameCheckBox>("leftBtn:TaskTag"),
                       chapterDescTag = Make<GameCheckBox>("leftBtn:ChapterDescTag");
    Weak<ChapterSectionTagComponent> m_chapterSectionListComponent =
        Make<ChapterSectionTagComponent>("Panel_down:Panel_0");
    Weak<ChapterClueListTagCompoment> m_chapterClueListComponent =
        Make<ChapterClueListTagCompoment>("Panel_down:Panel_1");
    Weak<NPCListTagComponent> m_npcListComponent = Make<NPCListTagComponent>("Panel_down:Panel_2");
    Weak<ChapterTaskListTagComponent> m_chapterTaskListTagComponent =
        Make<ChapterTaskListTagComponent>("Panel_down:Panel_3");
    Weak<ChapterDescTagComponent> m_chapterDescTagComponent =
        Make<ChapterDescTagComponent>("Panel_down:Panel_4");
    std::array<Tab, 5> m_tabs{
        MakeTab<&ChapterSectionTagComponent::SetChapterInfo>(localTagButton, m_chapterSectionListComponent),
        MakeTab<&ChapterClueListTagCompoment::SetClueItemList>(clueTagButton, m_chapterClueListComponent),
        MakeTab<&NPCListTagComponent::SetNpcList>(npcTagButton, m_npcListComponent),
        MakeTab<&ChapterTaskListTagComponent::SetTaskList>(taskTagButton, m_chapterTaskListTagComponent),
        MakeTab<&ChapterDescTagComponent::SetChapterDescData>(chapterDescTag, m_chapterDescTagComponent)};
};

// A sample parameter, for the test that opens every window.
Value MakeSampleChapter() {
    auto chapter = Platform::Make<ChapterInfo>(/*id=*/1, ChapterStatus::DONE, /*playerChapterId=*/1);
    auto detail = std::make_shared<SCChapterDetailResponse>();
    auto* row = chapter->ChapterConfData();
    constexpr int unlocked = 1, done = 2;  // done: tasks only
    for (auto id : row->scenceIds) {
        auto* scene = detail->add_scenes();
        scene->set_sceneid(id);
        scene->set_status(unlocked);
    }
    for (auto& id : row->clueIds) {
        auto* clue = detail->add_clues();
        clue->set_clueid(id);
        clue->set_status(unlocked);
    }
    for (auto id : row->actorIds) {
        auto* person = detail->add_npcs();
        person->set_npcid(id);
        person->set_status(unlocked);
        // The description of a person is complete once the server offers their fourth, last dialogue.
        person->set_dialogueid(ConfNpc::Get(id)->dialogueId4);
    }
    for (auto id : row->taskIds) {
        auto* task = detail->add_tasks();
        task->set_taskid(id);
        task->set_status(done);
    }
    chapter->SetDetail(detail);
    return chapter;
}
REGISTER_WINDOW(ChapterUILogic, "UI_archives_1.prefab", MakeSampleChapter)

}  // namespace
}  // namespace QuarinGame
