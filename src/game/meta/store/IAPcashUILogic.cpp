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

// An offer: an amount of cash, the game's diamonds, with its price in real money.
class IAPcashItemUIView final : public GameUIComponent {
public:
    void Refresh(const ConfCharge& itemdata, int index) {
        m_itemdata = &itemdata;
        m_icon->SetSprite(itemdata.icon);
        m_badge->SetVisible(!itemdata.discountIcon.empty());
        if (!itemdata.discountIcon.empty()) m_badge->SetSprite(itemdata.discountIcon);
        m_countText->SetText("x" + std::to_string(itemdata.cashCount + itemdata.addCount));
        // A bonus is shown as a discount: 300 and 30 extra are 330, of which 30 are free: "-9.1%".
        bool hasBonus = itemdata.addCount >= 1;
        m_bonus->SetVisible(hasBonus);
        m_withoutBonus->SetVisible(hasBonus);
        float discountPercent = 100.f * itemdata.addCount / (itemdata.addCount + itemdata.cashCount);
        m_bonusText->SetText(Platform::Format("-{0:N1}%", {discountPercent}));
        m_withoutBonusText->SetText(itemdata.cashCount);
        // `desc` is the language key of the name. The translated name is the product's id in the store.
        m_price->SetText(IAPEvents::Sys_GetPriceEvent(LocalizeModule::GetString(itemdata.desc)));
        m_effect->SetEffectPrefabName("UI_chaopiao_0" + std::to_string(index + 1) + ".prefab");
    }

private:
    void OnInit() override {
        // Unlike Sys_GetPriceEvent, this event takes the language key of the name, and translates it itself.
        m_buy->AddClickCallBack(Bind(
            this, [this](const Weak<SceneObject>&) { IAPEvents::Sys_BuyProductEvent(m_itemdata->desc); }));
    }

    Weak<GameImage> m_icon = Make<GameImage>("icon"), m_badge = Make<GameImage>("Image_label (1)");
    Weak<GameLabel> m_countText = Make<GameLabel>("count"), m_bonusText = Make<GameLabel>("Image_label:Text"),
                    m_withoutBonusText = Make<GameLabel>("Image_original:Text_number"),
                    m_price = Make<GameLabel>("Text_cost");
    Weak<GameUIComponent> m_bonus = Make<GameUIComponent>("Image_label"),
                          m_withoutBonus = Make<GameUIComponent>("Image_original");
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

// The cash store: a window that sells cash for real money.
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
