#include <algorithm>

#include "client/player/GuidNewManager.h"
#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/services/CommonHelper.h"
#include "client/services/CommonTools.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "client/session/GlobalInfo.h"
#include "config/local/GameConst.h"
#include "config/local/LocalDataManager.h"
#include "config/local/PlayerPrefTool.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "events/UIEvent.h"
#include "events/game/GameEntryEvents.h"
#include "events/game/PlayerEvents.h"
#include "events/game/RedPointEvents.h"
#include "game/common/GameEntryCommonManager.h"
#include "game/common/PictureWidgets.h"
#include "game/meta/mainscreen/GameEntry.h"
#include "ui/windows/ControlWidgets.h"
#include "ui/windows/GameUIEffect.h"
#include "ui/windows/UIDefine.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using namespace GameEvents;
using Platform::Bind;
namespace MainScreenEvents = UIEvents::UI_GameEntry_Event;

namespace {

void Open(const char* window, const std::string& sound) {
    AudioEvents::PlayEffectAudio(sound, {});
    UIEvent::ShowUIEvent(window);
}

// Animates a bar to a value from 0 to 1, with an effect at the moving end.
void TweenBar(const Weak<GameProgressBar>& bar, float value, const Weak<GameUIEffect>& effect) {
    auto animation = bar->gameObject()->Get<KXGUI::TweenProgressBarValue>();
    bool isMoving = animation && animation->IsEnabled();
    // The bar shows this value already, or is moving to it.
    if (value == (isMoving ? animation->to : bar->Value())) return;
    constexpr float duration = 0.5f;  // in seconds
    KXGUI::TweenProgressBarValue::Begin(bar->gameObject(), duration, bar->Value(), value);
    CommonHelper::UpdateEffectPosByProgressbar(bar, effect, /*interval=*/0.05f, duration);
}

// The player's picture, name, level and experience.
class PlayerInfoUIComponent final : public GameUIComponent {
public:
    void Refresh(const PlayerInfo& player) {
        bool isFromWeb = CommonTools::IsNeedDownloadIcon(player.PlayerIcon());
        m_imgPlayerIcon->SetVisible(!isFromWeb);
        m_playerNetIcon->SetVisible(isFromWeb);
        if (isFromWeb)
            m_playerNetIcon->SetTextureName(player.PlayerIcon());
        else if (!player.PlayerIcon().empty())
            m_imgPlayerIcon->SetSprite(CommonData::GetLitterHEAD(player.PlayerIcon()));
        m_lbPlayerLevel->SetText(LocalizeModule::GetString("banner.level", {player.Level()}));
        m_lbPlayerNickName->SetText(player.PlayerNickName());
        TweenBar(m_pbExp, player.LevelProgress(), m_levelEffect);
        m_RedDot->SetVisible(LocalDataManager::Instance().HasNewNotic());
    }
    void HideNoticeBadge() { m_RedDot->SetVisible(false); }
    void HideEffect() { m_levelEffect->SetVisible(false); }

private:
    void OnInit() override {
        AddClickCallBack(Bind(this, [](const Weak<SceneObject>&) {
            Open(UIDefine::UI_PLAYER_INFO, GameCustomAudioKey::role_open);
        }));
        m_pbExp->SetValue(0);
        m_levelEffect->SetEffectPrefabName("UI_zhanghaodengji.prefab");
        m_levelEffect->SetVisible(false);
    }

    Weak<GameImage> m_imgPlayerIcon = Make<GameImage>("icon"),
                    m_RedDot = Make<GameImage>("redDot");  // marks unread notices
    Weak<GameNetworkRawImage> m_playerNetIcon = Make<GameNetworkRawImage>("RawImage_icon");
    Weak<GameLabel> m_lbPlayerNickName = Make<GameLabel>("name"),
                    m_lbPlayerLevel = Make<GameLabel>("Text_number");
    Weak<GameProgressBar> m_pbExp = Make<GameProgressBar>("level");
    Weak<GameUIEffect> m_levelEffect = Make<GameUIEffect>("UI_zhanghaodengji");
};

// The banner on top of the main screen: the player, their energy, coins and cash, and the mail or the quit
// button. The quit button closes the open windows and returns to the city. In names, "vit", "tili" and
// "health" mean energy, "gold" and "jinbi" coins, and "dollar" and "chaopiao" cash.
class BannerUILogic final : public UILogicBase {
public:
    BannerUILogic() { NeedUpdateByFrame = true; }  // for the numbers that SetChangeTextRoll() animates

private:
    void OnInit() override {
        auto makeShopButton = [this](const char* id, const char* shop) {
            auto button = Make<GameButton>(id);
            button->ClickSound = "";  // Open() plays the sound
            button->AddClickCallBack(Bind(this, [shop](const Weak<SceneObject>&) {
                Open(shop, EngineCommonAudioKey::Button_Click_Common);
            }));
            return button;
        };
        makeShopButton("Panel_top:Image_energy:Button_add", UIDefine::UI_SHOPENERGY);
        makeShopButton("Panel_top:Image_cash:Button_add", UIDefine::UI_IAPCASH);
        makeShopButton("Panel_top:Image_coin:Button_add", UIDefine::UI_SHOPCOIN)->SetVisible(false);
        m_mail_btn->ClickSound = "";
        m_mail_btn->AddClickCallBack(Bind(this, [](const Weak<SceneObject>&) {
            RedPointEvents::Sys_OnNewEmailReadedEvent();
            Open(UIDefine::UI_MAIL, GameCustomAudioKey::mail_open);
            MainScreenEvents::OnControlActivity(/*visible=*/false);  // the main screen's activity button
        }));
        m_quit_btn->ClickSound = EngineCommonAudioKey::Close_Window;
        m_quit_btn->AddClickCallBack(Bind(this, [](const Weak<SceneObject>&) { ReturnToCity(); }));
        m_mailBadge->SetVisible(false);
        m_VitEffect->SetEffectPrefabName("UI_tili_jianshao.prefab");  // at the end of the moving energy bar
        // On the icons of energy, coins and cash.
        m_tiliEffect->SetEffectPrefabName("UI_tili.prefab");
        m_jinbiEffect->SetEffectPrefabName("UI_jinbi.prefab");
        m_dollar_effect->SetEffectPrefabName("UI_chaopiao_jiemian.prefab");
    }

    // The parameter is the name of a window to open, or empty.
    void OnShow(const Value& param) override {
        WhileShown(PlayerInfoManager::OnPlayerInfoUpdatedEvent, Bind<&BannerUILogic::Refresh>(this));
        WhileShown(MainScreenEvents::OnReflashVit, Bind(this, [this](int32_t from, int32_t to) {
                       m_health_lab->SetChangeTextRoll(from, to);
                       ShowEnergy(to);
                   }));
        WhileShown(MainScreenEvents::OnReflashCoin,
                   Bind(this, [this](int32_t from, int32_t to) { m_gold_lab->SetChangeTextRoll(from, to); }));
        WhileShown(MainScreenEvents::OnReflashCash, Bind(this, [this](int32_t from, int32_t to) {
                       m_dollar_lab->SetChangeTextRoll(from, to);
                   }));
        WhileShown(MainScreenEvents::OnCountDownVit, Bind<&BannerUILogic::OnCountDownVit>(this));
        WhileShown(MainScreenEvents::OnOpenPanel, Bind<&BannerUILogic::OnOpenPanel>(this));
        WhileShown(MainScreenEvents::OnCloseNoticRedDot,
                   Bind(this, [this] { m_playerInfoComponent->HideNoticeBadge(); }));
        WhileShown(UIEvents::UI_RIGHT_UP_BTN_Event::OnToQuit, Bind<&BannerUILogic::OnToQuit>(this));
        OnToQuit(/*showQuit=*/false);
        WhileShown(RedPointEvents::User_OnNewEmailEvent,
                   Bind(this, [this] { m_mailBadge->SetVisible(true); }));
        WhileShown(RedPointEvents::Sys_OnNewEmailReadedEvent,
                   Bind(this, [this] { m_mailBadge->SetVisible(false); }));
        m_mailBadge->SetVisible(PlayerPrefTool::GetIsThereNew(ENUM_PREF_KEY::E_NEW_EMAIL));

        // Calls SlideIn() if the banner opens for the first time.
        GameEntryCommonManager::Instance().SetNeedTopareaUITweener(Bind<&BannerUILogic::SlideIn>(this));
        if (auto player = GlobalInfo::MY_PLAYER_INFO()) Refresh(player);
        if (!param.IsNone()) MainScreenEvents::OnOpenPanel(param.Text());
        PlayerEvents::RequestLatestPlayerInfo();
        m_VitEffect->SetVisible(false);
    }
    void OnHide() override {
        m_VitEffect->SetVisible(false);
        m_playerInfoComponent->HideEffect();
    }
    void SlideIn() {
        // The tutorial waits for the end of this animation.
        m_paneTopTweener->AddOnFinished(
            Bind(this, [] { GameEntryCommonManager::Instance().TopareaTweenerOver(); }), /*once=*/true);
        m_paneTopTweener->ResetAndPlayForward();
    }

    // Called by the tutorial to hide parts of the banner.
    void OnGuidShow(int type) override {
        constexpr int hideMailAndCurrencies = 0, hideMail = 1;
        if (type > hideMail) return;
        m_mail_btn->SetVisible(false);
        if (type == hideMailAndCurrencies)
            for (auto* currency : {"energy", "coin", "cash"})
                Make<GameUIComponent>(std::string("Panel_top:Image_") + currency)->SetVisible(false);
    }

    // Shows either the quit button or the mail button. Until the player has finished the tutorial's first
    // search, both are hidden: without the quit button, players couldn't leave the mailbox.
    void OnToQuit(bool showQuit) {
        bool hasSearched = GuidNewManager::Instance().GetProgressByIndex(Lesson::FirstSearch);
        ShowButton(m_mail_btn, hasSearched && !showQuit);
        ShowButton(m_quit_btn, hasSearched && showQuit);
    }
    static void ShowButton(const Weak<GameButton>& button, bool visible) {
        // Both buttons are at the same place. ResetForReuse() makes the button that appears ignore taps at
        // first, so that a double tap on the other doesn't press it, too.
        constexpr double ignoreTapsFor = 0.5;  // in seconds
        if (visible && !button->Visible())
            KXGUI::EventTriggerListener::ResetForReuse(*button->gameObject(), ignoreTapsFor);
        button->SetVisible(visible);
    }
    void Refresh(Weak<PlayerInfo> player) {
        m_health_lab->SetText(player->Vit());
        m_gold_lab->SetText(player->Coin());
        m_dollar_lab->SetText(player->Cash());
        ShowEnergy(player->Vit());
        m_playerInfoComponent->Refresh(*player);
    }
    void ShowEnergy(int32_t energy) {
        // Energy can be above the cap. Only the number shows that.
        TweenBar(m_vit_progress, std::min(static_cast<float>(energy) / CommonData::MAXVIT, 1.0f),
                 m_VitEffect);
    }
    // Shows the countdown to the next point of energy, with its own bar. `seconds` is 0 if energy is full.
    void OnCountDownVit(float seconds) {
        if (m_CountDownVit_Root->Visible() != (seconds != 0)) m_CountDownVit_Root->SetVisible(seconds != 0);
        if (seconds <= 0) return;
        m_CountDownVit_Lab->SetText(CommonTools::SecondToString(seconds));
        auto period = std::max<int64_t>(CommonData::MillisRecoverOneVit, 1);  // in seconds, despite the name
        m_ProgressVit->SetFillAmmount(1 - seconds / static_cast<float>(period));
    }
    // Opens the profile. The main screen also handles this event, for the windows of its tabs.
    void OnOpenPanel(const std::string& window) {
        if (window == UIDefine::UI_PLAYER_INFO) UIEvent::ShowUIEvent(window);
    }

    Weak<PlayerInfoUIComponent> m_playerInfoComponent = Make<PlayerInfoUIComponent>("Panel_top:person");
    // The prefab calls the mail button "back".
    Weak<GameButton> m_mail_btn = Make<GameButton>("Panel_top:Button_back"),
                     m_quit_btn = Make<GameButton>("Panel_top:Button_quit");
    // m_ProgressVit fills until the player gets the next point of energy. m_vit_progress shows their energy.
    Weak<GameImage> m_mailBadge = Make<GameImage>("Panel_top:Button_back:ImgWarn"),
                    m_ProgressVit = Make<GameImage>("Panel_top:Image_energy:Background:Fill");
    Weak<GameLabelExtend> m_health_lab = Make<GameLabelExtend>("Panel_top:Image_energy:Text_number"),
                          m_gold_lab = Make<GameLabelExtend>("Panel_top:Image_coin:Text_number"),
                          m_dollar_lab = Make<GameLabelExtend>("Panel_top:Image_cash:Text_number");
    Weak<GameProgressBar> m_vit_progress = Make<GameProgressBar>("Panel_top:Image_energy:Slider");
    Weak<GameUIEffect> m_VitEffect = Make<GameUIEffect>("Panel_top:Image_energy:Image:UI_tili_jianshao"),
                       m_tiliEffect = Make<GameUIEffect>("Panel_top:Image_energy:Image_icon:UI_tili"),
                       m_jinbiEffect = Make<GameUIEffect>("Panel_top:Image_coin:Image_icon:UI_jinbi"),
                       m_dollar_effect =
                           Make<GameUIEffect>("Panel_top:Image_cash:Image_icon:UI_chaopiao_jiemian");
    Weak<GameUIComponent> m_CountDownVit_Root = Make<GameUIComponent>("Panel_top:Image_energy:Background"),
                          m_panelTop = Make<GameUIComponent>("Panel_top");
    Weak<KXGUI::TweenPosition> m_paneTopTweener = m_panelTop->gameObject()->Get<KXGUI::TweenPosition>();
    Weak<GameLabel> m_CountDownVit_Lab = Make<GameLabel>("Panel_top:Image_energy:Background:countDown");
};
REGISTER_WINDOW(BannerUILogic, "UI_mainpanel_toparea.prefab")

}  // namespace
}  // namespace QuarinGame
