#pragma once
#include "game/meta/bag/BagUseDialog.h"
#include "ui/windows/BasicWidgets.h"

namespace QuarinGame {

// Describes the selected stack, with buttons to sell or use it.
class UIBagPropInfo final : public EngineCore::GameUIComponent {
public:
    void setInfoData(const PropData& stack);
    void setNoInfoData();  // for an empty page: shows a button to the market
    void RecentlyInfoEnable(bool enable) { m_miaoShu->SetVisible(enable); }  // shows or hides the buttons

private:
    template <class T>
    using Weak = EngineCore::Weak<T>;
    using GameButton = EngineCore::GameButton;
    using GameLabel = EngineCore::GameLabel;
    using Component = EngineCore::GameUIComponent;

    void OnInit() override;
    void OnHide() override { m_currentInfo_enum = PropInfoTypeEnum::None; }
    void SetSingleButton(PropInfoTypeEnum single);
    void OpenDialog(PropInfoTypeEnum what);

    Weak<EngineCore::GameImage> m_Icon_img = Make<EngineCore::GameImage>("Image:icon");
    Weak<GameLabel> m_Title_lab = Make<GameLabel>("Image:title"), m_Sum_lab = Make<GameLabel>("Image:sum"),
                    m_Content_lab = Make<GameLabel>("Image:content"),
                    m_Money_lab = Make<GameLabel>("miaosu:saleUse:labMoney");
    Weak<Component> m_MsgNode_obj = Make<Component>("Image"), m_miaoShu = Make<Component>("miaosu"),
                    m_SaleUseNode_obj = Make<Component>("miaosu:saleUse"),
                    m_NoSaleTip_lab = Make<Component>("miaosu:noSaleTips"),
                    m_ShopTips_lab = Make<Component>("shopTip");
    Weak<GameButton> m_MultiFunc_btn = Make<GameButton>("miaosu:btnMultiFunc"),
                     m_Sale_btn = Make<GameButton>("miaosu:btnSale"),
                     m_Use_btn = Make<GameButton>("miaosu:btnUse");
    PropInfoTypeEnum m_currentInfo_enum = PropInfoTypeEnum::None;  // what the single button does
    PropData m_curPropData;
};

}  // namespace QuarinGame
