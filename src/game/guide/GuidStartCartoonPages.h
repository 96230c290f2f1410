#pragma once
#include "game/common/PictureWidgets.h"
#include "game/story/StartCartoonDelayTime.h"
#include "ui/windows/ControlWidgets.h"
#include "ui/windows/GameUIContainer.h"

class SCPlayerRenewIconResp;
class SCRenameResponse;

namespace QuarinGame {

// A page of the comic for new players. Its animations are divided into stages, which start at fixed times. A
// tap ends the running stage and starts the next one; after the last stage it turns the page.
//
// The comic belongs to three guides, which are parts of the tutorial. The first ends with the portrait page,
// the second with the name page, and the third with the comic.
class GuidStartCartoonPage : public EngineCore::GameUIComponent {
public:
    void Open(int64_t guideId, bool isLastPage);  // of the comic

protected:
    void OnShow(const Platform::Value&) override;
    virtual void OnNextCapter();  // called when the player taps
    virtual void Advance();       // turns the page; on the last one, ends the comic with its guide
    void EndGuideAndTurnPage();   // for the portrait page and the name page

private:
    void SkipStage(float secondsOnPage);

    int64_t m_GuidID = -1;
    bool m_IsEnd = false;     // this is the last page of the comic
    double m_startTime = 0;   // when the page was shown
    size_t m_tweenIndex = 1;  // the running stage, as of the last tap
    // In seconds: first the duration of the page's animations, then the start of each stage.
    std::vector<Weak<StartCartoonDelayTime>> m_delayTime = GetComponents<StartCartoonDelayTime>();
    bool HasStage(size_t stage) const { return stage < m_delayTime.size(); }  // stages count from 1
    float Duration() const { return m_delayTime[0]->m_delayTime; }
    float StartOf(size_t stage) const { return m_delayTime[stage]->m_delayTime; }
};

// The page on which the player chooses a portrait ("head") from a row. The chosen one flies to a ticket,
// which slides in from the top.
class GuidStartCartoonPortraitPage final : public GuidStartCartoonPage {
    class GuidHeadUILogic;  // a portrait to choose from

    void OnShow(const Platform::Value& param) override;
    void OnNextCapter() override { Advance(); }
    void Advance() override;  // saves the portrait on the server first
    void Choose(const std::string& profilePicture, const std::string& comicPicture,
                const Vec3& worldPosition);
    void OnSaved(const std::shared_ptr<const SCPlayerRenewIconResp>& reply);

    Weak<EngineCore::GameUIContainer> m_HeadCon = Make<EngineCore::GameUIContainer>("Panel:grid");
    Weak<BlurGrayTexture> bgTexture = Make<BlurGrayTexture>("RawImage");
    Weak<GameNetworkRawImage> m_IconTex = Make<GameNetworkRawImage>("icon");  // the flying portrait
    Weak<KXGUI::TweenPosition> m_IconTween = m_IconTex->GetComponent<KXGUI::TweenPosition>();
    Weak<EngineCore::GameLabel> m_caption = Make<EngineCore::GameLabel>("guide_p3_1");
    Weak<KXGUI::TweenPosition> m_TweenHead =  // slides in the ticket
        Make<EngineCore::GameUIComponent>("Panel (1):Panel")->GetComponent<KXGUI::TweenPosition>();
    std::string m_HeadName;  // profile picture of the chosen portrait; empty until one is chosen
};

// The page on which the player enters a name.
class GuidStartCartoonNamePage final : public GuidStartCartoonPage {
    void OnShow(const Platform::Value& param) override;
    void Advance() override;  // saves the name on the server first
    void OnSaved(const std::shared_ptr<const SCRenameResponse>& reply);

    Weak<EngineCore::GameInputField> m_InputName =
        Make<EngineCore::GameInputField>("Panel (1):RawImage:InputField");
    Weak<GameNetworkRawImage> m_portrait = Make<GameNetworkRawImage>("Panel (1):face");
};

}  // namespace QuarinGame
