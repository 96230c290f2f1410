#include <algorithm>

#include "client/player/GuidNewManager.h"
#include "client/player/PlayerInfo.h"
#include "client/services/Analytics.h"
#include "client/services/CommonHelper.h"
#include "client/services/CommonTools.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/PopUpManager.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/PropTables.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "events/game/GuidEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/ShopEvents.h"
#include "game/meta/market/ShopInfoUIComponent.h"
#include "net/Replies.h"
#include "net/ServerClock.h"
#include "ui/toolkit/EventTriggerListener.h"
#include "ui/windows/UIDefine.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace GameEvents;
using Platform::Bind;

namespace {

// ShopUILogic is the market window. One page has permanent offers (ShopType::Prop, in messages COMMON). The
// other is the black market: its offers change on a schedule, or earlier if the player pays. An offer is sold
// in lots of one or more identical props. "Reflash" in names means refresh.

void PlaySoundEffect(const std::string& key) { EngineCoreEvents::AudioEvents::PlayEffectAudio(key, {}); }

void RequestOffers(ShopType page) {
    auto request = std::make_shared<MarketRequest>();
    request->set_category(page == ShopType::BlackMarket ? BLACK : COMMON);
    NetWorkEvents::SendMsg(request);
}

// The server sets the status only if the request has failed.
bool HasFailed(const auto& reply) { return reply.has_responsestatus(); }

// A cell of the window: an offer that can be selected.
class ShopItemUIComponent final : public GameUIComponent {
public:
    void setItemData(const ShopItemData& item, bool isSelected) {
        m_marketID = item.marketID;
        if (item.m_prop) m_icon->SetSprite(item.m_prop->icon);
        m_countText->SetText(item.m_number >= 2 ? "x" + std::to_string(item.m_number) : "");
        m_costIcon->SetSprite(ShopHelper::CurrencyIcon(item.m_costType));
        m_price->SetText(item.Price());
        m_originalPriceBox->SetVisible(item.m_hasDis);
        m_originalPrice->SetText(item.m_oriPrice);
        m_discountBox->SetVisible(item.m_hasDis);
        m_discountText->SetText(item.DiscountText());
        // SetChecked() only calls OnChange() if the cell wasn't checked already.
        if (isSelected) m_toggle->Checked() ? OnChange(true) : m_toggle->SetChecked(true);
        m_playsSound = true;
    }

private:
    void OnInit() override { m_toggle->AddChangeCallBack(Bind<&ShopItemUIComponent::OnChange>(this)); }
    void OnHide() override { m_playsSound = false; }
    void OnChange(bool on) {
        m_tween->Play(on);
        if (!on) return;
        if (m_playsSound) PlaySoundEffect(EngineCommonAudioKey::table_change);
        UIEvents::UI_Shop_Event::OnChooseItem(m_marketID, gameObject()->GetTransform());
    }

    Weak<GameCheckBox> m_toggle = Make<GameCheckBox>(gameObject());
    Weak<GameImage> m_icon = Make<GameImage>("icon"), m_costIcon = Make<GameImage>("Image_cash");
    Weak<GameLabel> m_countText = Make<GameLabel>("Text"), m_price = Make<GameLabel>("price"),
                    m_originalPrice = Make<GameLabel>("Image_original:Text_number"),
                    m_discountText = Make<GameLabel>("Image_label:Text");
    Weak<GameUIComponent> m_originalPriceBox = Make<GameUIComponent>("Image_original"),
                          m_discountBox = Make<GameUIComponent>("Image_label");
    Weak<KXGUI::TweenRotation> m_tween = gameObject()->Get<KXGUI::TweenRotation>();
    int64_t m_marketID = 0;
    bool m_playsSound = false;  // false while the cell appears: the first one is selected silently then
};

class ShopUILogic final : public UILogicBase {
    struct Page {
        Weak<GameCheckBox> toggle;  // the page's tab; the next four are parts of it
        Weak<GameUIComponent> arrow;
        Weak<GameUIEffect> effect;
        Weak<GameLabel> label;
        Weak<KXGUI::TweenPosition> tween;
        ShopPropData offers;
    };

    void OnInit() override {
        for (auto* name : {"btnProp", "btnBlackMarket"}) {  // in the order of ShopType
            auto type = static_cast<ShopType>(m_pages.size());
            auto toggle = Make<GameCheckBox>(std::string("Panel_down:leftBtn:") + name);
            m_pages.push_back({toggle,
                               toggle->Make<GameUIComponent>("Background:Arrow"),
                               toggle->Make<GameUIEffect>("UI_haoyou"),
                               toggle->Make<GameLabel>("Label"),
                               toggle->gameObject()->Get<KXGUI::TweenPosition>(),
                               {}});
            m_pages.back().effect->SetEffectPrefabName("UI_haoyou.prefab");
            HighlightTab(m_pages.back(), /*isChosen=*/false);
            toggle->AddChangeCallBack(Bind(this, [this, type](bool on) { OnPage(type, on); }));
        }
        m_marker->SetEffectPrefabName("UI_xuanzhong_shangcheng.prefab");
        m_refresh->ClickSound = GameCustomAudioKey::shop_refresh;
        m_refresh->AddClickCallBack(Bind<&ShopUILogic::BtnReflash>(this));
        NeedUpdateByFrame = true;
    }

    void OnShow(const Value& param) override {
        Replies::ListenWhileShown<&ShopUILogic::OnOffers>(this);
        Replies::ListenWhileShown<&ShopUILogic::OnRefreshed>(this);
        WhileShown(BuyEvent::OnShopReq, Bind<&ShopUILogic::OnRequestCallback>(this));
        WhileShown(BuyEvent::OnShopRes, Bind<&ShopUILogic::OnBuyCallback>(this));
        WhileShown(UIEvents::UI_Shop_Event::OnChooseItem, Bind<&ShopUILogic::chooseItem>(this));
        // Start with the permanent offers, which are the window's parameter.
        auto& firstPage = PageOf(ShopType::Prop);
        if (auto offers = param.Shared<ShopPropData>()) firstPage.offers = *offers;
        m_curType = ShopType::None;
        // SetChecked() only calls OnPage() if the tab wasn't checked already.
        firstPage.toggle->Checked() ? OnPage(ShopType::Prop, true) : firstPage.toggle->SetChecked(true);
        // Slides the window in.
        CommonHelper::UItween(m_content->gameObject()->Get<KXGUI::TweenPosition>());
    }
    void OnHide() override {
        HideMarker();
        m_curType = request_Type = ShopType::None;
        m_nextRequest = 0;
    }

    Page& PageOf(ShopType type) { return m_pages[static_cast<size_t>(type)]; }

    // Called when a tab is switched on or off.
    void OnPage(ShopType type, bool on) {
        auto& page = PageOf(type);
        if (on && m_curType != ShopType::None) PlaySoundEffect(EngineCommonAudioKey::table_change);
        if (on && type == m_curType) return;
        HighlightTab(page, on);
        if (!on) return;
        m_curType = type;
        m_curChooseID = -1;
        bool isBlackMarket = type == ShopType::BlackMarket;
        m_countdown->SetVisible(isBlackMarket);
        PlaceList(isBlackMarket);
        LogEvent(isBlackMarket ? UBSEventKeyName::blackmarket_in : UBSEventKeyName::shop_in, /*value=*/1.f);
        if (!isBlackMarket) return ReflashShop(page.offers);
        // The black market's offers change, so request them each time. Until the reply arrives, show neither
        // old offers nor the text for an empty list.
        ReflashShop({});
        m_emptyListText->SetVisible(false);
        RequestOffers(type);
        // A step of the tutorial waits until the player opens the black market.
        if (!GuidNewManager::Instance().GetProgressByIndex(Lesson::BlackMarket))
            UI_Guid_Event::OnOnpenFrame(UIDefine::UI_SHOP, "btnBlackMarket");
    }
    // On the black market, the list and its scroll bar end above the countdown.
    void PlaceList(bool isBlackMarket) {
        constexpr int verticalAxis = 1;
        constexpr float y = 2, listHeight = 394, barHeight = 370;  // as in the prefab
        const float countdownHeight = isBlackMarket ? 64 : 0;
        for (auto& [part, height] : {std::pair(m_list, listHeight), {m_scrollbar, barHeight}}) {
            part->SetY(y + countdownHeight / 2);
            part->Widget()->SetSize(verticalAxis, height - countdownHeight);
        }
    }
    static void HighlightTab(Page& page, bool isChosen) {
        page.arrow->SetVisible(isChosen);
        page.effect->SetVisible(isChosen);
        page.tween->Play(isChosen);
        page.label->SetColor(isChosen ? Colour{1, 1, 1, 1} : Colour{0.6784314f, 0.8862745f, 1, 1});
    }

    // Shows these offers. The selected one stays selected, so that the player can buy another lot of it. If
    // it is gone, selects the first.
    void ReflashShop(const ShopPropData& offers) {
        HideMarker();
        auto& items = offers.m_itemdata;
        size_t selected = 0;
        for (size_t i = 0; i < items.size(); ++i)
            if (items[i].marketID == m_curChooseID) selected = i;
        // If another offer replaces the selected one, ignore taps that were meant for the old one.
        constexpr double ignoreTapsFor = 0.3;  // in seconds
        if (items.empty() || items[selected].marketID != m_curChooseID)
            KXGUI::EventTriggerListener::ResetForReuse(*m_info->gameObject(), ignoreTapsFor);
        m_info->SetVisible(!items.empty());
        m_emptyListText->SetVisible(items.empty());
        m_grid->EnsureSize<ShopItemUIComponent>(static_cast<int>(items.size()));
        for (size_t i = 0; i < items.size(); ++i)
            m_grid->GetChild<ShopItemUIComponent>(static_cast<int>(i))
                ->setItemData(items[i], /*isSelected=*/i == selected);
        if (selected == 0) m_grid->Widget()->SetAnchoredPosition({0, 0});  // scrolls to the selected offer
        m_refreshCost->SetText(offers.m_reflashCost);
    }

    void chooseItem(int64_t id, Weak<Platform::Transform> cell) {
        m_curChooseID = id;
        if (auto* item = ShopHelper::getShopDataByID(PageOf(m_curType).offers, id))
            m_info->setPanel(*item, m_curType);
        auto marker = m_marker->gameObject();
        marker->SetParent(cell->Owner().Get());
        marker->SetSiblingIndex(0);
        marker->GetRect()->SetAnchoredPosition({0, 0});
        m_marker->SetVisible(true);
    }
    void HideMarker() {
        m_marker->SetVisible(false);
        // The marker is a child of the selected cell, which may soon be destroyed.
        m_marker->gameObject()->SetParent(m_content->gameObject().Get());
    }

    // When to request the black market's offers again. ServerClock can be some seconds wrong, so the request
    // is sent a little after the offers change. If the reply still has the old offers, the next request
    // follows after a minute.
    static int64_t NextRequestTime(const ShopPropData& offers) {
        constexpr int64_t tolerance = 2000, retryDelay = 60'000;  // in milliseconds
        int64_t due = offers.m_NextReflashTime + tolerance, now = ServerClock::UniversalMillis();
        return due > now ? due : now + retryDelay;
    }
    void OnOffers(const std::shared_ptr<const MarketResponse>& reply) {
        if (reply->category() != COMMON && reply->category() != BLACK) return;
        auto type = reply->category() == BLACK ? ShopType::BlackMarket : ShopType::Prop;
        auto& offers = PageOf(type).offers;
        offers = ShopHelper::getShopData(*reply);
        if (type == ShopType::BlackMarket) m_nextRequest = NextRequestTime(offers);
        if (type == m_curType) ReflashShop(offers);
    }

    // Called when any shop window has requested a purchase: market_count lots, which are prop_count props.
    // OnBuyCallback() gets the reply.
    void OnRequestCallback(int64_t marketID, int32_t market_count, int32_t prop_count, ShopType type) {
        request_ID = marketID;
        request_Market_Count = market_count;
        total_prop_count = prop_count;
        request_Type = type;
    }
    void OnBuyCallback(const std::shared_ptr<const MarkeBuyResponse>& reply) {
        if (m_curType != request_Type) return;  // requested by another shop, or the player has switched pages
        request_Type = ShopType::None;
        if (HasFailed(*reply)) {
            PopUpManager::OpenNormalOnePop("shop_rmb_no");
            return RequestOffers(m_curType);
        }
        auto* item = ShopHelper::getShopDataByID(PageOf(m_curType).offers, request_ID);
        if (!item) return;
        ShopHelper::DeductPrice(*item, request_Market_Count);
        PopUpManager::OpenNormalOnePop("shop_rmb_ok");
        if (auto player = GlobalInfo::MY_PLAYER_INFO(); player && item->m_prop)
            player->AddSingleBagInfo(item->m_prop->id, total_prop_count);
        if (item->m_limitNumber > 0) item->m_limitNumber -= request_Market_Count;  // negative: no limit
        if (m_curChooseID == request_ID) m_info->setPanel(*item, m_curType);

        // On the black market, each purchase is logged and the offers are requested again. For permanent
        // offers this only happens when one is sold out.
        bool isBlackMarket = m_curType == ShopType::BlackMarket, isSoldOut = item->m_limitNumber == 0;
        if (!isBlackMarket && !isSoldOut) return;
        LogEvent(isBlackMarket ? UBSEventKeyName::blackmarket_buy : UBSEventKeyName::shop_buy, /*value=*/{},
                 UBSParams{{UBSParamKeyName::ContentID, request_ID},
                           {UBSParamKeyName::NumItems, request_Market_Count}});
        RequestOffers(m_curType);
    }

    // The player pays for new offers on the black market. OnRefreshed() gets the reply.
    void BtnReflash() {
        if (!m_nextRequest) return;  // the offers haven't arrived yet
        LogEvent(UBSEventKeyName::blackmarket_refresh, /*value=*/1.f);
        auto player = GlobalInfo::MY_PLAYER_INFO();
        if (!player || player->Cash() < PageOf(ShopType::BlackMarket).offers.m_reflashCost)
            return PopUpManager::OpenCashBuyError();
        NetWorkEvents::SendMsg(std::make_shared<MarkeFreshRequest>());
    }
    void OnRefreshed(const std::shared_ptr<const MarkeFreshResponse>& reply) {
        if (HasFailed(*reply)) return PopUpManager::OpenNormalOnePop("shop_limite_times");
        auto& offers = PageOf(ShopType::BlackMarket).offers;
        if (auto player = GlobalInfo::MY_PLAYER_INFO()) player->ChangeCash(-offers.m_reflashCost);
        MarketResponse list;
        list.set_category(BLACK);
        *list.mutable_marketblack() = reply->marketblack();
        *list.mutable_marketitems() = reply->marketitems();
        offers = ShopHelper::getShopData(list);
        if (m_curType == ShopType::BlackMarket) ReflashShop(offers);
    }

    void Update() override {
        if (m_curType != ShopType::BlackMarket || !m_nextRequest) return;
        auto millisLeft = std::max<int64_t>(0, m_nextRequest - ServerClock::UniversalMillis());
        m_countdown->SetText(CommonTools::SecondToString(static_cast<double>(millisLeft) / 1000));
        if (millisLeft > 0) return;
        m_nextRequest = 0;
        RequestOffers(m_curType);
    }

    Weak<GameUIComponent> m_content = Make<GameUIComponent>("Panel_down"),
                          m_list = Make<GameUIComponent>("Panel_down:Panel_prop"),
                          m_scrollbar = Make<GameUIComponent>("Panel_down:Scrollbar"),
                          m_emptyListText = Make<GameUIComponent>("nothingTips");
    Weak<GameUIContainer> m_grid = Make<GameUIContainer>("Panel_down:Panel_prop:grid");
    Weak<GameLabel> m_countdown = Make<GameLabel>("Panel_down:downTime"),
                    m_refreshCost = Make<GameLabel>("btn_refresh:Image:Text");
    Weak<GameButton> m_refresh = Make<GameButton>("btn_refresh");
    Weak<ShopInfoUIComponent> m_info = Make<ShopInfoUIComponent>("Panel_down:detail");
    // The effect on the selected cell.
    Weak<GameUIEffect> m_marker = Make<GameUIEffect>("UI_xuanzhong_shangcheng");
    std::vector<Page> m_pages;  // indexed by ShopType
    ShopType m_curType = ShopType::None;
    int64_t m_curChooseID = -1;  // the selected offer
    // When to request the black market's offers again: server time in milliseconds; 0 until they have
    // arrived.
    int64_t m_nextRequest = 0;
    // The requested purchase.
    int64_t request_ID = -1;  // of the offer
    int32_t request_Market_Count = 0, total_prop_count = 0;
    ShopType request_Type = ShopType::None;  // None if there is no request
};
// The last argument creates sample data for a test that opens every window.
REGISTER_WINDOW(ShopUILogic, "UI_store_1.prefab", [] {
    auto offers = std::make_shared<ShopPropData>();
    for (auto* prop : ConfProp::Array())
        offers->m_itemdata.push_back({.marketID = prop->id,
                                      .m_prop = prop,
                                      .m_costType = COST_COIN,
                                      .m_oriPrice = 80,
                                      .m_disPrice = 60,
                                      .m_hasDis = prop->id % 3 == 0,
                                      .m_disCount = 25});
    return Value(std::shared_ptr<const ShopPropData>(offers));
})

}  // namespace
}  // namespace QuarinGame
