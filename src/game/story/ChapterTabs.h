#pragma once
#include "game/story/ChapterSystem.h"
#include "ui/toolkit/LazyLoad.h"
#include "ui/windows/ControlWidgets.h"
#include "ui/windows/GameUIContainer.h"
#include "ui/windows/SpecialWidgets.h"

namespace QuarinGame {

// Parts of the case file, the window about one chapter of the story: its tabs ("tags" in names), and the card
// about a single person. Players know chapters as "cases".

// Tab: the chapter's map with its unlocked scenes ("sections" in names).
class ChapterSectionTagComponent final : public EngineCore::GameUIComponent {
public:
    void SetChapterInfo(const Weak<ChapterInfo>& chapter);

private:
    class SectionComponent;

    void OnInit() override;
    void OnDispose() override { m_mapAsset.Release(); }
    void OnMapLoaded(const Ref<Platform::Object>& asset);
    void PlaceScenes();
    void PlayIntro();  // opens the comic that introduces the chapter

    Weak<ChapterInfo> m_chapterInfo;
    Weak<EngineCore::GameUIContainer> m_sectionListContainer = Make<EngineCore::GameUIContainer>("SceneGrid");
    Weak<EngineCore::GameButton> m_chapterIntroComic = Make<EngineCore::GameButton>("Button");
    // The map. It has a marker for each scene: a child whose name is the scene's id. Null until the
    // map has loaded.
    Weak<Platform::SceneObject> m_existMountObj;
    KXGUI::LazyAsset m_mapAsset{Platform::Bind<&ChapterSectionTagComponent::OnMapLoaded>(this)};
};

// Tab: the clues. Once all are found, a button leads to the chapter's last scene.
class ChapterClueListTagCompoment final : public EngineCore::GameUIComponent {
public:
    void SetClueItemList(const Weak<ChapterInfo>& chapter);

private:
    void OnInit() override;
    void OnShow(const Platform::Value&) override;
    void EndCase();  // opens the last scene

    Weak<ChapterInfo> m_currentChapterInfo;
    Weak<EngineCore::GameUIContainer> m_chapterItemsContainer =
        Make<EngineCore::GameUIContainer>("ClueView:grid");
    Weak<EngineCore::GameLabel> m_lbClueItemProgress = Make<EngineCore::GameLabel>("Text");
    Weak<EngineCore::GameButton> m_btnEndCase = Make<EngineCore::GameButton>("Button");
};

// Tab: the people ("NPCs") that the player has met in the chapter.
class NPCListTagComponent final : public EngineCore::GameUIComponent {
public:
    SafeAction<const ChapterNpcInfo&> OnShowNPCDetailInfo;  // called when the player taps a person

    void SetNpcList(const Weak<ChapterInfo>& chapter);

private:
    class NPCIntroComponent;

    Weak<EngineCore::GameUIContainer> m_npcIntroContailer = Make<EngineCore::GameUIContainer>("grid");
    Weak<EngineCore::GameLabel> m_emptyNote = Make<EngineCore::GameLabel>("nobody");  // if the list is empty
    Weak<EngineCore::GameScrollView> m_gameScrollView = Make<EngineCore::GameScrollView>(gameObject());
};

// Tab: done tasks, and below them those in progress.
class ChapterTaskListTagComponent final : public EngineCore::GameUIComponent {
public:
    void SetTaskList(const Weak<ChapterInfo>& chapter);

private:
    void OnShow(const Platform::Value&) override;

    Weak<EngineCore::GameUIContainer> m_taskContainer =
        Make<EngineCore::GameUIContainer>("TaskScrollView:grid");
    Weak<EngineCore::GameScrollView> m_taskScrollView = Make<EngineCore::GameScrollView>(gameObject());
};

// Tab: the written report about the case. Only done chapters have one.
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
    // "Figure" is what the person is known for, "identity" their role in the case, such as "witness".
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
    int64_t m_currentTalkID = 0;  // the dialogue that the button starts
};

}  // namespace QuarinGame
