#pragma once
#include <array>

#include "game/story/ChapterSystem.h"
#include "ui/toolkit/LazyLoad.h"
#include "ui/windows/ControlWidgets.h"
#include "ui/windows/GameUIContainer.h"
#include "ui/windows/SpecialWidgets.h"

namespace QuarinGame {

// A leaf of the case file.
class ChapterTab : public EngineCore::GameUIComponent {
public:
    virtual void SetChapterInfo(const Weak<ChapterInfo>& chapter) = 0;
};

// The map, with a photograph of each scene that is open.
class ChapterSectionTagComponent final : public ChapterTab {
public:
    void SetChapterInfo(const Weak<ChapterInfo>& chapter) override;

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
    // Has a child for each scene, named by its id, where the photograph belongs.
    Weak<Platform::SceneObject> m_existMountObj;
    KXGUI::LazyAsset m_map{Platform::Bind<&ChapterSectionTagComponent::OnMap>(this)};
};

// What was found. Once that is all of it, the case can be closed.
class ChapterClueListTagCompoment final : public ChapterTab {
public:
    void SetChapterInfo(const Weak<ChapterInfo>& chapter) override;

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

// The people whom the player has met.
class NPCListTagComponent final : public ChapterTab {
public:
    SafeAction<const ChapterNpcInfo&> OnShowNPCDetailInfo;

    void SetChapterInfo(const Weak<ChapterInfo>& chapter) override;

private:
    class NPCIntroComponent;

    Weak<EngineCore::GameUIContainer> m_npcIntroContailer = Make<EngineCore::GameUIContainer>("grid");
    Weak<EngineCore::GameLabel> m_nobody = Make<EngineCore::GameLabel>("nobody");
    Weak<EngineCore::GameScrollView> m_gameScrollView = Make<EngineCore::GameScrollView>(gameObject());
};

// What was done, and below it what is to do.
class ChapterTaskListTagComponent final : public ChapterTab {
public:
    void SetChapterInfo(const Weak<ChapterInfo>& chapter) override;

private:
    void OnShow(const Platform::Value&) override;

    Weak<EngineCore::GameUIContainer> m_taskContainer =
        Make<EngineCore::GameUIContainer>("TaskScrollView:grid");
    Weak<EngineCore::GameScrollView> m_taskScrollView = Make<EngineCore::GameScrollView>(gameObject());
};

// How it all came about, once the case is solved.
class ChapterDescTagComponent final : public ChapterTab {
public:
    void SetChapterInfo(const Weak<ChapterInfo>& chapter) override;

private:
    void OnShow(const Platform::Value&) override;

    Weak<EngineCore::GameScrollView> m_scrollView = Make<EngineCore::GameScrollView>("CaseDocView");
    Weak<EngineCore::GameLabel> m_lbChapterTitle =
                                    Make<EngineCore::GameLabel>("CaseDocView:Viewport:Content:Text"),
                                m_lbChapterContent =
                                    Make<EngineCore::GameLabel>("CaseDocView:Viewport:Content:Text_content");
};

// One person, as far as the player knows them.
class NPCDetailComponent final : public EngineCore::GameUIComponent {
public:
    SafeAction<> OnLeaveForATalk;

    void SetNpcInfo(const ChapterNpcInfo& person);

private:
    void OnInit() override;
    void Talk();

    Weak<EngineCore::GameLabel> Label(const char* id) {
        return Make<EngineCore::GameLabel>(std::string("Image:Panel:") + id);
    }
    struct Particular {
        Weak<EngineCore::GameLabel> label;
        std::string ConfNpc::*text;
    };
    std::array<Particular, 6> m_particulars{{{Label("Text"), &ConfNpc::name},
                                             {Label("Image_astrology:Text_2"), &ConfNpc::horoscope},
                                             {Label("Image_figure:Text_2"), &ConfNpc::otherFeatures},
                                             {Label("Image_occupation:Text_2"), &ConfNpc::profession},
                                             {Label("Image_race:Text_2"), &ConfNpc::race},
                                             {Label("Image_identity:Text_2"), &ConfNpc::identity}}};
    Weak<EngineCore::GameLabel> m_lbNpcAge = Label("Image_age:Text_2"),
                                m_lbNpcHeight = Label("Image_height:Text_2"),
                                m_lbNpcDesc = Label("Text_2 (1)");
    Weak<EngineCore::GameTexture> m_lbNpcPicture = Make<EngineCore::GameTexture>("RawImage (1)");
    Weak<EngineCore::GameButton> m_btnChatWithNpc = Make<EngineCore::GameButton>("Button_converse");
    int64_t m_currentTalkID = 0;
};

}  // namespace QuarinGame
