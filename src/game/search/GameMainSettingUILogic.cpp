#include "client/services/LocalizeModule.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/session/GlobalInfo.h"
#include "client/session/OfPlayer.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "events/UIEvent.h"
#include "events/game/MainGameEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/PauseEvents.h"
#include "events/game/SceneEvents.h"
#include "game/common/TimedGames.h"
#include "game/search/SceneModule.h"
#include "net/Replies.h"
#include "platform/Log.h"
#include "ui/windows/UIDefine.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using namespace GameEvents;
using Platform::Bind;
namespace Pause = UIEvents::UI_Pause_Event;

namespace {

// Pause window of searches, jigsaws and incidents ("event games"). Searches and jigsaws are also paused on
// the server: the buttons send it a request, and its reply continues or ends the game. The window also opens
// while the HUD of a search offers a prop for sale: then it hides its own controls, and only blurs the scene.
class GameMainSettingUILogic final : public UILogicBase {
    using Mode = ENUM_SEARCH_MODE;

    void OnInit() override {
        m_btnContinue->ClickSound = "";  // OnBtnContinueClick() plays the sound.
        m_btnContinue->AddClickCallBack(
            Bind(this, [this](const Weak<SceneObject>&) { OnBtnContinueClick(); }));
        m_btnQuit->ClickSound = EngineCommonAudioKey::Close_Window;
        m_btnQuit->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) { OnBtnQuitClick(); }));
    }
    // Despite its name, this shows the controls if `visible` is true.
    void HidePause(bool visible) {
        for (auto& control : m_controls) control->SetVisible(visible);
    }
    void OnShow(const Value& param) override {
        if (auto data = param.Shared<PauseData>()) {
            m_data = data;
            SwitchBG();
            HidePause(/*visible=*/!data->m_hidePause);  // m_hidePause is true during an offer
            auto game = IsPauseOf(Mode::E_JIGSAW)      ? "jigsaw"
                        : IsPauseOf(Mode::E_EVENTGAME) ? "incident"
                                                       : "search";
            m_btnContinue->SetText(LocalizeModule::GetString(std::string("pause.continue.") + game));
            m_btnQuit->SetText(LocalizeModule::GetString(std::string("pause.quit.") + game));
        }
        // Raised when an offer ends. The search then continues, as if the player had tapped the button.
        WhileShown(Pause::OnClosePauseFrame, Bind<&GameMainSettingUILogic::OnBtnContinueClick>(this));
        WhileShown(Pause::OnHidePauseFrame, Bind<&GameMainSettingUILogic::HidePause>(this));
        auto initializeToggle = [this](auto& toggle, bool isOn, auto onChanged) {
            toggle->SetChecked(isOn);
            auto callback = SafeAction<bool>(Bind(this, [onChanged](bool value) {
                AudioEvents::PlayEffectAudio(EngineCommonAudioKey::table_change, {});
                onChanged(value);
            }));
            toggle->AddChangeCallBack(callback);
            AtHide([toggle, callback] { toggle->RemoveChangeCallBack(callback); });
        };
        initializeToggle(m_sliderBtnBackgroundMusic, GlobalInfo::Enable_Music(), OnSliderBtnMusicChanged);
        initializeToggle(m_sliderBtnSound, GlobalInfo::Enable_Sound(), OnSliderBtnSoundChanged);
        Replies::ListenWhileShown<&GameMainSettingUILogic::OnGameResumeResponse>(this);
        Replies::ListenWhileShown<&GameMainSettingUILogic::OnGameQuitResponse>(this);
        Replies::ListenWhileShown<&GameMainSettingUILogic::OnJigsawResumed>(this);
        Replies::ListenWhileShown<&GameMainSettingUILogic::OnJigsawQuit>(this);
        // After a reconnect, repeats a lost request to quit: if the server has already executed it, the game
        // can't continue.
        WhileShown(NetWorkEvents::OnReconnected, Bind(this, [this](const std::set<int32_t>& lostRequests) {
                       if (Replies::HasAny<CSQuitRequest, CSSceneQuitRequest>(lostRequests)) OnBtnQuitClick();
                   }));
    }

    static void OnSliderBtnMusicChanged(bool on) {
        GlobalInfo::SetEnable_Music(on);
        if (auto scene = SceneModule::Instance()->CurrentScene(); on && scene) scene->PlaySceneBGM();
    }
    static void OnSliderBtnSoundChanged(bool on) { GlobalInfo::SetEnable_Sound(on); }

    // A search stays visible behind this window, but blurred. The background covers other games.
    void SwitchBG() {
        m_backgroundTexture->SetVisible(IsPauseOf(Mode::E_JIGSAW) || IsPauseOf(Mode::E_EVENTGAME));
    }

    bool IsPauseOf(Mode mode) const { return m_data && m_data->m_mode == mode; }
    bool HasData() const {
        // "The pause menu doesn't know which game was paused."
        if (!m_data) DebugUtil::LogError("暂停菜单不知道是哪里调用的暂停");
        return bool(m_data);
    }

    void OnBtnContinueClick() {
        AudioEvents::PlayEffectAudio(EngineCommonAudioKey::Button_Click_Common, {});
        if (!HasData()) return;
        if (IsPauseOf(Mode::E_EVENTGAME)) CloseFrame();
        if (IsPauseOf(Mode::E_JIGSAW)) NetWorkEvents::SendMsg(MakePlayerRequest<CSResumeRequest>());
        if (IsPauseOf(Mode::E_SEARCH_ROOM)) NetWorkEvents::SendMsg(MakePlayerRequest<CSSceneResumeRequest>());
    }
    void OnGameResumeResponse(const std::shared_ptr<const SCSceneResumeResponse>& reply) {
        if (!IsPauseOf(Mode::E_SEARCH_ROOM)) return;
        // After an offer the controls are still hidden. Show them, so that the player can tap "continue".
        if (MsgStatusCodeUtil::OnError(reply->result())) return HidePause(/*visible=*/true);
        CloseFrame();
        // The search was paused by the player, or because the HUD offers a prop for sale.
        for (auto reason : {PauseReason::PLAYER, PauseReason::OFFER})
            MainGameEvents::SetSearchPaused(reason, false);
    }
    void OnJigsawResumed(const std::shared_ptr<const SCResumeResponse>& reply) {
        if (IsPauseOf(Mode::E_JIGSAW) && !MsgStatusCodeUtil::OnError(reply->result())) CloseFrame();
    }

    void OnBtnQuitClick() {
        if (!HasData()) return;
        Pause::OnQuit();  // ends an incident
        if (IsPauseOf(Mode::E_EVENTGAME)) CloseFrame();
        if (IsPauseOf(Mode::E_JIGSAW)) {
            auto request = MakePlayerRequest<CSQuitRequest>();
            request->set_sceneid(m_data->m_id);
            NetWorkEvents::SendMsg(request);
        }
        if (IsPauseOf(Mode::E_SEARCH_ROOM)) NetWorkEvents::SendMsg(MakePlayerRequest<CSSceneQuitRequest>());
    }
    void OnGameQuitResponse(const std::shared_ptr<const SCSceneQuitResponse>& reply) {
        if (!IsPauseOf(Mode::E_SEARCH_ROOM) || MsgStatusCodeUtil::OnError(reply->result())) return;
        SceneEvents::OnLeaveScene();
        CloseFrame();
        SceneModule::Instance()->EnterMainScene();
    }
    // The jigsaw's own window also handles this reply, and ends the game.
    void OnJigsawQuit(const std::shared_ptr<const SCQuitResponse>& reply) {
        if (IsPauseOf(Mode::E_JIGSAW) && !MsgStatusCodeUtil::OnError(reply->result())) CloseFrame();
    }

    Weak<GameSliderButton> m_sliderBtnBackgroundMusic = Make<GameSliderButton>("Toggle_1"),
                           m_sliderBtnSound = Make<GameSliderButton>("Toggle_2");
    Weak<GameButton> m_btnContinue = Make<GameButton>("Button_continue"),
                     m_btnQuit = Make<GameButton>("Button_quit");
    // m_backgroundTexture fills the screen; m_bg is the panel behind the controls.
    Weak<GameImage> m_backgroundTexture = Make<GameImage>("Background"), m_bg = Make<GameImage>("Image_back");
    // The captions of the toggles.
    Weak<GameLabel> m_text01 = Make<GameLabel>("Text_1"), m_text02 = Make<GameLabel>("Text_2");
    // Hidden while the HUD offers a prop.
    std::vector<Weak<GameUIComponent>> m_controls{
        m_sliderBtnBackgroundMusic, m_sliderBtnSound, m_btnContinue, m_btnQuit, m_bg, m_text01, m_text02,
        Make<GameImage>("shade")};
    std::shared_ptr<const PauseData> m_data;
};
// The last argument creates a sample parameter, for the test that opens every window.
REGISTER_WINDOW(GameMainSettingUILogic, "UI_sence_pause.prefab",
                [] { return Value(std::make_shared<PauseData>(ENUM_SEARCH_MODE::E_EVENTGAME)); })

}  // namespace
}  // namespace QuarinGame
