#pragma once
#include "game/common/PictureWidgets.h"
#include "game/story/StartCartoonDelayTime.h"
#include "ui/windows/ControlWidgets.h"
#include "ui/windows/GameUIContainer.h"

class SCPlayerRenewIconResp;
class SCRenameResponse;

namespace QuarinGame {

// A page of the newcomer comic. Its parts appear one after the other, in stages. A tap skips to the end of
// the present stage; after the last stage it turns the page.
class GuidStartCartoonPage : public EngineCore::GameUIComponent {
public:
    // Shows the page. The comic is divided into guides, which are parts of the tutorial. `guid` is the one to
    // which this page belongs.
    void Open(int64_t guid, bool isLastPage);

protected:
    void OnShow(const Platform::Value&) override;
    virtual void OnNextCapter();  // called when the player taps
    virtual void Advance();       // turns the page, or ends the comic after the last one
    void EndGuideAndTurnPage();   // for pages that are the last of a guide, but not of the comic

private:
    void SkipStage(float secondsShown);
    float Duration() const { return m_delayTime[0]->m_delayTime; }
    float StartOf(size_t stage) const { return m_delayTime[stage]->m_delayTime; }

    int64_t m_GuidID = -1;
    bool m_IsEnd = false;  // this is the last page of the comic
    // The first one has the duration of the whole page, and the others the start of each stage, in seconds.
    std::vector<Weak<StartCartoonDelayTime>> m_delayTime = GetComponents<StartCartoonDelayTime>();
    size_t m_tweenIndex = 1;  // index in m_delayTime of the stage that the next tap skips
    double m_startTime = 0;   // when the page was shown
};

// The page on which the player chooses a portrait ("head").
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
    // The chosen portrait, which flies from its position in the row to a card.
    Weak<GameNetworkRawImage> m_IconTex = Make<GameNetworkRawImage>("icon");
    Weak<KXGUI::TweenPosition> m_IconTween = m_IconTex->GetComponent<KXGUI::TweenPosition>();
    Weak<EngineCore::GameLabel> m_question = Make<EngineCore::GameLabel>("guide_p3_1");
    Weak<KXGUI::TweenPosition> m_TweenHead =  // slides in the card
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
    Weak<GameNetworkRawImage> m_face = Make<GameNetworkRawImage>("Panel (1):face");
};

}  // namespace QuarinGame
