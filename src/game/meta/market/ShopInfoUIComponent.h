#pragma once
#include "game/common/BuyManager.h"
#include "game/meta/market/ShopHelper.h"
#include "ui/windows/BasicWidgets.h"
#include "ui/windows/GameUIEffect.h"

namespace QuarinGame {

// The panel of the market window with details of the selected offer and the buy button. Offers are sold in
// lots of identical items ("props"). The player chooses the number of lots with a plus and a minus button.
class ShopInfoUIComponent final : public EngineCore::GameUIComponent {
public:
    void setPanel(const ShopItemData& item, ShopType page);  // page: the window's tab with the offer

private:
    template <class T>
    using Weak = EngineCore::Weak<T>;
    using GameButton = EngineCore::GameButton;
    using GameImage = EngineCore::GameImage;
    using GameLabel = EngineCore::GameLabel;
    using Component = EngineCore::GameUIComponent;

    void OnInit() override;
    // Otherwise, a held plus button could add lots to the next offer. Minus can't: each starts with one.
    void OnHide() override { m_btnAdd->CancelLongClick(); }
    // Called when the plus, minus or buy button is tapped; for plus and minus, also repeatedly while held.
    void btnAddNumber();
    void btnReduceNumber() { ChangeNumber(-1); }
    void btnBuy();
    void ChangeNumber(int32_t by);  // +1 or -1 lot; keeps the number within its limits
    bool CanAdd() const;
    void ShowNumber();  // shows m_buyNumber in m_number, and the total price in m_price

    Weak<GameImage> m_icon = Make<GameImage>("Image:icon"),
                    m_costIcon = Make<GameImage>("btn_buy:Image:Image");
    // m_remainingLots tells how many lots of this offer the player may still buy.
    Weak<GameLabel> m_propsInLot = Make<GameLabel>("Image:sum"), m_title = Make<GameLabel>("Image:title"),
                    m_description = Make<GameLabel>("Image:content"),
                    m_number = Make<GameLabel>("Imagenumber:Text"),
                    m_remainingLots = Make<GameLabel>("income:number"),
                    m_price = Make<GameLabel>("btn_buy:Image:Text"),
                    m_discountText = Make<GameLabel>("Image:Image:Text"),
                    m_originalPrice = Make<GameLabel>("original:Text_number");  // of one lot
    Weak<Component> m_buyNumberBox = Make<Component>("Imagenumber"),
                    m_remainingLotsBox = Make<Component>("income"),
                    m_discountBox = Make<Component>("Image:Image"),
                    m_originalPriceBox = Make<Component>("original");
    Weak<GameButton> m_btnReduce = Make<GameButton>("Imagenumber:btnReduce"),
                     m_btnAdd = Make<GameButton>("Imagenumber:btnAdd"),
                     m_btnBuy = Make<GameButton>("btn_buy");
    Weak<GameUIEffect> m_buyEffect = Make<GameUIEffect>("UI_goumai_anniu");
    ShopItemData m_itemdata;
    ShopType m_currentType = ShopType::None;  // the page
    int32_t m_buyNumber = 1;                  // number of lots to buy
};

}  // namespace QuarinGame
