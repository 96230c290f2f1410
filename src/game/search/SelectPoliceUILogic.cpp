#include <algorithm>

#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "client/session/GlobalInfo.h"
#include "events/AudioEvents.h"
#include "events/game/EnterEvents.h"
#include "events/game/GuidEvents.h"
#include "game/common/CustomDragMoveByCurve.h"
#include "game/common/GuidNewNodeManager.h"
#include "game/common/ListItems.h"
#include "game/common/PoliceDispatchManager.h"
#include "game/common/SkillUtil.h"
#include "platform/canvas/ScreenPoints.h"
#include "ui/toolkit/LazyLoad.h"
#include "ui/windows/GameUIContainer.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace GameEvents;
using Platform::Bind;
using Platform::Vec2;
using UIEvents::UI_Select_Police_Event::OnIndexChosen;  // makes the carousel move this card to the centre

namespace {

// Lets the player choose an officer ("police" in names) for one slot of the team. A carousel has a card for
// each officer. When it stops, the window describes the officer in the centre, and shows the send button,
// which adds them to the team.
class SelectPoliceUILogic final : public UILogicBase {
    void OnInit() override {
        SetCloseBtnID("Button_close");
        m_curve_move_panel->RegisterStopAction(Bind<&SelectPoliceUILogic::MoveStopped>(this));
        m_curve_move_panel->RegisterMovingAction(Bind(this, [this] { ShowDetails(false); }));
        constexpr int32_t stop = -1;  // only stops the carousel
        m_curve_move_panel->AddPressDownCallBack(Bind(this, [] { OnIndexChosen(stop); }));
        m_curve_move_panel->AddClickCallBackPosition(
            Bind(this, [this](const Weak<SceneObject>&, const Vec2& at) { OnClickedPosition(at); }));
        m_send_btn->ClickSound = "";
        m_send_btn->AddClickCallBack(Bind<&SelectPoliceUILogic::OnClickSend>(this));
    }

    void OnShow(const Value&) override {
        m_closeBtn->SetVisible(true);  // The tutorial may have hidden it.
        RefreshOfficerView();
        m_selected_IDs = PoliceDispatchManager::Instance().GetAllDispathOfficersID();
        for (auto& card : m_cards) card->Police_head_tex()->SetGray(IsInTeam(card->OfficerID));
        // 0, except in the tutorial, which opens the carousel with an offset.
        m_curve_move_panel->first_delta_pos = GuidNewNodeManager::Instance().first_delta_pos;
        m_curve_move_panel->Refresh();
        if (!m_officers.empty()) MoveStopped(0);
    }
    // Called by the tutorial. The send button appears again when the player has moved the carousel.
    void OnGuidShow(int) override {
        m_send_btn->SetVisible(false);
        // If all officers are already in the team, the player can only close the window.
        bool canSend = std::any_of(m_officers.begin(), m_officers.end(),
                                   [this](auto& officer) { return !IsInTeam(officer->officerid()); });
        m_closeBtn->SetVisible(!canSend);
    }

    void RefreshOfficerView() {
        auto player = GlobalInfo::MY_PLAYER_INFO();
        if (player) m_officers = player->Officer_infos();
        // The tutorial can limit the choice to the first officers.
        if (int32_t limit = PlayerInfoManager::Instance().LimitNum; limit > 0)
            m_officers.resize(std::min(m_officers.size(), static_cast<size_t>(limit)));
        m_police_item_pool->EnsureSize<CustomPoliceItem>(static_cast<int>(m_officers.size()));
        m_cards.clear();
        std::vector<Weak<BlurGrayTexture>> pictures;
        for (size_t i = 0; i < m_officers.size(); ++i) {
            auto card = m_police_item_pool->GetChild<CustomPoliceItem>(static_cast<int>(i));
            card->OfficerID = m_officers[i]->officerid();
            if (auto* row = ConfOfficer::Get(card->OfficerID)) card->InitTex(row->portrait);
            card->InitMaterial();
            card->SetVisible(true);
            m_cards.push_back(card);
            pictures.push_back(card->Police_head_tex());
        }
        m_curve_move_panel->InitCustomItems(pictures);
    }

    bool IsInTeam(int64_t officerId) const {
        return std::find(m_selected_IDs.begin(), m_selected_IDs.end(), officerId) != m_selected_IDs.end();
    }
    void ShowDetails(bool show) {
        for (Weak<GameUIComponent> part : std::initializer_list<Weak<GameUIComponent>>{
                 m_police_name, m_skill_icon, m_skill_label, m_send_btn})
            part->SetVisible(show);
    }

    // The cards overlap. The carousel draws the first one on top, so test them in this order.
    void OnClickedPosition(const Vec2& at) const {
        for (size_t i = 0; i < m_cards.size(); ++i)
            if (RectContainsScreenPoint(*m_cards[i]->Police_head_tex()->Widget(), at,
                                        KXGUI::KXGUITools::UICamera.Get()))
                return OnIndexChosen(static_cast<int32_t>(i));
    }

    // The carousel has stopped with this officer in the centre.
    void MoveStopped(int32_t index) {
        auto& officer = *m_officers[static_cast<size_t>(index)];
        ShowDetails(true);
        if (auto* row = ConfOfficer::Get(officer.officerid())) {
            m_police_name->SetText(LocalizeModule::GetString(row->name));
            m_skill_label->SetText(LocalizeModule::GetString(row->descs));  // kept if there is no skill
        }
        std::string icon, description;
        if (SkillUtil::GetCurLevelSkillIconAndDesc(officer.officerid(), officer.level(), icon, description)) {
            m_skill_icon->SetSprite(icon);
            m_skill_label->SetText(description);
        } else {
            m_skill_icon->SetVisible(false);
        }
        bool canBeSent = !IsInTeam(officer.officerid());
        if (canBeSent) UI_Guid_Event::OnSelectPolice(index);   // for the tutorial
        m_send_btn->SetGrayAndUnClick(/*enabled=*/canBeSent);  // false makes it grey
        m_num->SetText(std::to_string(index + 1) + "/" + std::to_string(m_officers.size()));
    }

    void OnClickSend() {
        auto chosen = static_cast<size_t>(m_curve_move_panel->Cur_selectd_police_idx());
        if (chosen >= m_officers.size() || IsInTeam(m_officers[chosen]->officerid())) return;
        EngineCoreEvents::AudioEvents::PlayEffectAudio(GameCustomAudioKey::task_policechoice, {});
        UIEvents::UI_Enter_Event::EVT_SELECT_POLICE(static_cast<int32_t>(chosen));
        CloseFrame();
    }

    Weak<CustomDragMoveByCurve> m_curve_move_panel = Make<CustomDragMoveByCurve>("Panel_Curve");  // carousel
    Weak<GameUIContainer> m_police_item_pool = Make<GameUIContainer>("Panel_Pool:Police_Pool");   // its cards
    Weak<GameLabel> m_police_name = Make<GameLabel>("Text_name"),
                    m_skill_label = Make<GameLabel>("Text_buff"), m_num = Make<GameLabel>("Text_number");
    Weak<GameImage> m_skill_icon = Make<GameImage>("Image_bufficon"),
                    m_closeBtn = Make<GameImage>("Button_close");
    Weak<GameButton> m_send_btn = Make<GameButton>("Button_Send_Root:Button_send");
    std::vector<PlayerInfo::Officer> m_officers;
    std::vector<Weak<CustomPoliceItem>> m_cards;  // one for each of m_officers, in the same order
    std::vector<int64_t> m_selected_IDs;          // officers in the team when this window opened
};
REGISTER_WINDOW(SelectPoliceUILogic, "UI_select_police2.prefab")

}  // namespace
}  // namespace QuarinGame
