#include <algorithm>
#include <array>

#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/services/Analytics.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/services/PopUpManager.h"
#include "client/session/GlobalInfo.h"
#include "config/local/GameConst.h"
#include "config/tables/PropTables.h"
#include "engine/kernel/AudioModule.h"
#include "engine/kernel/TimeModule.h"
#include "events/AudioEvents.h"
#include "events/SystemEvents.h"
#include "events/game/GameSystemEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/PlayerEvents.h"
#include "events/game/ShopEvents.h"
#include "game/meta/lottery/SlotResultCom.h"
#include "game/meta/lottery/SlotSpin.h"
#include "net/NetworkStatus.h"
#include "net/Replies.h"
#include "platform/Clock.h"
#include "platform/Log.h"
#include "protocol/MessageCatalogue.h"
#include "ui/windows/ControlWidgets.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using namespace GameEvents;
using NetWorkEvents::SendMsg;
using Platform::Bind;

namespace {

void PlaySoundEffect(const std::string& key) { AudioEvents::PlayEffectAudio(key, {}); }

// A cell of the wheel, with a prize.
class SlotCell final : public GameUIComponent {
public:
    void SetData(const LottoItemProto& prize, const std::string& icon) {
        m_itemIcon_img->SetSprite(icon);
        m_itemCount_lab->SetText("x" + std::to_string(prize.count()));
        m_special_root->SetVisible(prize.special());
        m_itemBg_img->SetSprite(prize.special() ? "db_slot_3.png" : "db_slot_4.png");
    }

private:
    void OnInit() override { m_special_root->SetActive(false); }

    Weak<GameImage> m_itemBg_img = Make<GameImage>(gameObject()), m_special_root = Make<GameImage>("Image"),
                    m_itemIcon_img = Make<GameImage>("Image_icon");
    Weak<GameLabel> m_itemCount_lab = Make<GameLabel>("Text_number");
};

enum SlotPageType { PageCoin, PageCash, Max };  // Max is the number of pages

// The lottery wheel, also called "slot" and "lotto" in names: a light runs around fourteen prizes and stops
// at the one that the server has chosen. The player buys each spin, with coins on one page and with cash on
// the other.
class SlotUILogic final : public UILogicBase {
public:
    SlotUILogic() { NeedUpdateByFrame = true; }

private:
    // Idle: a spin can start. Requested: the server hasn't replied yet. Spinning: until the prize is shown.
    enum class State { Idle, Requested, Spinning, ShowingPrize };

    void OnInit() override {
        for (int i = 0; i < SlotSpin::ITEMMAXSIZE; ++i)
            m_cells[i] = Make<SlotCell>("Image_" + std::to_string(i + 1));
        Make<GameLabel>("Textdetail")->SetText(LocalizeModule::GetString("slots_luckTxt"));
        // m_detail_root contains the rules. Button_detail opens it, and a tap on it closes it.
        m_detail_root->Make<GameLabel>("maskBtn:Text")
            ->SetText(LocalizeModule::GetString("activity_slots_dec"));
        auto toggleRules = Bind(
            this, [this](const Weak<SceneObject>&) { m_detail_root->SetVisible(!m_detail_root->Visible()); });
        Make<GameButton>("Button_detail")->AddClickCallBack(toggleRules);
        m_detail_root->AddClickCallBack(toggleRules);
        auto close = Make<GameButton>("Button_close");
        close->ClickSound = EngineCommonAudioKey::Close_Window;
        close->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) {
            if (m_state != State::Spinning) CloseFrame();
        }));
        m_buy_btn->ClickSound = "";
        m_buy_btn->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) { BtnBuy(); }));
        for (auto page : {PageCoin, PageCash})
            m_page_btn[page]->AddChangeCallBack(Bind(this, [this, page](bool on) {
                if (!on) return;
                PlaySoundEffect(EngineCommonAudioKey::table_change);
                RequestPrizes(page);
            }));
    }

    void OnShow(const Value&) override {
        GlobalInfo::Instance().PlayMusic(GameCustomeMusicKey::Event_01);
        LogEvent(UBSEventKeyName::lotto_in, /*value=*/1.f);
        Replies::ListenWhileShown<&SlotUILogic::OnPrizes>(this);
        Replies::ListenWhileShown<&SlotUILogic::OnBought>(this);
        WhileShown(SystemEvents::OnSendingSyncMsgCallback, Bind<&SlotUILogic::OnRequestEnded>(this));
        WhileShown(PlayerInfoManager::OnPlayerInfoUpdatedEvent, Bind<&SlotUILogic::ShowPrice>(this));
        // The prizes may have changed during the outage: close, unless the player has just won one of them.
        WhileShown(NetWorkEvents::OnReconnected, Bind(this, [this] {
                       if (m_state == State::Idle || m_state == State::Requested) CloseFrame();
                   }));
        WhileShown(UIEvents::UI_SLots_Events::OnAgain, Bind(this, [this] {
                       Reset();
                       BtnBuy();
                   }));
        WhileShown(UIEvents::UI_SLots_Events::OnOK, Bind<&SlotUILogic::Reset>(this));
        m_detail_root->SetActive(false);
        m_slotResult_com->SetActive(false);
        Reset();
        auto& coinPage = m_page_btn[PageCoin];
        // SetChecked() also requests the prizes, but only if the page wasn't selected before.
        coinPage->Checked() ? RequestPrizes(PageCoin) : coinPage->SetChecked(true);
    }
    void OnHide() override {
        System_Events::PlayMainBGM(true);
        TimeModule::Instance().RemoveTimeaction(Bind<&SlotUILogic::ShowPrize>(this));
        m_spin.Stop();
        // The server has put the prize into the bag, but the client adds it only when it is shown.
        if (m_state == State::Requested || m_state == State::Spinning) SyncBag();
    }
    static void SyncBag() {
        if (auto player = GlobalInfo::MY_PLAYER_INFO()) player->SyncPlayerBag();
    }
    void Reset() {  // makes the wheel ready for the next spin
        m_state = State::Idle;
        m_buy_btn->SetVisible(true);
        for (auto& decoration : m_decorations) decoration->SetVisible(true);
        EnablePages(true);
    }
    void EnablePages(bool enable) {
        for (auto& page : m_page_btn) page->SetEnabled(enable);
    }

    void RequestPrizes(SlotPageType page) {
        m_CurrentPage = page;
        auto request = std::make_shared<LottoRequest>();
        request->set_costtype(Currency());
        SendMsg(request);
    }
    void OnPrizes(const std::shared_ptr<const LottoResponse>& prizes) {
        if (prizes->costtype() != Currency()) return;  // the player has switched pages
        m_lottoRes = prizes;
        m_ChooseEffect->SetVisible(false);   // the light
        m_SpecialEffect->SetVisible(false);  // marks the special prize
        ShowLuck(prizes->lucky());
        m_moneyIcon_img->SetSprite(CurrencyIcon());
        m_slotResult_com->SetPrice(CurrencyIcon(), prizes->costvalue());  // to spin again
        ShowPrice();
        // "Too few items"; also logged if there are too many.
        if (prizes->items_size() != SlotSpin::ITEMMAXSIZE) DebugUtil::Log("item 太少了");
        for (int i = 0; i < std::min(prizes->items_size(), SlotSpin::ITEMMAXSIZE); ++i) {
            auto* prop = ConfProp::Get(prizes->items(i).propid());
            if (!prop) continue;
            m_cells[i]->SetData(prizes->items(i), prop->icon);
            if (prizes->items(i).special()) PlaceEffect(m_SpecialEffect, i);
        }
    }
    bool CostsCoins() const { return m_CurrentPage == PageCoin; }  // otherwise cash
    CostType Currency() const { return CostsCoins() ? COST_COIN : COST_CASH; }
    const char* CurrencyIcon() const { return CostsCoins() ? GameConst::COIN_ICON : GameConst::CASH_ICON; }
    void ShowLuck(int32_t luck) {
        m_curLucky = luck;
        m_luckValue_lab->SetText(luck);
    }
    void ShowPrice() {
        if (!m_lottoRes) return;
        auto player = GlobalInfo::MY_PLAYER_INFO();
        int32_t balance = !player ? 0 : CostsCoins() ? player->Coin() : player->Cash();
        m_buyCount_lab->SetText(Platform::Join(m_lottoRes->costvalue(), "/", balance));
        constexpr Colour red{1, 0, 0, 1}, white;
        m_buyCount_lab->SetColor(m_lottoRes->costvalue() > balance ? red : white);
    }
    // Moves an effect behind a cell's prize, and shows it.
    void PlaceEffect(const Weak<GameUIEffect>& effect, int cell) {
        effect->gameObject()->SetParent(m_cells[cell]->gameObject().Get());
        effect->gameObject()->SetSiblingIndex(0);
        effect->gameObject()->GetRect()->SetAnchoredPosition({0, 0});
        if (!effect->Visible()) effect->SetVisible(true);
    }

    void BtnBuy() {
        PlaySoundEffect(GameCustomAudioKey::shop_buycoin);
        if (m_state != State::Idle || !m_lottoRes) return;
        m_state = State::Requested;
        auto request = std::make_shared<LottoBuyRequest>();
        request->set_lottoid(m_lottoRes->lottoid());
        SendMsg(request);
    }
    // Called when a request has succeeded or failed. TIMEOUT stands for any failure.
    void OnRequestEnded(int request, NetworkStatus status) {
        if (request == MessageDefine::LottoBuyRequest && status == NetworkStatus::TIMEOUT &&
            m_state == State::Requested)
            m_state = State::Idle;  // the player can try again
    }
    void OnBought(const std::shared_ptr<const LottoBuyResponse>& reply) {
        if (m_state != State::Requested) return;
        m_state = State::Idle;
        if (reply->has_responsestatus()) return OnRefused(reply->responsestatus().code());

        auto& items = m_lottoRes->items();
        auto prize =
            std::find_if(items.begin(), items.end(), [&](auto& item) { return item.id() == reply->id(); });
        if (prize == items.end()) {
            // The prize isn't among the shown ones, so the wheel can't stop at it. But the player has paid
            // for it and has got it: request the new balance and bag.
            DebugUtil::LogError("No chooseItemIdex ");
            PlayerEvents::RequestLatestPlayerInfo();
            return SyncBag();
        }
        m_prize = *prize;
        m_playingAudio = AudioEvents::PlayEffectAudio(GameCustomAudioKey::lotto_playing, {});
        if (auto player = GlobalInfo::MY_PLAYER_INFO())
            CostsCoins() ? player->ChangeCoin(-m_lottoRes->costvalue())
                         : player->ChangeCash(-m_lottoRes->costvalue());
        ShowPrice();
        UBSParams params{{UBSParamKeyName::ContentType, int64_t{m_CurrentPage}},
                         {UBSParamKeyName::Currency, int64_t{Currency()}}};
        if (reply->props_size()) params[UBSParamKeyName::ContentID] = reply->props(0).propid();
        LogEvent(UBSEventKeyName::lotto_play, /*value=*/1.f, params);
        EnablePages(false);
        m_buy_btn->SetVisible(false);
        m_state = State::Spinning;
        m_spin.Start(static_cast<int>(prize - items.begin()));
    }
    void OnRefused(int32_t code) {
        using namespace MsgStatusCodeUtil;
        // OnError() shows a message, or returns false if it doesn't know the code. Unknown codes are treated
        // as if the player had too little money.
        if (code == COIN_ERROR || code == CASH_ERROR || !OnError(code))
            return CostsCoins() ? PopUpManager::OpenGoToCoinShop() : PopUpManager::OpenGoToCashShop();
        RequestPrizes(m_CurrentPage);  // The server may have refused because it has new prizes.
    }

    // Moves the light during a spin. m_slotValue has the settings for its speed and for the duration.
    void Update() override {
        if (!m_spin.IsRunning()) return;
        if (m_spin.Step(*m_slotValue, Platform::Clock::Delta()))
            PlaceEffect(m_ChooseEffect, m_spin.LitCell());
        if (!m_spin.IsRunning()) AnimOver();
    }
    void AnimOver() {
        // Luck grows with each prize, until the player wins a special one.
        ShowLuck(m_prize.special() ? 0 : m_curLucky + m_prize.lucky());
        if (m_playingAudio) AudioEvents::StopAndRemoveMusic(m_playingAudio, true);
        EnablePages(true);
        constexpr float pause = 1.2f;  // in seconds
        TimeModule::Instance().SetTimeout(Bind<&SlotUILogic::ShowPrize>(this), pause);
    }
    void ShowPrize() {
        m_state = State::ShowingPrize;
        m_buy_btn->SetVisible(true);
        for (auto& decoration : m_decorations) decoration->SetVisible(false);
        m_slotResult_com->ShowPrize(m_prize);
        if (auto player = GlobalInfo::MY_PLAYER_INFO())
            player->AddSingleBagInfo(m_prize.propid(), m_prize.count());
    }

    std::array<Weak<GameToggleButton>, Max> m_page_btn{Make<GameToggleButton>("pageGroup:Toggle_coin"),
                                                       Make<GameToggleButton>("pageGroup:Toggle_cash")};
    std::array<Weak<SlotCell>, SlotSpin::ITEMMAXSIZE> m_cells;  // in the order in which the light passes them
    Weak<GameLabel> m_luckValue_lab = Make<GameLabel>("luck:Text_number"),
                    m_buyCount_lab = Make<GameLabel>("btn_play:Image:Text");
    Weak<GameImage> m_moneyIcon_img = Make<GameImage>("btn_play:Image:Image");
    Weak<GameButton> m_buy_btn = Make<GameButton>("btn_play"),
                     m_detail_root = Make<GameButton>("Image_keywords");
    Weak<SlotResultCom> m_slotResult_com = Make<SlotResultCom>("BalanceWin");
    Weak<SlotValue> m_slotValue = Root()->Get<SlotValue>();

    Weak<GameUIEffect> MakeEffect(const std::string& name, const std::string& parentPath = "") {
        auto effect = Make<GameUIEffect>(parentPath + name);
        effect->SetEffectPrefabName(name + ".prefab");
        return effect;
    }
    Weak<GameUIEffect> m_ChooseEffect = MakeEffect("UI_choujiang_xuanzhong"),
                       m_SpecialEffect = MakeEffect("UI_choujiang_teshuwupin");
    std::array<Weak<GameUIEffect>, 3> m_decorations{MakeEffect("UI_choujiang_changjing"),
                                                    MakeEffect("UI_choujiang_paomadeng"),
                                                    MakeEffect("UI_choujiang_anniu", "btn_play:")};

    State m_state = State::Idle;
    SlotPageType m_CurrentPage = PageCoin;
    std::shared_ptr<const LottoResponse> m_lottoRes;  // the shown prizes; null until they have arrived
    SlotSpin m_spin;
    LottoItemProto m_prize;  // of the last spin
    int32_t m_curLucky = 0;  // the player's luck; at the server's limit, the next spin wins the special prize
    Weak<Platform::AudioSource> m_playingAudio;
};
REGISTER_WINDOW(SlotUILogic, "UI_slots_1.prefab")

}  // namespace
}  // namespace QuarinGame
