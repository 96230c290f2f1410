#include "game/meta/market/ShopInfoUIComponent.h"

#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "config/local/GameConst.h"
#include "config/tables/PropTables.h"
#include "events/AudioEvents.h"

namespace QuarinGame {

using namespace EngineCore;
using Platform::Bind;

void ShopInfoUIComponent::OnInit() {
    // These callbacks run once for a tap, and repeatedly while the button is held.
    m_btnAdd->AddLongClickCallBack(Bind<&ShopInfoUIComponent::btnAddNumber>(this));
    m_btnReduce->AddLongClickCallBack(Bind<&ShopInfoUIComponent::btnReduceNumber>(this));
    m_btnBuy->ClickSound = GameCustomAudioKey::shop_buycoin;  // BuyManager adds the sound of the currency
    m_btnBuy->AddClickCallBack(Bind<&ShopInfoUIComponent::btnBuy>(this));
    m_buyEffect->SetEffectPrefabName("UI_goumai_anniu.prefab");
}

// Shows an offer. It is sold in lots, each of which has m_number identical props.
void ShopInfoUIComponent::setPanel(const ShopItemData& item, ShopType page) {
    m_itemdata = item;
    m_currentType = page;
    m_buyNumber = 1;
    m_buyNumberBox->SetVisible(page == ShopType::Prop);  // on the black market, players buy one lot at a time
    if (item.m_prop) {
        m_icon->SetSprite(item.m_prop->icon);
        m_title->SetText(LocalizeModule::GetString(item.m_prop->name));
        m_description->SetText(LocalizeModule::GetString(item.m_prop->description));
    }
    m_propsInLot->SetText(item.m_number >= 2 ? "x" + std::to_string(item.m_number) : "");
    m_costIcon->SetSprite(ShopHelper::CurrencyIcon(item.m_costType));
    m_discountBox->SetVisible(item.m_hasDis);
    m_discountText->SetText(item.DiscountText());
    m_originalPriceBox->SetVisible(item.m_hasDis);
    m_originalPrice->SetText(item.m_oriPrice);
    m_remainingLotsBox->SetVisible(item.m_limitNumber >= 0);
    m_remainingLots->SetText(item.m_limitNumber);
    ShowNumber();
}

bool ShopInfoUIComponent::CanAdd() const {
    return m_buyNumber < CommonData::SHOPMAXBUY &&
           (m_itemdata.m_limitNumber < 0 || m_buyNumber < m_itemdata.m_limitNumber);
}
void ShopInfoUIComponent::btnAddNumber() {
    ChangeNumber(1);
    if (!CanAdd()) m_btnAdd->CancelLongClick();  // otherwise a held button would repeat the sound
}
void ShopInfoUIComponent::ChangeNumber(int32_t by) {
    EngineCoreEvents::AudioEvents::PlayEffectAudio(GameCustomAudioKey::shop_add, {});
    bool canChange = by > 0 ? CanAdd() : m_buyNumber > 1;
    if (!canChange) return;
    m_buyNumber += by;
    ShowNumber();
}
void ShopInfoUIComponent::ShowNumber() {
    m_number->SetText(m_buyNumber);  // the label with the number of lots
    m_price->SetText(m_itemdata.Price() * m_buyNumber);
    m_btnReduce->SetGrayAndUnClick(/*enabled=*/m_buyNumber > 1);  // false makes it grey
    m_btnAdd->SetGrayAndUnClick(/*enabled=*/CanAdd());
}

void ShopInfoUIComponent::btnBuy() {
    // The client only checks whether the player can pay for one lot. The server checks the total price.
    BuyManager::Instance().ShopBuy(*this, m_itemdata.marketID, m_buyNumber, m_itemdata.m_number,
                                   m_currentType, m_itemdata.Price(), m_itemdata.m_costType);
}

}  // namespace QuarinGame
