#pragma once
#include "game/meta/bag/BagUseDialog.h"
#include "ui/windows/BasicWidgets.h"

namespace QuarinGame {

// Panel of the bag window that describes the selected stack, with buttons to sell or use it.
class UIBagPropInfo final : public EngineCore::GameUIComponent {
public:
    void setInfoData(const PropData& stack);
    void setNoInfoData();  // for an empty page: shows a button that opens the market
    // Shows or hides all buttons. The page of recently received props has none.
    void RecentlyInfoEnable(bool enable) { m_miaoShu->SetVisible(enable); }

private:
    template <class T>
    using Weak = EngineCore::Weak<T>;
    using GameButton = EngineCore::GameButton;
    using GameLabel = EngineCore::GameLabel;
    using Component = EngineCore::GameUIComponent;

    void OnInit() override;
    void OnHide() override { m_currentInfo_enum = PropInfoTypeEnum::None; }
    void SetSingleButton(PropInfoTypeEnum action);  // None hides the button
    void OpenDialog(PropInfoTypeEnum action);

    Weak<EngineCore::GameImage> m_Icon_img = Make<EngineCore::GameImage>("Image:icon");
    Weak<GameLabel> m_Title_lab = Make<GameLabel>("Image:title"), m_Sum_lab = Make<GameLabel>("Image:sum"),
                    m_Content_lab = Make<GameLabel>("Image:content"),
                    m_Money_lab = Make<GameLabel>("miaosu:saleUse:labMoney");
    Weak<Component> m_MsgNode_obj = Make<Component>("Image"),   // picture and texts of the stack
        m_miaoShu = Make<Component>("miaosu"),                  // price and buttons
        m_SaleUseNode_obj = Make<Component>("miaosu:saleUse"),  // price
        m_NoSaleTip_lab = Make<Component>("miaosu:noSaleTips"), m_ShopTips_lab = Make<Component>("shopTip");
    Weak<GameButton> m_MultiFunc_btn = Make<GameButton>("miaosu:btnMultiFunc"),
                     m_Sale_btn = Make<GameButton>("miaosu:btnSale"),
                     m_Use_btn = Make<GameButton>("miaosu:btnUse");
    // What m_MultiFunc_btn does. It is shown if there is only one possible action.
    PropInfoTypeEnum m_currentInfo_enum = PropInfoTypeEnum::None;
    PropData m_curPropData;
};

}  // namespace QuarinGame
