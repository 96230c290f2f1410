#include <algorithm>

#include "client/player/PlayerInfo.h"
#include "client/services/Analytics.h"
#include "client/services/BaseViewComponet.h"
#include "client/services/CommonHelper.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/services/PlayerBag.h"
#include "client/services/PopUpManager.h"
#include "client/session/GlobalInfo.h"
#include "config/data/NumberTexts.h"
#include "config/tables/PropTables.h"
#include "config/tables/SceneTables.h"
#include "events/AudioEvents.h"
#include "events/UIEvent.h"
#include "events/game/GameEntryEvents.h"
#include "game/common/DropItemIcon.h"
#include "game/search/SceneModule.h"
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

// The range of rewards of one kind, such as 1 to 50 coins. The lower end is always 1, a fixed text of the
// prefab.
class JigsawOutputIcon final : public GameUIComponent {
public:
    void Refresh(const std::string& icon, int32_t max) {
        m_min_icon->SetSprite(icon);
        m_max_icon->SetSprite(icon);
        m_max_txt->SetText(Platform::Format("~{0}", {max}));
        m_max_icon->SetVisible(max != 1);
        SetVisible(true);
    }

private:
    Weak<GameImage> m_min_icon = Make<GameImage>("Image_2"), m_max_icon = Make<GameImage>("Image_1");
    Weak<GameLabel> m_max_txt = m_max_icon->Make<GameLabel>("Text");
};

class JigsawEnterUILogic;

// The panel with the rewards, the price and the start button of a jigsaw.
class JigsawEnterUI final : public BaseViewComponet<JigsawEnterUILogic> {
    void OnInit() override {
        m_action_btn->ClickSound = GameCustomAudioKey::game_star;
        m_action_btn->AddClickCallBack(Bind<&JigsawEnterUI::OnClick>(this));
    }
    void OnShow(const Value& param) override {
        if (!param.IsNone()) m_scene = ConfJigsawScene::Get(param.Integer());
        if (m_scene) Refresh();
    }

    void Refresh() {
        m_desc_txt->SetText(LocalizeModule::GetString(m_scene->desc2));
        m_case_name_txt->SetText(LocalizeModule::GetString(m_scene->name));
        // "Output" means the rewards for a solution in time, "drops" the props that can come with them.
        m_output_title_txt->SetText(LocalizeModule::GetString("ui.event.Output"));
        m_drop_title_txt->SetText(LocalizeModule::GetString("ui.event.CommonDrop"));
        m_picture->SetTextureName(m_scene->thumbnail);
        RefreshOutputData();
        RefreshOutputView();

        // propId is the id of a drop table.
        ShowDrops(m_drop_grid,
                  m_scene->propId > 0 ? CommonHelper::GetDropOuts(m_scene->propId) : std::vector<int64_t>());

        auto [ticket, cost] = m_scene->Ticket();  // id of the prop (0: free), and how many are needed
        m_ticket_icon->SetVisible(ticket != 0);
        if (auto* prop = ConfProp::Get(ticket)) m_ticket_icon->SetSprite(prop->icon);
        m_action_btn_num_txt->SetText(Platform::Format("{0}/{1}", {PlayerBag::Count(ticket), cost}));
        const Colour white{}, red{1, 0.45f, 0.38f};
        m_action_btn_num_txt->SetColor(HasEnoughTickets() ? white : red);
    }
    bool HasEnoughTickets() const {
        auto [ticket, cost] = m_scene->Ticket();
        return PlayerBag::Count(ticket) >= cost;
    }

    // Finds the highest reward of each kind. A jigsaw has four time limits, each with a reward. The reward
    // for the longest time comes first in the window.
    void RefreshOutputData() {
        auto& outputs = m_exist_output;
        outputs.clear();
        auto rewards = m_scene->TimedRewards();
        std::for_each(rewards.rbegin(), rewards.rend(), [&](auto& reward) {
            auto sameKind = std::find_if(outputs.begin(), outputs.end(),
                                         [&](auto& output) { return output.kind == reward.kind; });
            if (sameKind == outputs.end())
                outputs.push_back(reward);
            else
                sameKind->amount = std::max(sameKind->amount, reward.amount);
        });
    }
    void RefreshOutputView() {
        m_output_grid->EnsureSize<JigsawOutputIcon>(static_cast<int>(m_exist_output.size()));
        for (size_t i = 0; i < m_exist_output.size(); ++i) {
            auto& output = m_exist_output[i];
            m_output_grid->GetChild<JigsawOutputIcon>(static_cast<int>(i))
                ->Refresh(CommonHelper::GetOutputIconName(static_cast<EUNM_BASE_REWARD>(output.kind)),
                          output.amount);
        }
    }

    void OnClick(const Weak<SceneObject>&);

    const ConfJigsawScene* m_scene = nullptr;
    std::vector<ConfJigsawScene::TimedReward> m_exist_output;  // the highest reward of each kind
    Weak<GameLabel> m_desc_txt = Make<GameLabel>("Panel_down:Image_left:Text"),
                    m_output_title_txt = Make<GameLabel>("Panel_down:Image_left:Panel_output:Text_2"),
                    m_drop_title_txt = Make<GameLabel>("Panel_down:Image_left:Panel_drop1:Text_2"),
                    m_case_name_txt = Make<GameLabel>("Panel_down:Image_1:Text");
    // Tickets that the player has, and the price.
    Weak<GameLabel> m_action_btn_num_txt = Make<GameLabel>("Panel_down:Image_left:Panel_cost:Image:Text");
    Weak<GameUIContainer> m_output_grid = Make<GameUIContainer>("Panel_down:Image_left:Panel_output:Grid"),
                          m_drop_grid = Make<GameUIContainer>(
                              "Panel_down:Image_left:Panel_drop1:Scroll View:Viewport:Grid");
    Weak<GameImage> m_ticket_icon = Make<GameImage>("Panel_down:Image_left:Panel_cost:Image");
    Weak<GameTexture> m_picture = Make<GameTexture>("Panel_down:photo:RawImage");
    Weak<GameButton> m_action_btn = Make<GameButton>("Panel_down:btn_action");
};

// The window that contains this panel. Spends the ticket and starts the jigsaw.
class JigsawEnterUILogic final : public BaseViewComponetLogic {
public:
    void StartGame(const ConfJigsawScene& scene) {
        // Without its data (sceneInfoId) the jigsaw would stay empty, but cost a ticket.
        if (!JigsawDataManager::Instance().GetJigsaw(static_cast<int32_t>(scene.sceneInfoId)))
            return DebugUtil::LogError("no such jigsaw: ", scene.sceneInfoId);
        m_scene = &scene;
        SafeAction<> onInstructionsClosed = Bind(this, [this] {
            // The instructions also close when the game closes all windows, this one included. Then the
            // jigsaw must not start.
            if (!GetFrame()->Visible() || GetFrame()->IsClosing()) return;
            SceneModule::StoreUnclaimedJigsaw(0);  // The server only remembers the last jigsaw.
            OnScRequest(&CSEnterRequest::set_sceneid, m_scene->id);  // sends the request
        });
        UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_JIGSAW_STUDY, .Param = onInstructionsClosed});
    }

private:
    void OnShow(const Value&) override {
        Replies::ListenWhileShown<&JigsawEnterUILogic::OnScResponse>(this);
        UIEvents::UI_RIGHT_UP_BTN_Event::OnToQuit(true);  // shows the quit button in the banner
        AtHide([] { UIEvents::UI_RIGHT_UP_BTN_Event::OnToQuit(false); });
    }

    void OnScResponse(const std::shared_ptr<const SCEnterResponse>& reply) {
        if (!m_scene || MsgStatusCodeUtil::OnError(reply->result())) return;
        RefreshCostItemNum();
        LogEvent(UBSEventKeyName::Pintu_star, {},
                 UBSParams{{UBSParamKeyName::ContentID, int64_t{m_scene->sceneInfoId}}});
        UIEvent::ShowUIEventWithParam(
            {.UIName = UIDefine::UI_JIGSAW,
             .Param = std::vector<int64_t>{m_scene->id, int64_t{m_scene->sceneInfoId}}});
        CloseFrame();
        UIEvent::HideUIEvent(UIDefine::UI_CHAPTER);  // the case file, from which jigsaws can be started
    }
    void RefreshCostItemNum() {  // removes the spent tickets from the client's copy of the bag
        auto [ticket, cost] = m_scene->Ticket();
        if (auto player = GlobalInfo::MY_PLAYER_INFO())
            for (int32_t i = 0; i < cost; ++i) player->RemoveOneProp(ticket);
    }

    const ConfJigsawScene* m_scene = nullptr;  // the scene of the last request
    Weak<JigsawEnterUI> m_view = Make<JigsawEnterUI>("UI_jigsaws_start");
};

void JigsawEnterUI::OnClick(const Weak<SceneObject>&) {
    if (!m_scene) return;
    if (HasEnoughTickets()) return CurViewLogic()->StartGame(*m_scene);
    PopUpManager::OpenNormalOnePop("action_pt_mp");  // too few tickets
}

// The last argument creates a sample parameter, for the test that opens every window.
REGISTER_WINDOW(JigsawEnterUILogic, "UI_jigsaws_start.prefab", [] { return Value(20001); })

}  // namespace
}  // namespace QuarinGame
