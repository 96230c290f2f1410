#include <algorithm>

#include "client/player/PlayerInfo.h"
#include "client/services/PlayerBag.h"
#include "client/services/PopUpManager.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/PropTables.h"
#include "engine/kernel/AudioModule.h"
#include "events/game/BagEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/ShopEvents.h"
#include "events/game/SkillEvents.h"
#include "game/common/BuyManager.h"
#include "game/meta/market/ShopHelper.h"
#include "game/search/GameSkillManager.h"
#include "net/Replies.h"
#include "ui/windows/GameUIEffect.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace GameEvents;
using Platform::Bind;

namespace {

// The coin shop sells coins for cash, the game's other currency. The energy shop ("Vit") sells meals, which
// give the energy that searches for hidden objects cost. For players who lack energy, it has a fast-buy mode:
// it then only offers single meals at full price, and uses each as soon as it is bought.

// An offer of one of these shops. Each purchase is for one lot, which has m_number identical props (items).
// If a meal is in the bag already, the player can use it here instead of buying one. Offers that can only be
// bought a limited number of times have a buy button of their own, m_buyLimited.
class ShopNormalItemUIComponent final : public GameUIComponent {
public:
    void setData(const ShopItemData& item, ShopType shop, int index, bool is_fast_buy) {
        m_itemdata = item;
        m_curShopType = shop;
        m_is_fast_buy = is_fast_buy;
        if (item.m_prop) m_icon->SetSprite(item.m_prop->icon);
        for (auto& icon : m_costIcons) icon->SetSprite(ShopHelper::CurrencyIcon(item.m_costType));
        if (shop == ShopType::Vit) {
            constexpr int64_t pizza = 11, hotpot = 12;
            int64_t prop = item.m_prop ? item.m_prop->id : 0;
            m_food_effect->SetEffectPrefabName(prop == pizza    ? "UI_zengjiatili_pisa.prefab"
                                               : prop == hotpot ? "UI_zengjiatili_huoguo.prefab"
                                                                : "UI_zengjiatili_tongyong.prefab");
        } else {
            m_coin_effect->SetEffectPrefabName("UI_jinbi_goumai0" + std::to_string(index + 1) + ".prefab");
        }
        SwitchButton();
    }

private:
    void OnInit() override {
        auto buy = Bind(this, [this](const Weak<SceneObject>&) {
            BuyManager::Instance().ShopBuy(*this, m_itemdata.marketID, /*lots=*/1, m_itemdata.m_number,
                                           m_curShopType, m_itemdata.Price(), m_itemdata.m_costType);
        });
        m_buy->ClickSound = "";  // BuyManager plays the sound of the currency
        m_buy->AddClickCallBack(buy);
        m_buyLimited->ClickSound = "";
        m_buyLimited->AddClickCallBack(buy);
        m_use->ClickSound = "";  // the meal's skill plays a sound
        m_use->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) { Use(); }));
    }
    void OnShow(const Value&) override {
        WhileShown(BuyEvent::OnShopReq,
                   Bind(this, [this](int64_t id, int32_t /*lots*/, int32_t /*props in all*/, ShopType shop) {
                       // A shop has requested a purchase. Remember whether it is for this offer.
                       m_isRequested = id == m_itemdata.marketID && shop == m_curShopType;
                   }));
        WhileShown(BuyEvent::OnShopRes, Bind<&ShopNormalItemUIComponent::OnBought>(this));
        WhileShown(Skill_Event::OnSkillFinish, Bind<&ShopNormalItemUIComponent::OneUseReqCallback>(this));
        // Raised when a prop's count in the bag has changed: another offer may have sold the same meal.
        WhileShown(UIEvents::UI_Bag_Event::OnPropCost, Bind(this, [this](int64_t) { SwitchButton(); }));
    }

    // Uses one meal: starts its skill, which adds energy. OneUseReqCallback() gets the result.
    void Use() const { GameSkillManager::Instance().OnStartSkill(m_itemdata.m_prop->id, 1); }
    int32_t CountInBag() const { return m_itemdata.m_prop ? PlayerBag::Count(m_itemdata.m_prop->id) : 0; }

    // Shows a button that uses a meal, or one that buys. Packs and discounted meals always get the latter.
    void SwitchButton() {
        bool isFood = m_curShopType == ShopType::Vit;
        bool isSingleFullPriceMeal = isFood && m_itemdata.IsSingleAtFullPrice();
        bool offersUse = CountInBag() > 0 && isSingleFullPriceMeal;
        bool isLimited = m_itemdata.m_limitNumber >= 0;  // purchases left, of m_maxNumber; -1: no limit
        m_use->SetVisible(offersUse);
        m_buy->SetVisible(!offersUse && !isLimited);
        m_buyLimited->SetVisible(!offersUse && isLimited);
        m_discountBox->SetVisible(!offersUse && m_itemdata.m_hasDis);
        m_originalPriceBox->SetVisible(!offersUse && m_itemdata.m_hasDis);
        m_discountText->SetText(m_itemdata.DiscountText());
        m_originalPrice->SetText(m_itemdata.m_oriPrice);
        for (auto& price : m_prices) price->SetText(m_itemdata.Price());
        int32_t count = offersUse ? CountInBag() : m_itemdata.m_number;
        m_countText->SetText(!offersUse && isSingleFullPriceMeal ? "" : "x" + std::to_string(count));
        m_buyLimited->SetGrayAndUnClick(/*enabled=*/m_itemdata.m_limitNumber > 0);  // false makes it grey
        m_limitText->SetText("(" + std::to_string(m_itemdata.m_limitNumber) + "/" +
                             std::to_string(m_itemdata.m_maxNumber) + ")");
    }

    void OnBought(const std::shared_ptr<const MarkeBuyResponse>& reply) {
        if (!std::exchange(m_isRequested, false)) return;
        bool isRefused = reply->has_responsestatus();
        if (isRefused) return PopUpManager::OpenNormalOnePop("shop_rmb_no");
        ShopHelper::DeductPrice(m_itemdata, /*lots=*/1);  // bought coins arrive with the next player info
        PopUpManager::OpenNormalOnePop("shop_rmb_ok");
        if (m_itemdata.m_limitNumber > 0) --m_itemdata.m_limitNumber;
        auto player = GlobalInfo::MY_PLAYER_INFO();
        if (m_curShopType == ShopType::Vit && m_itemdata.m_prop && player) {
            player->AddSingleBagInfo(m_itemdata.m_prop->id, m_itemdata.m_number);
            UIEvents::UI_Bag_Event::OnPropCost(m_itemdata.m_prop->id);
            if (m_is_fast_buy) Use();
        }
        SwitchButton();
    }
    // Called when the server has confirmed that a prop was used. The shop can have two offers of this prop, a
    // single one and a pack, and both get the call. Only the single one removes the prop from the bag, so
    // that it isn't removed twice.
    void OneUseReqCallback(int64_t prop) {
        if (!m_itemdata.m_prop || prop != m_itemdata.m_prop->id || m_itemdata.m_number != 1) return;
        if (auto player = GlobalInfo::MY_PLAYER_INFO()) player->RemoveOneProp(prop);
        UIEvents::UI_Bag_Event::OnPropCost(prop);
        SwitchButton();
    }

    Weak<GameImage> m_icon = Make<GameImage>("icon");
    Weak<GameUIEffect> m_food_effect = Make<GameUIEffect>("icon:UI_zengjiatili"),
                       m_coin_effect = Make<GameUIEffect>("UI_jinbi_goumai01");
    Weak<GameLabel> m_countText = Make<GameLabel>("icon:count"),
                    m_discountText = Make<GameLabel>("icon:Image_label:Text"),
                    m_originalPrice = Make<GameLabel>("icon:Image_original:Text_number"),
                    m_limitText = Make<GameLabel>("limitedbuy:Text (1)");
    Weak<GameUIComponent> m_discountBox = Make<GameUIComponent>("icon:Image_label"),
                          m_originalPriceBox = Make<GameUIComponent>("icon:Image_original");
    Weak<GameButton> m_use = Make<GameButton>("btnUse"), m_buy = Make<GameButton>("btnbuy"),
                     m_buyLimited = Make<GameButton>("limitedbuy");
    std::vector<Weak<GameImage>> m_costIcons{Make<GameImage>("btnbuy:Image_cash"),
                                             Make<GameImage>("limitedbuy:Image_cash")};
    std::vector<Weak<GameLabel>> m_prices{Make<GameLabel>("btnbuy:Text_cost"),
                                          Make<GameLabel>("limitedbuy:Text_cost")};
    ShopItemData m_itemdata;
    ShopType m_curShopType = ShopType::None;
    bool m_is_fast_buy = false;
    bool m_isRequested = false;  // the last purchase request was for this offer
};

// The coin shop, and the base class of the energy shop.
class ShopCashUILogic : public UILogicBase {
protected:
    ShopCashUILogic(Category category, ShopType shop) : m_category(category), shopType(shop) {}

public:
    ShopCashUILogic() : ShopCashUILogic(CASH, ShopType::Coin) {}  // CASH: packs of coins, paid in cash

private:
    void OnInit() override {
        StaysOpenAfterOutage = false;  // closes if the connection was lost
        auto close = Make<GameButton>("Button_close");
        close->ClickSound = EngineCommonAudioKey::Close_Window;
        close->AddClickCallBack(Bind<&ShopCashUILogic::CloseFrame>(this));
    }
    // The parameter turns the fast-buy mode on or off. Without one, the mode of the last time stays.
    void OnShow(const Value& param) override {
        if (!param.IsNone()) is_fast_buy = param.Bool();
        Replies::ListenWhileShown<&ShopCashUILogic::OnResponse>(this);
        auto request = std::make_shared<MarketRequest>();
        request->set_category(m_category);
        NetWorkEvents::SendAsyncMsg(request);
    }
    void OnHide() override { m_grid_com->Clear(); }
    void OnResponse(const std::shared_ptr<const MarketResponse>& reply) {
        if (reply->category() == m_category) InitData(ShopHelper::getShopData(*reply));
    }
    void InitData(ShopPropData propdata) {
        auto& items = propdata.m_itemdata;
        if (is_fast_buy) std::erase_if(items, [](auto& item) { return !item.IsSingleAtFullPrice(); });
        m_grid_com->EnsureSize<ShopNormalItemUIComponent>(static_cast<int>(items.size()));
        for (int i = 0; i < static_cast<int>(items.size()); ++i) {
            auto cell = m_grid_com->GetChild<ShopNormalItemUIComponent>(i);
            cell->setData(items[i], shopType, i, is_fast_buy);
            cell->SetVisible(true);
        }
    }

    Weak<GameUIContainer> m_grid_com = Make<GameUIContainer>("Panel:Panel_prop:grid");
    const Category m_category;  // which offers to request from the server
    const ShopType shopType;
    bool is_fast_buy = false;
};
REGISTER_WINDOW(ShopCashUILogic, "UI_store_coin.prefab")

class ShopEnergyUILogic final : public ShopCashUILogic {
public:
    ShopEnergyUILogic() : ShopCashUILogic(VIT, ShopType::Vit) {}
};
REGISTER_WINDOW(ShopEnergyUILogic, "UI_store_energy.prefab")

}  // namespace
}  // namespace QuarinGame
