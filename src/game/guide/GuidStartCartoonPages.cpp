#include "game/guide/GuidStartCartoonPages.h"

#include <algorithm>

#include "client/player/PlayerInfo.h"
#include "client/services/LocalizeModule.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/services/PopUpManager.h"
#include "client/session/GlobalInfo.h"
#include "client/session/OfPlayer.h"
#include "config/local/GameConst.h"
#include "config/local/PlayerPrefTool.h"
#include "engine/kernel/AudioModule.h"
#include "engine/kernel/CommonUtils.h"
#include "events/AudioEvents.h"
#include "events/game/CartoonEvents.h"
#include "events/game/GuidEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/PlayerEvents.h"
#include "net/Replies.h"
#include "platform/Clock.h"
#include "platform/Log.h"
#include "ui/toolkit/LazyLoad.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using GameEvents::NetWorkEvents::SendMsg;
using Platform::Bind;
using Platform::Clock;
using Platform::Colour;
namespace Comic = GameEvents::UIEvents::UI_StartCartoon_Event;
namespace Guid = GameEvents::UI_Guid_Event;

// The comic for new players. The animations of a page are divided into stages. A tap ends the running stage
// and starts the next one; after the last stage, it turns the page. The comic consists of three guides
// ("Guid"), which are parts of the tutorial: up to the portrait page, up to the name page, and the rest.

// The figure that plays the player in the comic's scenes. It matches the chosen portrait. Players whose
// portrait comes from a social network get the first one.
static const char* PlayerFigure() {
    auto& portraits = CommonData::DEFAULT_PLAYER_IMAGE_LIST;
    constexpr const char* figures[] = {"comic_newcomer_1.png", "comic_newcomer_2.png", "comic_newcomer_3.png",
                                       "comic_newcomer_4.png"};
    static_assert(std::size(figures) == std::size(CommonData::DEFAULT_PLAYER_IMAGE_LIST));
    auto icon = GlobalInfo::MY_PLAYER_INFO()->PlayerIcon();
    auto chosen = std::find_if(std::begin(portraits), std::end(portraits),
                               [&](auto& portrait) { return icon == portrait.image; });
    return chosen == std::end(portraits) ? figures[0] : figures[chosen - portraits];
}

void GuidStartCartoonPage::Open(int64_t guideId, bool isLastPage) {
    m_GuidID = guideId;
    m_IsEnd = isLastPage;
    SetVisible(true);
}

void GuidStartCartoonPage::OnShow(const Value&) {
    WhileShown(Comic::OnNextCapter, Bind<&GuidStartCartoonPage::OnNextCapter>(this));
    m_startTime = Clock::UnscaledTime();
    m_tweenIndex = 1;  // the first stage
    if (auto newcomer = gameObject()->Find("picture/newcomer"))
        newcomer->Get<KXGUI::LazyLoadImage>()->SetSpriteName(PlayerFigure());
}

// Called when the player taps.
void GuidStartCartoonPage::OnNextCapter() {
    auto secondsOnPage = static_cast<float>(Clock::UnscaledTime() - m_startTime);
    bool isAnimating = HasStage(m_tweenIndex) && secondsOnPage <= Duration();
    if (isAnimating)
        SkipStage(secondsOnPage);
    else
        Advance();
}

// Finds the current stage, ends its animations and starts those of the next one at once.
void GuidStartCartoonPage::SkipStage(float secondsOnPage) {
    // m_delayTime has the start of each stage. It is stored in the object that contains the stage's tweens.
    auto tweensOf = [this](size_t stage) {
        return m_delayTime[stage]->Owner()->GetAllBelow<KXGUI::UITweener>();
    };
    while (HasStage(m_tweenIndex + 1) && StartOf(m_tweenIndex + 1) <= secondsOnPage) ++m_tweenIndex;
    // Objects with "skip" in their names, such as drifting fog, keep moving.
    for (auto& tween : tweensOf(m_tweenIndex))
        if (tween->IsActive() && tween->Owner()->Name().find("skip") == std::string::npos)
            tween->SetEndAndStop();
    if (!HasStage(++m_tweenIndex)) return;
    for (auto& tween : tweensOf(m_tweenIndex)) {
        if (!tween->IsActive()) continue;
        // Delays count from when the page was shown. This stage starts now, so leave out the time before it.
        float delay = tween->delay;
        tween->delay = std::max(0.0f, delay - StartOf(m_tweenIndex));
        tween->ResetAndPlayForward();
        tween->delay = delay;
    }
}

void GuidStartCartoonPage::Advance() {
    EngineCoreEvents::AudioEvents::PlayEffectAudio(EngineCommonAudioKey::Button_Click_Common, {});
    if (m_IsEnd)
        Guid::OnGuidNewEnd(m_GuidID);  // The comic closes when its last guide ends.
    else
        Comic::OnNext();
}
void GuidStartCartoonPage::EndGuideAndTurnPage() {
    Guid::OnGuidNewEnd(m_GuidID);
    Comic::OnNext();
}

// A portrait to choose from. It is grey until it is tapped, which also shows its confirm button.
class GuidStartCartoonPortraitPage::GuidHeadUILogic final : public GameNetworkRawImage {
public:
    // `index` is the place in the list of portraits; -1 is the player's own picture from a social network.
    void SetPortrait(int index, bool isChosen) {
        auto socialPicture = GlobalInfo::MY_PLAYER_INFO()->NetWorkIcon();
        m_icon = index < 0 ? socialPicture : CommonData::DEFAULT_PLAYER_IMAGE_LIST[index].image;
        m_comicPicture = index < 0 ? socialPicture : CommonData::DEFAULT_PLAYER_IMAGE_LIST[index].CartoonHEAD;
        SetTextureName(m_comicPicture);
        m_Tog->SetChecked(isChosen);
        Highlight(isChosen);
    }
    // Slides in from the right, one portrait after the other.
    void SlideIn(int index, float x, float screenWidth) {
        if (m_delay < 0) m_delay = m_TweenPos->delay;
        m_TweenPos->from = {x + screenWidth, y, 0};
        m_TweenPos->to = {x, y, 0};
        m_TweenPos->delay = m_delay * static_cast<float>(index);
        m_TweenPos->ResetAndPlayForward();
    }

private:
    void OnInit() override {
        m_Tog->AddChangeCallBack(Bind<&GuidHeadUILogic::Highlight>(this));
        m_btnSure->ClickSound = "";
        m_btnSure->AddClickCallBack(Bind(this, [this] {
            m_btnSure->SetVisible(false);
            Guid::OnStartCartoonSelectHead(m_icon, m_comicPicture, Position());
        }));
    }
    void Highlight(bool on) {
        SetColor(on ? Colour{} : Colour{0.5f, 0.5f, 0.5f, 1});
        m_btnSure->SetVisible(on);
    }

    static constexpr float y = 24;  // height within the row of portraits
    Weak<KXGUI::TweenPosition> m_TweenPos = GetComponent<KXGUI::TweenPosition>();
    Weak<GameCheckBox> m_Tog = Make<GameCheckBox>(gameObject());
    Weak<GameButton> m_btnSure = Make<GameButton>("sure");
    std::string m_icon;          // picture for the player's profile
    std::string m_comicPicture;  // the same face, drawn for the comic
    float m_delay = -1;          // delay of the tween in the prefab; negative: not read yet
};

void GuidStartCartoonPortraitPage::OnShow(const Value& param) {
    GuidStartCartoonPage::OnShow(param);
    Replies::ListenWhileShown<&GuidStartCartoonPortraitPage::OnSaved>(this);
    WhileShown(Guid::OnStartCartoonSelectHead, Bind<&GuidStartCartoonPortraitPage::Choose>(this));
    Comic::OnNextBtnVisible(false);
    m_HeadName.clear();
    m_IconTex->SetVisible(false);
    bgTexture->InitBlurMaterial();
    bgTexture->SetBlur(1.5f);

    constexpr float width = 150, spacing = 10;
    constexpr int count = static_cast<int>(std::size(CommonData::DEFAULT_PLAYER_IMAGE_LIST));
    // Players with a social account can choose its picture. It comes first; the last portrait is left out.
    bool hasSocialAccount = PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_THIRD).has_value();
    m_HeadCon->Widget()->SetSize(0, count * width + (count - 1) * spacing);
    m_HeadCon->EnsureSize<GuidHeadUILogic>(count);
    for (int i = 0; i < count; ++i) {
        auto choice = m_HeadCon->GetChild<GuidHeadUILogic>(i);
        choice->SetVisible(true);
        choice->SetPortrait(hasSocialAccount ? i - 1 : i, /*isChosen=*/i == 0);
        choice->SlideIn(i, static_cast<float>(i) * (width + spacing), LogicHandler()->Transform()->Size().x);
    }
}

// Called when the player confirms a portrait. It flies from its place in the row to a ticket that slides in.
void GuidStartCartoonPortraitPage::Choose(const std::string& profilePicture, const std::string& comicPicture,
                                          const Vec3& worldPosition) {
    m_caption->SetText(LocalizeModule::GetString("guide_p3_2"));
    Comic::OnNextBtnVisible(true);
    m_HeadName = profilePicture;  // for Advance()
    bgTexture->SetBlur(0);
    m_TweenHead->ResetAndPlayForward();  // slides in the ticket, despite its name
    m_IconTex->SetTextureName(comicPicture);
    m_IconTween->from = gameObject()->GetTransform()->ToLocal(worldPosition);
    m_IconTex->SetVisible(true);
    m_IconTween->ResetAndPlayForward();  // lets the portrait fly
}

void GuidStartCartoonPortraitPage::Advance() {
    EngineCoreEvents::AudioEvents::PlayEffectAudio(EngineCommonAudioKey::Button_Click_Common, {});
    if (m_HeadName.empty()) return PopUpManager::OpenNormalOnePop("guid_photo_no");
    auto request = std::make_shared<CSPlayerRenewIconReq>();
    request->set_newicon(m_HeadName);
    SendMsg(request);
}
void GuidStartCartoonPortraitPage::OnSaved(const std::shared_ptr<const SCPlayerRenewIconResp>& reply) {
    constexpr int32_t success = 1;
    if (reply->result() != success) return DebugUtil::LogError("change head icon error");
    GlobalInfo::MY_PLAYER_INFO()->SetIcon(m_HeadName);  // for the next page
    GameEvents::PlayerEvents::RequestLatestPlayerInfo();
    EndGuideAndTurnPage();
}

void GuidStartCartoonNamePage::OnShow(const Value& param) {
    GuidStartCartoonPage::OnShow(param);
    Replies::ListenWhileShown<&GuidStartCartoonNamePage::OnSaved>(this);
    // A player who quits right after choosing a name sees this page again. Suggest that name, as another one
    // would cost diamonds.
    auto player = GlobalInfo::MY_PLAYER_INFO();
    m_InputName->SetText(player->HasRenamed() ? player->PlayerNickName() : "");
    m_portrait->SetTextureName(player->PlayerIcon());
}

void GuidStartCartoonNamePage::Advance() {
    EngineCoreEvents::AudioEvents::PlayEffectAudio(EngineCommonAudioKey::Button_Click_Common, {});
    auto name = m_InputName->Text();
    if (name.empty()) return PopUpManager::OpenNormalOnePop("UI_PLAYERINFO_NICK_NULL");
    if (CommonUtils::GetStringCount(name) > GameConst::MAX_NAME_CHAR_COUNT)
        return PopUpManager::OpenNormalOnePop("UI_PLAYERINFO_NICK_OVERFLOW");
    auto player = GlobalInfo::MY_PLAYER_INFO();
    if (player->HasRenamed() && name == player->PlayerNickName()) return EndGuideAndTurnPage();
    auto request = MakePlayerRequest<CSRenameRequest>();
    request->set_newname(name);
    SendMsg(request);
}
void GuidStartCartoonNamePage::OnSaved(const std::shared_ptr<const SCRenameResponse>& reply) {
    // Changing a name again costs diamonds. A player who can't pay keeps the old name and continues.
    if (reply->result() != MsgStatusCodeUtil::CASH_ERROR && MsgStatusCodeUtil::OnError(reply->result()))
        return;
    GameEvents::PlayerEvents::RequestLatestPlayerInfo();
    EndGuideAndTurnPage();
}

}  // namespace QuarinGame
