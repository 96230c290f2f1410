#include <algorithm>

#include "client/player/PlayerInfo.h"
#include "client/services/Analytics.h"
#include "client/services/BaseViewComponet.h"
#include "client/services/CommonHelper.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/services/PopUpManager.h"
#include "client/services/Purse.h"
#include "client/session/GlobalInfo.h"
#include "config/data/NumberTexts.h"
#include "config/tables/PropTables.h"
#include "config/tables/SceneTables.h"
#include "events/AudioEvents.h"
#include "events/UIEvent.h"
#include "events/game/GameEntryEvents.h"
#include "game/common/DropItemIcon.h"
#include "game/sidegames/jigsaw/JigsawDataManager.h"
#include "net/Replies.h"
#include "platform/Log.h"
#include "platform/system/Format.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCoreEvents;
using namespace GameEvents;
using Platform::Bind;

namespace {

// What there is to win of one kind: from 1 up to the most.
class JigsawOutputIcon final : public GameUIComponent {
public:
    void Refresh(const std::string& icon, int32_t max) {
        m_icon->SetSprite(icon);
        m_amount->SetText(max > 1 ? Platform::Format("1–{0}", {max}) : "1");
        SetVisible(true);
    }

private:
    Weak<GameImage> m_icon = Make<GameImage>("Image_2");
    Weak<GameLabel> m_amount = Make<GameLabel>("Image_2:Text");
};

// What a jigsaw costs and may bring, and the way into it.
class JigsawEnterUILogic final : public BaseViewComponetLogic {
    void OnInit() override {
        m_action_btn->ClickSound = GameCustomAudioKey::game_star;
        m_action_btn->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) { OnClick(); }));
    }

    void OnShow(const Value& param) override {
        Replies::ListenWhileShown<&JigsawEnterUILogic::OnScResponse>(this);
        Replies::ListenWhileShown<&JigsawEnterUILogic::OnBag>(this);
        UIEvents::UI_RIGHT_UP_BTN_Event::OnToQuit(true);
        AtHide([] { UIEvents::UI_RIGHT_UP_BTN_Event::OnToQuit(false); });
        if (!param.IsNone()) m_scene = ConfJigsawScene::Get(param.Integer());
        if (m_scene) Refresh();
    }

    void Refresh() {
        m_desc_txt->SetText(LocalizeModule::GetString(m_scene->desc2));
        m_case_name_txt->SetText(LocalizeModule::GetString(m_scene->name));
        m_output_title_txt->SetText(LocalizeModule::GetString("ui.event.Output"));
        m_drop_title_txt->SetText(LocalizeModule::GetString("ui.event.CommonDrop"));
        m_picture->SetTextureName(m_scene->thumbnail);
        RefreshOutput();

        ShowDrops(m_drop_grid, m_scene->propId > 0 ? GetDropOuts(m_scene->propId) : std::vector<int64_t>());

        m_ticket_icon->SetVisible(Ticket() != 0);
        if (auto* prop = ConfProp::Get(Ticket())) m_ticket_icon->SetSprite(prop->icon);
        CountTickets();
    }
    void CountTickets() {
        m_action_btn_num_txt->SetText(LocalizeModule::GetString("jigsaw.cost", {Cost(), InBag()}));
        m_action_btn_num_txt->SetColor(InBag() < Cost() ? Colour{1, 0.45f, 0.38f} : Colour{});
    }
    void OnBag(const std::shared_ptr<const SCPlayerPropResponse>&) {
        if (m_scene) CountTickets();
    }

    void RefreshOutput() {
        std::vector<ConfJigsawScene::Mark> outputs;  // the most of each kind, the last one first
        auto marks = m_scene->Marks();
        std::for_each(marks.rbegin(), marks.rend(), [&](auto& mark) {
            auto known =
                std::find_if(outputs.begin(), outputs.end(), [&](auto& o) { return o.kind == mark.kind; });
            if (known == outputs.end())
                outputs.push_back(mark);
            else
                known->amount = std::max(known->amount, mark.amount);
        });
        m_output_grid->EnsureSize<JigsawOutputIcon>(static_cast<int>(outputs.size()));
        for (size_t i = 0; i < outputs.size(); ++i)
            m_output_grid->GetChild<JigsawOutputIcon>(static_cast<int>(i))
                ->Refresh(CommonHelper::GetOutputIconName(static_cast<EUNM_BASE_REWARD>(outputs[i].kind)),
                          outputs[i].amount);
    }

    int64_t Ticket() const { return m_scene->Ticket().id; }
    int32_t Cost() const { return m_scene->Ticket().count; }
    int32_t InBag() const { return Purse::Stock(Ticket()); }

    void OnClick() {
        if (!m_scene) return;
        if (InBag() >= Cost()) return StartGame();
        PopUpManager::OpenPopUp({.content = "action_pt_mp",
                                 .OneButtonText = "shop_go",
                                 .oneAction = Bind<&JigsawEnterUILogic::GoToMarket>(this),
                                 .isClose = true});
    }
    void GoToMarket() {
        CloseFrame();
        Purse::GoToMarket();
    }
    void StartGame() {
        // Nobody pays for a picture that isn't there.
        if (!JigsawDataManager::Instance().GetJigsaw(static_cast<int32_t>(m_scene->sceneInfoId)))
            return Platform::Log::Error("no such jigsaw: ", m_scene->sceneInfoId);
        SafeAction<> enter = Bind(this, [this] {
            if (!GetFrame()->Visible() || GetFrame()->IsClosing()) return;  // it was put away, too
            OnScRequest(&CSEnterRequest::set_sceneid, m_scene->id);
        });
        UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_JIGSAW_STUDY, .Param = enter});
    }

    void OnScResponse(const std::shared_ptr<const SCEnterResponse>& reply) {
        if (!m_scene || MsgStatusCodeUtil::OnError(reply->result())) return;
        if (auto player = GlobalInfo::MY_PLAYER_INFO())
            for (int32_t i = 0; i < Cost(); ++i) player->UseProp(Ticket());
        LogEvent(UBSEventKeyName::Pintu_star, {},
                 UBSParams{{UBSParamKeyName::ContentID, int64_t{m_scene->sceneInfoId}}});
        UIEvent::ShowUIEventWithParam(
            {.UIName = UIDefine::UI_JIGSAW,
             .Param = std::vector<int64_t>{m_scene->id, int64_t{m_scene->sceneInfoId}}});
        CloseFrame();
    }

    const ConfJigsawScene* m_scene = nullptr;
    Weak<GameLabel> m_desc_txt = Make<GameLabel>("Panel_down:Image_left:Text"),
                    m_output_title_txt = Make<GameLabel>("Panel_down:Image_left:Panel_output:Text_2"),
                    m_drop_title_txt = Make<GameLabel>("Panel_down:Image_left:Panel_drop1:Text_2"),
                    m_case_name_txt = Make<GameLabel>("Panel_down:Image_1:Text"),
                    m_action_btn_num_txt = Make<GameLabel>("Panel_down:Image_left:Panel_cost:Image:Text");
    Weak<GameUIContainer> m_output_grid = Make<GameUIContainer>("Panel_down:Image_left:Panel_output:Grid"),
                          m_drop_grid = Make<GameUIContainer>(
                              "Panel_down:Image_left:Panel_drop1:Scroll View:Viewport:Grid");
    Weak<GameImage> m_ticket_icon = Make<GameImage>("Panel_down:Image_left:Panel_cost:Image");
    Weak<GameTexture> m_picture = Make<GameTexture>("Panel_down:photo:RawImage");
    Weak<GameButton> m_action_btn = Make<GameButton>("Panel_down:btn_action");
};
REGISTER_WINDOW(JigsawEnterUILogic, "UI_jigsaws_start.prefab", [] { return Value(20001); })

}  // namespace
}  // namespace QuarinGame
