#include "client/player/PlayerInfo.h"
#include "client/services/Analytics.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/services/PopUpManager.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/PropTables.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "events/UIEvent.h"
#include "events/game/BagEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/SkillEvents.h"
#include "game/meta/bag/BagUseDialog.h"
#include "game/search/GameSkillManager.h"
#include "net/Replies.h"
#include "ui/windows/UIDefine.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using namespace GameEvents;
using Platform::Bind;

void BagUseDialogHelper::EnterBagUseDialog(const BagUseData& data) {
    UIEvent::ShowUIEventWithParam(
        {.UIName = UIDefine::UI_BAGUSE, .Param = std::make_shared<const BagUseData>(data)});
}

namespace {

void PlaySoundEffect(const std::string& key) { AudioEvents::PlayEffectAudio(key, {}); }

// Asks how many props of a stack to use or sell, and stays open until the server has confirmed that.
class BagUseDialogUILogic final : public UILogicBase {
    void OnInit() override {
        StaysOpenAfterOutage = false;  // closes if the connection was lost
        m_addNum_btn->ClickSound = "";
        m_addNum_btn->AddClickCallBack(
            Bind(this, [this](const Weak<SceneObject>&) { StepTo(m_curNum + 1); }));
        m_reduceNum_btn->ClickSound = "";
        m_reduceNum_btn->AddClickCallBack(
            Bind(this, [this](const Weak<SceneObject>&) { StepTo(m_curNum - 1); }));
        m_maxNum_btn->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) {
            if (Stack().prop) setCostInfo(Stack().num);
        }));
        m_yes_btn->ClickSound = "";
        m_yes_btn->AddClickCallBack(Bind<&BagUseDialogUILogic::OnSure>(this));
        m_close_btn->ClickSound = EngineCommonAudioKey::Close_Window;
        m_close_btn->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) { CloseFrame(); }));
    }

    void OnShow(const Value& param) override {
        auto data = param.Shared<BagUseData>();
        // data->prop is a stack of props. If the prop has no table row, there is nothing to show.
        if (!data || !data->prop.prop) return;
        m_bagData = *data;
        WhileShown(Skill_Event::OnSkillFinish, Bind<&BagUseDialogUILogic::OnSkillFinish>(this));
        Replies::ListenWhileShown<&BagUseDialogUILogic::OnSold>(this);
        Replies::ListenWhileShown<&BagUseDialogUILogic::OnGift>(this);
        InitDialog();
    }
    void OnHide() override { m_bagData = {}; }
    const PropData& Stack() const { return m_bagData.prop; }

    void InitDialog() {
        auto& prop = *Stack().prop;
        m_title_lab->SetText(LocalizeModule::GetString(IsSale() ? "bag.sale_prop" : "bag.use_prop"));
        m_yes_btn->SetText(LocalizeModule::GetString(IsSale() ? "bag.sale" : "bag.use"));
        m_icon_img->SetSprite(prop.icon);
        m_propName_lab->SetText(LocalizeModule::GetString(prop.name));
        m_propNum_lab->SetText("x" + std::to_string(Stack().num));
        m_priceNode_lab->SetVisible(IsSale());
        m_getNumNode_lab->SetVisible(IsSale());
        m_propPrice_lab->SetText(prop.SellPrice());
        setCostInfo(1);
    }
    bool IsSale() const { return m_bagData.infoType == PropInfoTypeEnum::Sale; }
    void StepTo(int32_t num) {
        if (num < 1 || num > Stack().num) return;
        PlaySoundEffect(GameCustomAudioKey::bag_soldadd);
        setCostInfo(num);
    }
    void setCostInfo(int32_t num) {  // chooses this number, and shows the income from a sale
        m_curNum = num;
        m_useNum_lab->SetText(num);
        m_getNum_lab->SetText(num * Stack().prop->SellPrice());
    }

    void OnSure() {
        if (!Stack().prop) return;
        IsSale() ? Sell() : Use();
    }
    void Use() {
        auto& prop = *Stack().prop;
        if (prop.type == GiftBoxProp) {
            PlaySoundEffect(GameCustomAudioKey::gift_open);
            auto request = std::make_shared<CSDropReq>();
            request->set_propid(prop.id);
            request->set_count(m_curNum);
            return NetWorkEvents::SendMsg(request);
        }
        PlaySoundEffect(GameCustomAudioKey::item_use);
        // All other usable props have a skill. When the server has applied it, OnSkillFinish() is called.
        if (prop.skillId <= 0) return PopUpManager::OpenNormalOnePop("skill not exits");  // text key (sic)
        GameSkillManager::Instance().OnStartSkill(prop.id, m_curNum);
    }
    void Sell() {
        auto& prop = *Stack().prop;
        PlaySoundEffect(GameCustomAudioKey::item_sold);
        m_income = m_curNum * prop.SellPrice();
        auto request = std::make_shared<PlayerPropSellRequest>();
        auto* sold = request->add_playerprops();
        sold->set_propid(prop.id);
        sold->set_count(m_curNum);
        NetWorkEvents::SendMsg(request);
        LogEvent(UBSEventKeyName::Pror_use, /*value=*/1.f,  // "prop used or sold"
                 UBSParams{{UBSParamKeyName::ContentID, prop.id},
                           {UBSParamKeyName::ContentType, /*isSale=*/1},
                           {UBSParamKeyName::Description, UBSDescription::PROPSELL}});
    }

    void OnSold(const std::shared_ptr<const PlayerPropSellResposne>& reply) {
        if (reply->has_reponsestatus() && MsgStatusCodeUtil::OnError(reply->reponsestatus().code())) return;
        if (auto player = GlobalInfo::MY_PLAYER_INFO()) player->ChangeCoin(m_income);
        Finish();
    }
    void OnGift(const std::shared_ptr<const SCDropResp>& reply) {
        // If the server refuses the request, the reply is empty. The dialog closes all the same.
        if (reply->dropinfos_size() > 0)
            UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_GIFTRESULT, .Param = reply});
        Finish();
    }
    // The server has confirmed that a prop was used.
    void OnSkillFinish(int64_t propId) {
        if (propId == Stack().prop->id) Finish();
    }
    // Lets the bag window request the bag again, and closes the dialog.
    void Finish() {
        UIEvents::UI_Bag_Event::OnPropCost(Stack().prop->id);
        CloseFrame();
    }

    Weak<GameLabel> m_title_lab = Make<GameLabel>("title"),
                    m_propName_lab = Make<GameLabel>("Image_icon:title"),
                    m_propNum_lab = Make<GameLabel>("Image_icon:sum"),
                    m_useNum_lab = Make<GameLabel>("Imagenumber:Text");
    Weak<GameImage> m_icon_img = Make<GameImage>("Image_icon:icon");
    Weak<GameUIComponent> m_priceNode_lab = Make<GameUIComponent>("Image_icon:sell"),
                          m_getNumNode_lab = Make<GameUIComponent>("Imagenumber:income");
    Weak<GameLabel> m_propPrice_lab = m_priceNode_lab->Make<GameLabel>("number"),
                    m_getNum_lab = m_getNumNode_lab->Make<GameLabel>("number");
    Weak<GameButton> m_addNum_btn = Make<GameButton>("Imagenumber:btnAdd"),
                     m_reduceNum_btn = Make<GameButton>("Imagenumber:btnReduce"),
                     m_maxNum_btn = Make<GameButton>("Imagenumber:btnMax"),
                     m_yes_btn = Make<GameButton>("Button_continue"),
                     m_close_btn = Make<GameButton>("Button_close");
    BagUseData m_bagData;
    int32_t m_curNum = 1;  // the chosen number of props
    int32_t m_income = 0;  // coins that the player gets when the server confirms the sale
};
// The last argument creates sample data for a test that opens every window.
REGISTER_WINDOW(BagUseDialogUILogic, "UI_bag_useprop.prefab", [] {
    constexpr int64_t pizza = 11;
    PropData stack{ConfProp::Get(pizza), /*num=*/3};
    return Value(std::make_shared<const BagUseData>(BagUseData{stack, PropInfoTypeEnum::Sale}));
})

}  // namespace
}  // namespace QuarinGame
