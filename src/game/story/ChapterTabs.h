#pragma once
#include "game/story/ChapterSystem.h"
#include "ui/toolkit/LazyLoad.h"
#include "ui/windows/ControlWidgets.h"
#include "ui/windows/GameUIContainer.h"
#include "ui/windows/SpecialWidgets.h"

namespace QuarinGame {

// The tabs ("tags" in names) of the case file, the window about a chapter, and its card about a single
// person. Chapters are called cases in the game.

// The chapter's map with its unlocked scenes.
class ChapterSectionTagComponent final : public EngineCore::GameUIComponent {
public:
    void SetChapterInfo(const Weak<ChapterInfo>& chapter);

private:
    class SectionComponent;

    void OnInit() override;
    void OnDispose() override { m_map.Release(); }
    void OnMap(const Ref<Platform::Object>& asset);
    void PlaceScenes();
    void PlayIntro();

    Weak<ChapterInfo> m_chapterInfo;
    Weak<EngineCore::GameUIContainer> m_sectionListContainer = Make<EngineCore::GameUIContainer>("SceneGrid");
    Weak<EngineCore::GameButton> m_chapterIntroComic = Make<EngineCore::GameButton>("Button");
    // The map. For each scene it has a marker: a child whose name is the scene's id.
    Weak<Platform::SceneObject> m_existMountObj;
    KXGUI::LazyAsset m_map{Platform::Bind<&ChapterSectionTagComponent::OnMap>(this)};
};

// The clues. Once all are found, a button leads to the chapter's last scene.
class ChapterClueListTagCompoment final : public EngineCore::GameUIComponent {
public:
    void SetClueItemList(const Weak<ChapterInfo>& chapter);

private:
    void OnInit() override;
    void OnShow(const Platform::Value&) override;
    void EndCase();

    Weak<ChapterInfo> m_currentChapterInfo;
    Weak<EngineCore::GameUIContainer> m_chapterItemsContainer =
        Make<EngineCore::GameUIContainer>("ClueView:grid");
    Weak<EngineCore::GameLabel> m_lbClueItemProgress = Make<EngineCore::GameLabel>("Text");
    Weak<EngineCore::GameButton> m_btnEndCase = Make<EngineCore::GameButton>("Button");
};

// The people ("NPCs") that the player has met in the chapter.
class NPCListTagComponent final : public EngineCore::GameUIComponent {
public:
    SafeAction<const ChapterNpcInfo&> OnShowNPCDetailInfo;

    void SetNpcList(const Weak<ChapterInfo>& chapter);

private:
    class NPCIntroComponent;

    Weak<EngineCore::GameUIContainer> m_npcIntroContailer = Make<EngineCore::GameUIContainer>("grid");
    Weak<EngineCore::GameLabel> m_emptyNote = Make<EngineCore::GameLabel>("nobody");
    Weak<EngineCore::GameScrollView> m_gameScrollView = Make<EngineCore::GameScrollView>(gameObject());
};

// Done tasks, and below them those in progress.
class ChapterTaskListTagComponent final : public EngineCore::GameUIComponent {
public:
    void SetTaskList(const Weak<ChapterInfo>& chapter);

private:
    void OnShow(const Platform::Value&) override;

    Weak<EngineCore::GameUIContainer> m_taskContainer =
        Make<EngineCore::GameUIContainer>("TaskScrollView:grid");
    Weak<EngineCore::GameScrollView> m_taskScrollView = Make<EngineCore::GameScrollView>(gameObject());
};

// The report, which only a done chapter has.
class ChapterDescTagComponent final : public EngineCore::GameUIComponent {
public:
    void SetChapterDescData(const Weak<ChapterInfo>& chapter);

private:
    void OnShow(const Platform::Value&) override;

    Weak<EngineCore::GameScrollView> m_scrollView = Make<EngineCore::GameScrollView>("CaseDocView");
    Weak<EngineCore::GameLabel> m_lbChapterTitle =
                                    Make<EngineCore::GameLabel>("CaseDocView:Viewport:Content:Text"),
                                m_lbChapterContent =
                                    Make<EngineCore::GameLabel>("CaseDocView:Viewport:Content:Text_content");
};

// The card about a person, with a button that starts a dialogue with them.
class NPCDetailComponent final : public EngineCore::GameUIComponent {
public:
    void SetNpcInfo(const ChapterNpcInfo& person);

private:
    void OnInit() override;
    void Talk();

    Weak<EngineCore::GameUIComponent> m_npcDetailInfoRoot = Make<EngineCore::GameUIComponent>("Image:Panel");
    Weak<EngineCore::GameLabel> Label(const char* id) {
        return m_npcDetailInfoRoot->Make<EngineCore::GameLabel>(id);
    }
    Weak<EngineCore::GameLabel> m_lbNpcName = Label("Text"), m_lbNpcAge = Label("Image_age:Text_2"),
                                m_lbNpcAstrology = Label("Image_astrology:Text_2"),
                                m_lbNpcHeight = Label("Image_height:Text_2"),
                                m_lbFigure = Label("Image_figure:Text_2"),
                                m_lbNpcOccupation = Label("Image_occupation:Text_2"),
                                m_lbNpcRace = Label("Image_race:Text_2"),
                                m_lbIdentity = Label("Image_identity:Text_2"),
                                m_lbNpcDesc = Label("Text_2 (1)");
    Weak<EngineCore::GameTexture> m_lbNpcPicture = Make<EngineCore::GameTexture>("RawImage (1)");
    Weak<EngineCore::GameButton> m_btnChatWithNpc = Make<EngineCore::GameButton>("Button_converse");
    int64_t m_currentTalkID = 0;
};

}  // namespace QuarinGame
