#include "client/services/Analytics.h"
#include "client/services/CommonHelper.h"
#include "config/tables/PropTables.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "events/game/BagEvents.h"
#include "events/game/NetWorkEvents.h"
#include "game/meta/bag/BagPropInfo.h"
#include "net/Replies.h"
#include "ui/windows/ControlWidgets.h"
#include "ui/windows/GameUIContainer.h"
#include "ui/windows/GameUIEffect.h"
#include "ui/windows/UIDefine.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace GameEvents;
using Platform::Bind;

namespace {

void PlaySelectSound() {
    EngineCoreEvents::AudioEvents::PlayEffectAudio(EngineCommonAudioKey::table_change, {});
}

// A cell of the bag window: a stack of props that can be selected.
class BagItem final : public GameUIComponent {
public:
    void setData(const PropData& stack, const Weak<UIBagPropInfo>& info, bool isFirst) {
        m_propData = stack;
        m_bagInfo = info;
        m_Icon_img->SetSprite(stack.prop->icon);
        m_Num_lab->SetText(stack.num);
        // The first cell is selected. If it is checked already, SetChecked() wouldn't call OnChange().
        if (isFirst) m_item_btn->Checked() ? OnChange(true) : m_item_btn->SetChecked(true);
        m_playsSound = true;
    }

private:
    void OnInit() override { m_item_btn->AddChangeCallBack(Bind<&BagItem::OnChange>(this)); }
    void OnHide() override { m_playsSound = false; }
    void OnChange(bool on) {
        m_Rota_tween->Play(/*forward=*/on);
        if (!on) return;
        if (m_playsSound) PlaySelectSound();
        m_bagInfo->setInfoData(m_propData);
        UIEvents::UI_Bag_Event::OnItemClick(gameObject()->GetTransform());
    }

    Weak<GameImage> m_Icon_img = Make<GameImage>("Image");
    Weak<GameLabel> m_Num_lab = Make<GameLabel>("Text");
    Weak<GameCheckBox> m_item_btn = Make<GameCheckBox>(gameObject());
    Weak<KXGUI::TweenRotation> m_Rota_tween = gameObject()->Get<KXGUI::TweenRotation>();
    Weak<UIBagPropInfo> m_bagInfo;  // the panel that describes the selected stack
    PropData m_propData;
    bool m_playsSound = false;  // false until the cell has been filled, so that the bag opens silently
};

// Label colours of the selected page and of the others.
const Platform::Colour m_destColor{1, 1, 1, 1}, m_oriColor{173 / 255.f, 226 / 255.f, 1, 1};

// The bag window: a page for each kind of prop, one for all props, and one for those received recently. All
// pages share one grid, which is filled when a page is selected or its props have changed.
class BagUILogic final : public UILogicBase {
    struct Page {  // the widgets that select a page
        Weak<GameCheckBox> toggle;
        Weak<GameUIComponent> arrow;
        Weak<GameLabel> label;
        Weak<KXGUI::TweenPosition> tween;
    };

    void OnInit() override {
        // In the order of BagTypeEnum.
        for (auto* name :
             {"btnTotal", "btnRecently", "btnEnergy", "btnProp", "btnPieces", "btnGiffBox", "btnElse"}) {
            auto type = static_cast<BagTypeEnum>(m_pages.size());
            auto toggle = Make<GameCheckBox>(std::string("Panel_down:leftBtn:") + name);
            m_pages.push_back({toggle, toggle->Make<GameUIComponent>("Background:Arrow"),
                               toggle->Make<GameLabel>("Label"),
                               toggle->gameObject()->Get<KXGUI::TweenPosition>()});
            m_pages.back().arrow->SetVisible(false);
            m_pages.back().label->SetColor(m_oriColor);
            toggle->AddChangeCallBack(Bind(this, [this, type](bool on) { changePageType(type, on); }));
        }
        m_chooseUIEffect->SetEffectPrefabName("UI_xuanzhong.prefab");
    }

    void OnShow(const Value& param) override {
        LogEvent(UBSEventKeyName::bag_in, 1.f);
        Replies::ListenWhileShown<&BagUILogic::PlayerPropRequestCallBack>(this);
        Replies::ListenWhileShown<&BagUILogic::OnRecentEmptied>(this);
        WhileShown(UIEvents::UI_Bag_Event::OnPropCost, Bind<&BagUILogic::BagCost>(this));
        WhileShown(UIEvents::UI_Bag_Event::OnItemClick, Bind<&BagUILogic::MarkItem>(this));
        m_chooseUIEffect->SetVisible(false);
        m_CurrentBagType = BagTypeEnum::Total;
        if (auto reply = param.Shared<SCPlayerPropResponse>()) PlayerPropRequestCallBack(reply);
        CommonHelper::UItween(m_tweenPos);  // slides the window in
    }
    void OnHide() override {
        mCurPropData.clear();
        mRecentPropData.clear();
        m_LastBagType = BagTypeEnum::None;
        m_needClearRecently = false;
    }

    void PlayerPropRequestCallBack(const std::shared_ptr<const SCPlayerPropResponse>& reply) {
        if (reply->reponsestatus().code() != 0) return;
        auto stacks = BagHelper::getPropData(reply->playerprops());
        if (stacks != mCurPropData) m_LastBagType = BagTypeEnum::None;  // so that the page is filled again
        mCurPropData = std::move(stacks);
        mRecentPropData = BagHelper::getPropData(reply->recentprops());
        // SetChecked() calls changePageType(), but not if the toggle is checked already.
        auto toggle = m_pages[static_cast<size_t>(m_CurrentBagType)].toggle;
        toggle->Checked() ? changePageType(m_CurrentBagType, true) : toggle->SetChecked(true);
    }
    // The server has emptied its list of recent props, as ChangePage() has requested.
    void OnRecentEmptied(const std::shared_ptr<const SCPlayerPropRecentResposne>& reply) {
        if (reply->reponsestatus().code() == 0) m_needClearRecently = true;
    }
    // A prop was used, sold or bought.
    void BagCost() {
        m_LastBagType = BagTypeEnum::None;
        NetWorkEvents::SendMsg(std::make_shared<CSPlayerPropRequest>());
    }

    // Called by the pages' toggles: for the old page with `on` = false, and for the new page with true.
    void changePageType(BagTypeEnum type, bool on) {
        if (on) {
            // No sound if the bag has just opened, or if the page is only filled again.
            if (m_LastBagType != BagTypeEnum::None) PlaySelectSound();
            m_CurrentBagType = type;
            if (type == m_LastBagType) return;  // the grid shows this page already
            m_LastBagType = type;
        }
        ChangePage(type, on);
    }
    // Updates the page's toggle. If the page is selected now, also fills the grid.
    void ChangePage(BagTypeEnum type, bool on) {
        auto& page = m_pages[static_cast<size_t>(type)];
        page.arrow->SetVisible(on);
        page.tween->Play(/*forward=*/on);
        page.label->SetColor(on ? m_destColor : m_oriColor);
        if (!on) return;

        bool isRecent = type == BagTypeEnum::Recently;
        // Recent props can't be used or sold on their page. But an empty page has a button for the market.
        bool showButtons = !isRecent || mRecentPropData.empty();
        m_propInfo_panel->RecentlyInfoEnable(showButtons);
        // This request empties the server's list of recent props. The page keeps them until it is left.
        if (isRecent)
            NetWorkEvents::SendMsg(std::make_shared<CSPlayerPropRecentRequest>());
        else if (std::exchange(m_needClearRecently, false))
            mRecentPropData.clear();
        ReflashBag(BagHelper::getPropForPage(type, isRecent ? mRecentPropData : mCurPropData));
    }

    // Shows these stacks ("reflash" means refresh).
    void ReflashBag(const std::vector<PropData>& stacks) {
        // The marker is a child of the selected cell. EnsureSize() may destroy that cell.
        m_chooseUIEffect->SetVisible(false);
        m_chooseUIEffect->gameObject()->SetParent(m_panelDown_Img->gameObject().Get());
        m_NothingTip_lab->SetVisible(stacks.empty());
        if (stacks.empty()) m_propInfo_panel->setNoInfoData();
        m_Prop_grid->EnsureSize<BagItem>(static_cast<int>(stacks.size()));
        for (size_t i = 0; i < stacks.size(); ++i)
            m_Prop_grid->GetChild<BagItem>(static_cast<int>(i))->setData(stacks[i], m_propInfo_panel, i == 0);
        m_Prop_grid->Widget()->SetAnchoredPosition({1, 1});  // scrolls up, to 1 unit from the top
    }
    // Moves the marker to the selected cell.
    void MarkItem(Weak<Platform::Transform> item) {
        auto marker = m_chooseUIEffect->gameObject();
        marker->SetParent(item->Owner().Get());
        marker->SetSiblingIndex(0);
        marker->GetRect()->SetAnchoredPosition({0, 0});
        m_chooseUIEffect->SetVisible(true);
    }

    Weak<GameUIComponent> m_panelDown_Img = Make<GameUIComponent>("Panel_down"),
                          m_NothingTip_lab = Make<GameUIComponent>("Panel_down:nothingTips");
    Weak<KXGUI::TweenPosition> m_tweenPos = m_panelDown_Img->gameObject()->Get<KXGUI::TweenPosition>();
    Weak<GameUIContainer> m_Prop_grid = Make<GameUIContainer>("Panel_down:Panel:grid");
    Weak<GameUIEffect> m_chooseUIEffect = Make<GameUIEffect>("Panel_down:UI_xuanzhong");  // the marker
    Weak<UIBagPropInfo> m_propInfo_panel = Make<UIBagPropInfo>("Panel_down:detail");
    std::vector<Page> m_pages;                            // indexed by BagTypeEnum
    std::vector<PropData> mCurPropData, mRecentPropData;  // all stacks, and those received recently
    BagTypeEnum m_LastBagType = BagTypeEnum::None;        // the page in the grid; None: fill the grid again
    BagTypeEnum m_CurrentBagType = BagTypeEnum::Total;    // the page that the player has selected
    bool m_needClearRecently = false;                     // clear mRecentPropData when its page is left
};
// The last argument creates sample data for a test that opens every window.
REGISTER_WINDOW(BagUILogic, "UI_bag_1.prefab", [] {
    auto bag = std::make_shared<SCPlayerPropResponse>();
    for (auto* prop : ConfProp::Array()) {
        auto* entry = bag->add_playerprops();
        entry->set_propid(prop->id);
        entry->set_count(3);
    }
    return Value(std::shared_ptr<const SCPlayerPropResponse>(bag));
})

}  // namespace
}  // namespace QuarinGame
