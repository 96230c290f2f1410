#include "game/meta/lottery/SlotResultCom.h"

#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "config/tables/PropTables.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "events/game/ShopEvents.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace GameEvents::UIEvents::UI_SLots_Events;
using EngineCoreEvents::AudioEvents::PlayEffectAudio;
using Platform::Bind;

void SlotResultCom::OnInit() {
    m_effect->SetEffectPrefabName("UI_choujiang_jieguo.prefab");  // for special prizes
    m_normalEffect->SetEffectPrefabName("UI_choujiang_jieguo02.prefab");
    m_iconEffect->SetEffectPrefabName("UI_choujiang_jieguo03.prefab");
    m_again_btn->ClickSound = GameCustomAudioKey::shop_buycoin;
    m_again_btn->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) {
        SetVisible(false);
        OnAgain();  // starts another spin
    }));
    m_sure_btn->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) {
        SetVisible(false);
        OnOK();
    }));
}

// The price of another spin, on the button for it.
void SlotResultCom::SetPrice(const std::string& currencyIcon, int32_t cost) {
    m_costType_img->SetSprite(currencyIcon);
    m_costValue_lab->SetText(cost);
}

void SlotResultCom::ShowPrize(const LottoItemProto& prize) {
    PlayEffectAudio(GameCustomAudioKey::lotto_show, {});
    auto* prop = ConfProp::Get(prize.propid());
    m_icon_img->SetSprite(prop ? prop->icon : "");
    m_itemName_lab->SetText(prop ? LocalizeModule::GetString(prop->name) : "");
    m_itemCount_lab->SetText("x" + std::to_string(prize.count()));
    m_effect->SetVisible(prize.special());
    m_normalEffect->SetVisible(!prize.special());
    m_iconEffect->SetVisible(true);
    SetVisible(true);
}

}  // namespace QuarinGame
