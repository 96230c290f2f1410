#pragma once
#include <cstdint>
#include <memory>

#include "client/player/PlayerInfo.h"
#include "events/game/GameStatus.h"
#include "game/search/FindWidgets.h"
#include "ui/windows/SpecialWidgets.h"

class MarkeBuyResponse;
class SCMarketItemResponse;
class SCPlayerPropResponse;

namespace QuarinGame {

enum class ShopType;
struct ConfProp;
struct ConfSkill;

// Widgets of the search, a game in which the player looks for hidden objects. Props and the player's officers
// have skills that help. After its use, a skill cools down, and can't be used meanwhile.
namespace SearchDisplay {

// The button that uses a prop. If the player has run out of the prop, a press requests an offer to buy it.
class UseableItem final : public GameUIComponent {
public:
    SafeAction<int64_t /*prop*/> OnRequestBuyPropInfoEvent;

    void SetData(int64_t id);
    int64_t ItemID() const { return m_propId; }
    void BtnPropItem();  // presses the button
    void SetEnableItem(bool enable) { m_btnItem->SetEnable(enable); }

private:
    void OnInit() override;
    void OnShow(const Value&) override;
    // carryId is the prop or the officer that has the skill.
    void OnSkillFinish(int64_t carryId);                 // The server has accepted the use of the skill.
    void OnSkillCDOver(int64_t carryId);                 // The skill has cooled down.
    static bool IsFunctionProp(const ConfSkill& skill);  // whether it finds or shows hidden objects
    // Whether the cool-down of another prop, with the skill `usedSkill`, blocks this button.
    bool IsBlockedBy(const ConfSkill& usedSkill) const;
    void ShowStock();

    Weak<GameButton> m_btnItem = Make<GameButton>("Button_3");
    Weak<GameImage> m_imgItem = Make<GameImage>("Button_3:icon");
    Weak<GameLabel> m_lbRemain = Make<GameLabel>("Button_3:Image:Text");
    Weak<GameUIEffect> m_effect = Make<GameUIEffect>("Button_3:UI_xunzhao");  // plays when the prop is used
    Weak<GameFilledImage> m_fillImage = Make<GameFilledImage>("Button_3:FillImage");  // shows the cool-down
    int64_t m_propId = 0;
    const ConfSkill* m_confSKill = nullptr;  // the prop's skill; null if it has none
    int64_t m_blockingPropId = 0;            // the prop whose cool-down blocks this button; 0 without one
};

// The skill icon of an officer who helps in this search. It turns grey when the skill is used.
class HeroItem final : public GameUIComponent {
public:
    void SetData(const PlayerInfo::Officer& officer);

private:
    void OnShow(const Value&) override;
    void OnSkillFinish(int64_t carryId);  // The officer or the prop with this id has used its skill.

    Weak<GameImage> m_icon = Make<GameImage>("icon");
    PlayerInfo::Officer m_officerInfo;
};

// The panel that sells a prop. The player chooses how many they buy. The search is paused meanwhile.
class GameInternalShopComponent final : public GameUIComponent {
public:
    SafeAction<int64_t /*prop*/> OnBoughtEvent;

    void SetBuyItemInfo(const std::shared_ptr<const SCMarketItemResponse>& marketItemInfo);

private:
    void OnInit() override;
    void OnShow(const Value&) override;
    void RefreshUI(const ConfProp& prop);
    void SetCurrentBuyNum(int32_t count);
    void OnBtnAddBuyNumberClick();
    void OnBtnMinusBuyNumberClick();
    int32_t Cost() const;  // the price of one prop, with the discount
    void OnBtnBuyClick();
    // Called for all purchases, also those in other windows. Only marketID, the id of the offer, is used.
    void OnRequested(int64_t marketID, int32_t, int32_t, ShopType);
    void OnBuyPropResponse(std::shared_ptr<const MarkeBuyResponse> reply);
    // Called when the server has sent the contents of the player's bag.
    void OnBag(const std::shared_ptr<const SCPlayerPropResponse>& reply);
    void Close();

    Weak<GameImage> m_imgItemIcon = Make<GameImage>("Image:icon"),
                    m_imgDiscountFlag = Make<GameImage>("Image:Image"),
                    m_imgMoneyTypeIcon = Make<GameImage>("btn_buy:Image:Image");
    Weak<GameLabel> m_lbItemName = Make<GameLabel>("Image:title"),
                    m_lbItemDesc = Make<GameLabel>("Image:content"),
                    m_lbOriginPrice = Make<GameLabel>("Text:Text_number"),
                    m_lbBuyNum = Make<GameLabel>("Imagenumber:Text"),
                    m_lbBuyMaxLimit = Make<GameLabel>("Imagenumber:income:number"),
                    m_lbDiscount = Make<GameLabel>("Image:Image:Text"),
                    m_lbTotalPriceAfterDiscount = Make<GameLabel>("btn_buy:Image:Text");
    Weak<GameButton> m_btnAddNum = Make<GameButton>("Imagenumber:btnAdd"),
                     m_btnMinus = Make<GameButton>("Imagenumber:btnReduce"),
                     m_btnBuy = Make<GameButton>("btn_buy"), m_btnClose = Make<GameButton>("btn_quit");
    Weak<GameUIComponent> m_buylimitComponent = Make<GameUIComponent>("Imagenumber:income"),
                          m_originPriceComponent = Make<GameUIComponent>("Text");
    std::shared_ptr<const SCMarketItemResponse> m_itemInfo;
    int32_t m_currentBuyNum = 1, m_buyNumLimit = 0;  // The limit comes with the offer.
    bool m_isBuying = false;                         // The reply to this panel's own purchase is pending.
};

}  // namespace SearchDisplay
}  // namespace QuarinGame
