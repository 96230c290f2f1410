#include "game/story/ChapterTabs.h"

#include <algorithm>

#include "client/GameHooks.h"
#include "client/services/Analytics.h"
#include "client/services/CommonHelper.h"
#include "client/services/LocalizeModule.h"
#include "config/tables/SceneTables.h"
#include "engine/kernel/AudioModule.h"
#include "engine/kernel/TimeModule.h"
#include "events/AudioEvents.h"
#include "game/story/TalkUIHelper.h"
#include "platform/Log.h"
#include "ui/windows/Mount.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using Platform::Bind;
using Platform::Format;

static void PlayClickSound() {
    EngineCoreEvents::AudioEvents::PlayEffectAudio(EngineCommonAudioKey::Button_Click_Common, {});
}

template <class List, class Predicate>
static auto Filter(const List& all, Predicate predicate) {
    std::vector<typename List::value_type> filtered;
    std::copy_if(all.begin(), all.end(), std::back_inserter(filtered), predicate);
    return filtered;
}
// Values of status() in messages. 1 means unlocked, except for tasks.
static constexpr auto isUnlocked = [](auto& sceneClueOrPerson) { return sceneClueOrPerson.status() == 1; };
static constexpr int32_t inProgress = 1, done = 2;  // of tasks

// A scene ("section" in names) on a chapter's map. The map is a tab ("tag") of the window about the chapter.
class ChapterSectionTagComponent::SectionComponent final : public GameUIComponent {
public:
    int64_t SceneId() const { return m_sceneId; }

    void SetScene(int64_t id, const Weak<ChapterInfo>& chapter) {
        m_sceneId = id;
        SectionChapterInfo = chapter;
        switch (KindOf(id)) {
            case SceneKind::Search:
                return Show(ConfScene::Get(id));
            case SceneKind::Jigsaw:
                return Show(ConfJigsawScene::Get(id));
            case SceneKind::ComicPuzzle:
                return Show(ConfCartoonScene::Get(id));
            case SceneKind::IntroComic:  // has no name or picture for a map
                break;
        }
        Show<ConfScene>(nullptr);
    }

private:
    void OnInit() override {
        m_sectionThumb->AddClickCallBack(Bind(this, [this] {
            PlayClickSound();
            LogEvent(UBSEventKeyName::file_start, /*value=*/{},
                     UBSParams{{UBSParamKeyName::EnterSceneFromChapter, m_sceneId}});
            CommonHelper::OpenEnterGameSceneUI(m_sceneId, SectionChapterInfo);
        }));
    }
    template <class Row>
    void Show(const Row* row) {
        m_lbSectionLabel->SetText(row ? LocalizeModule::GetString(row->name) : "");
        m_sectionThumb->SetTextureName(row ? row->thumbnail : "");
    }

    int64_t m_sceneId = 0;
    Weak<ChapterInfo> SectionChapterInfo;
    Weak<GameLabel> m_lbSectionLabel = Make<GameLabel>("Text");
    Weak<GameTexture> m_sectionThumb = Make<GameTexture>("RawImage");
};

void ChapterSectionTagComponent::OnInit() {
    m_chapterIntroComic->AddClickCallBack(Bind<&ChapterSectionTagComponent::PlayIntro>(this));
}
void ChapterSectionTagComponent::SetChapterInfo(const Weak<ChapterInfo>& chapter) {
    m_chapterInfo = chapter;
    auto scenes = Filter(chapter->SceneInfoList(), isUnlocked);
    m_sectionListContainer->EnsureSize<SectionComponent>(static_cast<int>(scenes.size()));
    for (size_t i = 0; i < scenes.size(); ++i)
        m_sectionListContainer->GetChild<SectionComponent>(static_cast<int>(i))
            ->SetScene(scenes[i].sceneid(), chapter);
    auto* row = chapter->ChapterConfData();
    m_mapAsset.Request(row ? Format("Panel_case{0}.prefab", {row->id}) : "");
    PlaceScenes();
}
// Also called with null when the map of another chapter starts to load.
void ChapterSectionTagComponent::OnMapLoaded(const Ref<Platform::Object>& asset) {
    m_existMountObj = Mount(asset, *this);
    if (m_existMountObj) m_existMountObj->SetSiblingIndex(0);  // draws the map below the scenes
    PlaceScenes();
}
// Moves the scenes to their markers on the map. Hides scenes without a marker, and all scenes while the map
// loads.
void ChapterSectionTagComponent::PlaceScenes() {
    for (int i = 0; i < m_sectionListContainer->ChildCount(); ++i) {
        auto scene = m_sectionListContainer->GetChild<SectionComponent>(i);
        Weak<SceneObject> marker;
        if (m_existMountObj) {
            marker = m_existMountObj->Find(std::to_string(scene->SceneId()));
            // The log line calls the marker "mount".
            if (!marker) DebugUtil::LogError("scene ", scene->SceneId(), " chapter map mount not exist");
        }
        scene->SetVisible(bool(marker));
        if (!marker) continue;
        scene->SetPosition(marker->GetTransform()->Position());
        scene->gameObject()->GetTransform()->SetLocalEuler(marker->GetTransform()->Euler());
    }
}
void ChapterSectionTagComponent::PlayIntro() {
    auto* row = m_chapterInfo ? m_chapterInfo->ChapterConfData() : nullptr;
    if (!row) return;
    if (KindOf(row->startSceneId) != SceneKind::IntroComic)
        return DebugUtil::LogError("chapter ", row->id, ": startSceneId ", row->startSceneId,
                                   " is no intro comic");
    GameHooks::Story::OpenIntroComic(row->startSceneId);
}

namespace {

class ChapterClueItemComponent final : public GameUIComponent {
public:
    void Show(const ChapterClueInfo& clue) {
        m_icon->SetTextureName(clue.clueid());  // The id is the name of the picture.
        m_name->SetText(LocalizeModule::GetString(ClueNameKey(clue.clueid())));
        SetVisible(isUnlocked(clue));
    }

private:
    Weak<GameTexture> m_icon = Make<GameTexture>("Image");
    Weak<GameLabel> m_name = Make<GameLabel>("Text");
};

class ChapterTaskIntroComponent final : public GameUIComponent {
public:
    void Show(const ConfTask& task, bool isDone) {
        m_isTaskComplete->SetChecked(isDone);
        m_lbTaskName->SetText(LocalizeModule::GetString(task.name));
        m_lbTaskIntroContent->SetText(LocalizeModule::GetString(task.descs));
        SetVisible(true);
    }

private:
    Weak<GameCheckBox> m_isTaskComplete = Make<GameCheckBox>("Toggle");
    Weak<GameLabel> m_lbTaskName = Make<GameLabel>("Toggle:Label"),
                    m_lbTaskIntroContent = Make<GameLabel>("Toggle:Label (1)");
};

}  // namespace

void ChapterClueListTagCompoment::OnInit() {
    m_btnEndCase->ClickSound = "";  // silent
    m_btnEndCase->AddClickCallBack(Bind<&ChapterClueListTagCompoment::EndCase>(this));
}
void ChapterClueListTagCompoment::OnShow(const Value&) { LogEvent(UBSEventKeyName::file_clue); }
void ChapterClueListTagCompoment::SetClueItemList(const Weak<ChapterInfo>& chapter) {
    m_currentChapterInfo = chapter;
    auto& clues = chapter->ClueInfoLIst();
    m_chapterItemsContainer->EnsureSize<ChapterClueItemComponent>(clues.size());
    for (int i = 0; i < clues.size(); ++i)
        m_chapterItemsContainer->GetChild<ChapterClueItemComponent>(i)->Show(clues[i]);
    auto foundClues = std::count_if(clues.begin(), clues.end(), isUnlocked);
    m_lbClueItemProgress->SetText(Format("{0} / {1}", {foundClues, clues.size()}));
    m_btnEndCase->SetVisible(!clues.empty() && foundClues == clues.size() && chapter->ChapterConfData());
}
void ChapterClueListTagCompoment::EndCase() {
    auto scene = m_currentChapterInfo->ChapterConfData()->endSceneId;
    LogEvent(UBSEventKeyName::file_clue, /*value=*/{},
             UBSParams{{UBSParamKeyName::EnterChapterFinishSceneFromChapter, scene}});
    // If the chapter were passed, the window that opens would show its name instead of the scene's.
    CommonHelper::OpenEnterGameSceneUI(scene, /*chapter=*/{});
}

void ChapterTaskListTagComponent::OnShow(const Value&) {
    m_taskScrollView->ScrollToBottom();  // to the tasks in progress, which come after the done ones
    LogEvent(UBSEventKeyName::file_task);
}
void ChapterTaskListTagComponent::SetTaskList(const Weak<ChapterInfo>& chapter) {
    auto tasks = Filter(chapter->TaskList(), [](auto& task) {
        if (task.status() != inProgress && task.status() != done) return false;
        if (ConfTask::Get(task.taskid())) return true;
        DebugUtil::LogError("the table Task has no task ", task.taskid());
        return false;
    });
    std::stable_partition(tasks.begin(), tasks.end(), [](auto& task) { return task.status() == done; });
    m_taskContainer->EnsureSize<ChapterTaskIntroComponent>(static_cast<int>(tasks.size()));
    for (size_t i = 0; i < tasks.size(); ++i)
        m_taskContainer->GetChild<ChapterTaskIntroComponent>(static_cast<int>(i))
            ->Show(*ConfTask::Get(tasks[i].taskid()), tasks[i].status() == done);
}

void ChapterDescTagComponent::OnShow(const Value&) {
    m_scrollView->ScrollToTop();
    LogEvent(UBSEventKeyName::file_story);
}
// Shows the report about a solved case. Only done chapters have one.
void ChapterDescTagComponent::SetChapterDescData(const Weak<ChapterInfo>& chapter) {
    auto* row = chapter->ChapterStatus == ChapterStatus::DONE ? chapter->ChapterConfData() : nullptr;
    m_scrollView->SetVisible(row != nullptr);
    if (!row) return;
    m_lbChapterTitle->SetText(LocalizeModule::GetString(row->name));
    m_lbChapterContent->SetText(LocalizeModule::GetString(row->document));
}

// A person in the list.
class NPCListTagComponent::NPCIntroComponent final : public GameUIComponent {
public:
    SafeAction<const ChapterNpcInfo&> OnClick;

    void Show(const ChapterNpcInfo& person, const ConfNpc& row) {
        npcInfo = person;
        m_npcName->SetText(LocalizeModule::GetString(row.name));
        m_npcTexture->SetTextureName(row.icon);
    }

private:
    void OnInit() override {
        m_npcTexture->AddClickCallBack(Bind(this, [this] { OnClick(npcInfo); }));
    }

    ChapterNpcInfo npcInfo;
    Weak<GameTexture> m_npcTexture = Make<GameTexture>("RawImage");
    Weak<GameLabel> m_npcName = Make<GameLabel>("Text");
};

void NPCListTagComponent::SetNpcList(const Weak<ChapterInfo>& chapter) {
    auto people = Filter(chapter->NpcInfoList(), [](auto& person) {
        if (!isUnlocked(person)) return false;
        if (ConfNpc::Get(person.npcid())) return true;
        DebugUtil::LogError(person.npcid(), " npc config not found");
        return false;
    });
    m_emptyNote->SetVisible(people.empty());
    m_npcIntroContailer->EnsureSize<NPCIntroComponent>(static_cast<int>(people.size()));
    for (size_t i = 0; i < people.size(); ++i) {
        auto cell = m_npcIntroContailer->GetChild<NPCIntroComponent>(static_cast<int>(i));
        cell->OnClick = OnShowNPCDetailInfo;
        cell->Show(people[i], *ConfNpc::Get(people[i].npcid()));
    }
    // Wait until the layout has updated the height of the list.
    constexpr float seconds = 0.05f;
    TimeModule::Instance().SetTimeout(Bind<&GameScrollView::ScrollToTop>(m_gameScrollView.Get()), seconds);
}

void NPCDetailComponent::OnInit() {
    SetCloseBtnID("Button");
    m_btnChatWithNpc->ClickSound = "";  // silent
    m_btnChatWithNpc->AddClickCallBack(Bind<&NPCDetailComponent::Talk>(this));
}
void NPCDetailComponent::SetNpcInfo(const ChapterNpcInfo& person) {
    auto* row = ConfNpc::Get(person.npcid());
    if (!row) return DebugUtil::LogError("npc ", person.npcid(), " not exist");
    LogEvent(UBSEventKeyName::file_NPC, {}, UBSParams{{UBSParamKeyName::View_NPCInfo, person.npcid()}});
    m_currentTalkID = person.dialogueid();
    m_lbNpcPicture->SetTextureName(row->icon);

    m_lbNpcName->SetText(LocalizeModule::GetString(row->name));
    m_lbNpcAstrology->SetText(LocalizeModule::GetString(row->horoscope));
    m_lbFigure->SetText(LocalizeModule::GetString(row->otherFeatures));
    m_lbNpcOccupation->SetText(LocalizeModule::GetString(row->profession));
    m_lbNpcRace->SetText(LocalizeModule::GetString(row->race));
    m_lbIdentity->SetText(LocalizeModule::GetString(row->identity));
    m_lbNpcAge->SetText(row->age);
    m_lbNpcHeight->SetText(row->height);

    // The server offers the four dialogues of a person one after another, as the player finds out more. Each
    // dialogue after the first adds a paragraph to the description.
    std::string description;
    int paragraphs = 0;
    if (m_currentTalkID == row->dialogueId2) paragraphs = 1;
    if (m_currentTalkID == row->dialogueId3) paragraphs = 2;
    if (m_currentTalkID == row->dialogueId4) paragraphs = 3;
    for (auto key : {&ConfNpc::background, &ConfNpc::caseDescs, &ConfNpc::branchDescs})
        if (paragraphs-- > 0) description += LocalizeModule::GetString(row->*key) + "\n";
    m_lbNpcDesc->SetText(description);
}
void NPCDetailComponent::Talk() {
    LogEvent(UBSEventKeyName::file_NPCdialogue, /*value=*/static_cast<float>(m_currentTalkID));
    SetVisible(false);
    LogicHandler()->CloseFrame();
    TalkUIHelper::OnStartTalk(m_currentTalkID, TalkDialogEnum::SceneTalk);
}

}  // namespace QuarinGame
