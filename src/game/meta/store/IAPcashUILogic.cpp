#include "client/services/BaseViewComponet.h"
#include "client/services/LocalizeModule.h"
#include "config/tables/ShopTables.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "events/game/ShopEvents.h"
#include "game/meta/store/GameIAPModule.h"
#include "platform/system/Format.h"
#include "ui/windows/GameUIEffect.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace GameEvents;
using Platform::Bind;

namespace {

// An offer: a number of diamonds ("cash" in names) for real money. IAP: in-app purchase.
class IAPcashItemUIView final : public GameUIComponent {
public:
    void Refresh(const ConfCharge& itemdata, int index) {
        m_itemdata = &itemdata;
        m_icon->SetSprite(itemdata.icon);
        m_badge->SetVisible(!itemdata.discountIcon.empty());  // recommends the offer; shows no discount
        if (!itemdata.discountIcon.empty()) m_badge->SetSprite(itemdata.discountIcon);
        // For 300 diamonds with a bonus of 30, the offer shows "x330", the original 300, and the bonus as a
        // discount: 30 of 330 are free, so "-9.1%".
        m_countText->SetText("x" + std::to_string(itemdata.cashCount + itemdata.addCount));
        bool hasBonus = itemdata.addCount >= 1;
        m_discount->SetVisible(hasBonus);
        m_originalCount->SetVisible(hasBonus);
        float discountPercent = 100.f * itemdata.addCount / (itemdata.addCount + itemdata.cashCount);
        m_discountText->SetText(Platform::Format("-{0:N1}%", {discountPercent}));
        m_originalCountText->SetText(itemdata.cashCount);
        // `desc` is the language key of the product's name. The store uses the translated name as the id.
        m_price->SetText(IAPEvents::Sys_GetPriceEvent(LocalizeModule::GetString(itemdata.desc)));
        // Each offer has its own effect, so that they twinkle one after the other.
        m_effect->SetEffectPrefabName("UI_chaopiao_0" + std::to_string(index + 1) + ".prefab");
    }

private:
    void OnInit() override {
        // Unlike Sys_GetPriceEvent, Sys_BuyProductEvent takes the language key of the name.
        m_buy->AddClickCallBack(Bind(
            this, [this](const Weak<SceneObject>&) { IAPEvents::Sys_BuyProductEvent(m_itemdata->desc); }));
    }

    Weak<GameImage> m_icon = Make<GameImage>("icon"), m_badge = Make<GameImage>("Image_label (1)");
    Weak<GameLabel> m_countText = Make<GameLabel>("count"),
                    m_discountText = Make<GameLabel>("Image_label:Text"),
                    m_originalCountText = Make<GameLabel>("Image_original:Text_number"),
                    m_price = Make<GameLabel>("Text_cost");
    Weak<GameUIComponent> m_discount = Make<GameUIComponent>("Image_label"),
                          m_originalCount = Make<GameUIComponent>("Image_original");
    Weak<GameButton> m_buy = Make<GameButton>("btnbuy");
    Weak<GameUIEffect> m_effect = Make<GameUIEffect>("UI_chaopiao");
    const ConfCharge* m_itemdata = nullptr;
};

class IAPcashUILogic;

// The list of offers.
class IAPcashUIView final : public BaseViewComponet<IAPcashUILogic> {
    void OnInit() override { m_title_txt->SetText(LocalizeModule::GetString("propname_22")); }  // "Diamonds"
    void OnShow(const Value&) override {
        auto goods = IAPhelper::GetGoods();
        m_grid->EnsureSize<IAPcashItemUIView>(static_cast<int>(goods.size()));
        for (int i = 0; i < static_cast<int>(goods.size()); ++i)
            m_grid->GetChild<IAPcashItemUIView>(i)->Refresh(*goods[i], i);
    }

    Weak<GameLabel> m_title_txt = Make<GameLabel>("Panel:Image:Text");
    Weak<GameUIContainer> m_grid = Make<GameUIContainer>("Panel:Panel_prop:grid");
};

// The store's window.
class IAPcashUILogic final : public BaseViewComponetLogic {
    void OnInit() override {
        StaysOpenAfterOutage = false;  // closes if the connection was lost
        auto close = Make<GameButton>("Button_close");
        close->ClickSound = EngineCommonAudioKey::Close_Window;
        close->AddClickCallBack(Bind<&IAPcashUILogic::CloseFrame>(this));
    }

    Weak<IAPcashUIView> m_view = Make<IAPcashUIView>("UI_store_cash");
};
REGISTER_WINDOW(IAPcashUILogic, "UI_store_cash.prefab")

}  // namespace
}  // namespace QuarinGame
