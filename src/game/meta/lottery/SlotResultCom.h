#pragma once
#include "ui/windows/BasicWidgets.h"
#include "ui/windows/GameUIEffect.h"

namespace QuarinGame {

// The panel that shows the prize of a spin, with a button for another spin.
class SlotResultCom final : public EngineCore::GameUIComponent {
public:
    void SetPrice(const std::string& currencyIcon, int32_t cost);  // of another spin
    void ShowPrize(const LottoItemProto& prize);

private:
    void OnInit() override;

    EngineCore::Weak<EngineCore::GameImage> m_icon_img = Make<EngineCore::GameImage>("Image:icon"),
                                            m_costType_img = Make<EngineCore::GameImage>("btnAgain:costType");
    EngineCore::Weak<EngineCore::GameLabel> m_itemCount_lab = Make<EngineCore::GameLabel>("Image:icon:Text"),
                                            m_itemName_lab = Make<EngineCore::GameLabel>("Image:icon:name"),
                                            m_costValue_lab =
                                                Make<EngineCore::GameLabel>("btnAgain:costValue");
    EngineCore::Weak<EngineCore::GameButton> m_again_btn = Make<EngineCore::GameButton>("btnAgain"),
                                             m_sure_btn = Make<EngineCore::GameButton>("btnSure");
    // m_effect is for special prizes, m_normalEffect for the others.
    EngineCore::Weak<GameUIEffect> m_effect = Make<GameUIEffect>("Image:UI_choujiang_jieguo"),
                                   m_normalEffect = Make<GameUIEffect>("Image:UI_choujiang_jieguo02"),
                                   m_iconEffect = Make<GameUIEffect>("Image:UI_choujiang_jieguo03");
};

}  // namespace QuarinGame
