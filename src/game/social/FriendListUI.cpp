#include <algorithm>

#include "client/services/CommonTools.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "client/services/PopUpManager.h"
#include "config/local/PlayerPrefTool.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "events/game/RedPointEvents.h"
#include "game/social/FriendHead.h"
#include "game/social/FriendUILogic.h"
#include "ui/toolkit/EventTriggerListener.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace GameEvents::UIEvents::UI_Friend_Event;
using EngineCoreEvents::AudioEvents::PlayEffectAudio;
using Platform::Bind;
using PlayerPrefTool::GetIsThereNew;

namespace {

FriendDataManager& FriendData() { return FriendDataManager::Instance(); }

// Rows of the three lists. Those of friends and of friend requests have buttons, and report taps through the
// events OnInfoChanged and OnApplicationChanged, which FriendUILogic handles.

// Call before a row shows another player: its buttons then ignore taps that were meant for the previous one.
void IgnoreEarlierTaps(const GameUIComponent& row) {
    constexpr double ignoreTapsFor = 0.3;  // in seconds
    KXGUI::EventTriggerListener::ResetForReuse(*row.gameObject(), ignoreTapsFor);
}

// A friend, with buttons to end the friendship and to send a gift.
class FriendInfoItemUI final : public GameUIComponent {
public:
    void Refresh(const PlayerFriendMsg& info) {
        if (m_player_id && m_player_id != info.playerid()) IgnoreEarlierTaps(*this);
        m_player_id = info.playerid();
        m_name_text->SetText(DisplayedName(info));
        m_title_text->SetText(TitleOf(info));
        m_head->Refresh(info);
        // gift() is false if the player has sent this friend a gift today. In spite of its name,
        // SetGrayAndUnClick(true) enables the button.
        m_gift_btn->SetGrayAndUnClick(/*enabled=*/FriendData().Send_gift_left_num >= 1 && info.gift());
    }

private:
    void OnInit() override {
        m_head->ShowsGender = false;
        m_head->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) {
            PlayEffectAudio(GameCustomAudioKey::friend_heads, {});
            OnInfoChanged(m_player_id, ENUM_INFO_CONTROL::E_DETAIL);
        }));
        m_del_btn->AddClickCallBack(Bind<&FriendInfoItemUI::AskToDelete>(this));
        m_gift_btn->ClickSound = GameCustomAudioKey::friend_gift;
        m_gift_btn->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) {
            OnInfoChanged(m_player_id, ENUM_INFO_CONTROL::E_GIFT);
        }));
    }
    void AskToDelete() {
        // Keep the id: the row can show another player when the dialog is answered.
        auto deleteFriend = Bind(this, [player = m_player_id] {
            PlayEffectAudio(GameCustomAudioKey::friend_unfriend, {});
            OnInfoChanged(player, ENUM_INFO_CONTROL::E_DEL);
        });
        PopUpManager::OpenPopUp({.isOneBtn = false,
                                 .content = "friend_delete",
                                 .OneButtonText = "shop_no",  // the first button; only closes the dialog
                                 .twoStr = "UI.OK",
                                 .twoAction = deleteFriend});
    }

    int64_t m_player_id = 0;
    Weak<GameLabel> m_name_text = Make<GameLabel>("Text_name"), m_title_text = Make<GameLabel>("Text_title");
    Weak<FriendHead> m_head = Make<FriendHead>("Icon_Root");
    Weak<GameButton> m_del_btn = Make<GameButton>("Button"), m_gift_btn = Make<GameButton>("Buttongift");
};

// A received friend request, with a button to decline it and one to accept it.
class FriendApplicationItemUI final : public GameUIComponent {
public:
    void Refresh(const PlayerFriendMsg& info) {
        if (m_player_id && m_player_id != info.playerid()) IgnoreEarlierTaps(*this);
        m_player_id = info.playerid();
        m_name_text->SetText(DisplayedName(info));
        m_head->Refresh(info);
    }

private:
    void OnInit() override {
        auto makeButton = [this](const char* path, const std::string& sound,
                                 ENUM_APPLICATION_CONTROL action) {
            auto button = Make<GameButton>(path);
            button->ClickSound = sound;
            button->AddClickCallBack(Bind(this, [this, action](const Weak<SceneObject>&) {
                OnApplicationChanged(m_player_id, action);
            }));
        };
        makeButton("Button", EngineCommonAudioKey::Button_Click_Common, ENUM_APPLICATION_CONTROL::E_DEL);
        // This button accepts the request. It has nothing to do with gifts.
        makeButton("Buttongift", GameCustomAudioKey::friend_consent, ENUM_APPLICATION_CONTROL::E_OK);
    }

    int64_t m_player_id = 0;
    Weak<GameLabel> m_name_text = Make<GameLabel>("Text_name");
    Weak<FriendHead> m_head = Make<FriendHead>("Icon_Root");
};

// A message that another player has accepted a friend request.
class FriendConfirmItemUI final : public GameUIComponent {
public:
    void Refresh(const PlayerFriendMsg& info) {
        m_time_text->SetText(CommonTools::MillisToDay(info.statustime()));
        m_detail_text->SetText(LocalizeModule::GetString("friend_invite_ok", {DisplayedName(info)}));
    }

private:
    Weak<GameLabel> m_time_text = Make<GameLabel>("Text_time"),
                    m_detail_text = Make<GameLabel>("Text_detail");
};

}  // namespace

void FriendListUI::OnInit() {
    auto addPage = [this](FriendReqType type, const char* title, const char* tab, const std::string& root,
                          const char* grid) {
        m_pages.push_back({type, title, Make<ToggleWithArrowTween>(tab), Make<GameUIComponent>(root),
                           Make<GameUIComponent>(root + ":Text_nobody"), Make<GameUIContainer>(grid)});
    };
    // Friends, received friend requests, and players who accepted a request of this player.
    addPage(ADDED, "friend_1", "leftBtn:btn_1", "Panel_friend", "Panel_friend:Panel_friend:Content");
    addPage(AGREEING, "friend_2", "leftBtn:btn_2", "Panel_application",
            "Panel_application:Panel_application:Content");
    addPage(ADDINFO, "friend_3", "leftBtn:btn_3", "Panel_notice", "Panel_notice:Viewport");
    m_toggle_seleted_effect->SetEffectPrefabName("UI_haoyou.prefab");

    m_view_gifts_btn->AddClickCallBack(Bind<&FriendListUI::OnViewGiftClick>(this));
    m_add_friend_btn->ClickSound = GameCustomAudioKey::friend_addfriend;
    m_add_friend_btn->AddClickCallBack(Bind<&FriendListUI::OnAddFriendClick>(this));
    m_application_switch->AddClickCallBack(Bind<&FriendListUI::OnApplicationToggleClicked>(this));
    m_ignore_all_btn->AddClickCallBack(Bind<&FriendListUI::OnIgnoreAllClick>(this));
}

void FriendListUI::OnViewGiftClick() {
    GameEvents::RedPointEvents::Sys_OnNewGiftReadedEvent();  // clears the badge ("red point" in names)
    ShowBadges();
    CurViewLogic()->SwitchUI(ENUM_FRIEND_VIEW_TYPE::E_GIFT_LIST);
    CurViewLogic()->RequestViewGift();
}
void FriendListUI::OnAddFriendClick() { CurViewLogic()->SwitchUI(ENUM_FRIEND_VIEW_TYPE::E_ADD_FRIEND); }
void FriendListUI::OnApplicationToggleClicked() {
    PlayEffectAudio(GameCustomAudioKey::friend_consentapply, {});
    FriendData().Is_receive_application = !FriendData().Is_receive_application;
    CurViewLogic()->RequestSwitchApplication();
}
void FriendListUI::OnIgnoreAllClick() {
    OnApplicationChanged(/*player=*/0, ENUM_APPLICATION_CONTROL::E_DEL_ALL);
}

void FriendListUI::OnShow(const Platform::Value&) {
    for (auto& page : m_pages) {
        page.tab->Refresh(page.type, LocalizeModule::GetString(page.title), /*checked=*/page.type == ADDED,
                          Bind<&FriendListUI::OnToggleClick>(this));
        Refresh(page.type);
    }
    SwitchUI(ADDED);
    // The tabs' Refresh() may have called OnToggleClick(), but only selections by the player count.
    m_last_toggle_id = -1;
}

void FriendListUI::OnToggleClick(bool isSelected, int32_t id) {
    if (!isSelected) return;
    bool isFirstSelection = m_last_toggle_id == -1;  // since the window opened
    if (!isFirstSelection) PlayEffectAudio(EngineCommonAudioKey::table_change, {});
    m_last_toggle_id = id;
    auto type = static_cast<FriendReqType>(id);
    SwitchUI(type);
    OnRefreshFriendPage(type);  // FriendUILogic requests this list from the server.
}

FriendReqType FriendListUI::SelectedPage() const {
    return m_last_toggle_id == -1 ? ADDED : static_cast<FriendReqType>(m_last_toggle_id);
}

void FriendListUI::SwitchUI(FriendReqType type) {
    for (auto& page : m_pages) {
        page.root->SetVisible(page.type == type);
        if (page.type != type) continue;
        // Move the highlight to the selected tab.
        m_toggle_seleted_effect->gameObject()->SetParent(page.tab->gameObject().Get());
        m_toggle_seleted_effect->Widget()->SetAnchoredPosition({0, 0});
        m_toggle_seleted_effect->ReplayEffect();
    }
}

void FriendListUI::ShowBadges() {
    m_apply_red_point->SetVisible(GetIsThereNew(ENUM_PREF_KEY::E_NEW_APPLY));
    // Last_apply: players have accepted friend requests, and this player hasn't seen that yet.
    m_confirm_red_point->SetVisible(FriendData().Last_apply);
    m_gift_red_point->SetVisible(GetIsThereNew(ENUM_PREF_KEY::E_NEW_GIFT));
}

template <class Row>
void FriendListUI::Fill(const Page& page) {
    std::vector<const PlayerFriendMsg*> datas;
    for (auto& [id, data] : FriendData().GetDatas(page.type)) datas.push_back(&data);
    // Friends with the highest level come first; in the other lists, the newest entries.
    std::stable_sort(datas.begin(), datas.end(), [&](auto* a, auto* b) {
        return page.type == ADDED ? a->level() > b->level() : a->statustime() > b->statustime();
    });
    page.emptyNote->SetVisible(datas.empty());
    page.grid->template EnsureSize<Row>(static_cast<int>(datas.size()));
    for (size_t i = 0; i < datas.size(); ++i)
        page.grid->template GetChild<Row>(static_cast<int>(i))->Refresh(*datas[i]);
}

void FriendListUI::Refresh(FriendReqType type) {
    ShowBadges();
    auto& friendData = FriendData();
    int32_t count = static_cast<int32_t>(friendData.GetDatas(type).size());
    for (auto& page : m_pages) {
        if (page.type != type) continue;
        if (type == ADDED) {
            Fill<FriendInfoItemUI>(page);
            m_friend_num_text->SetText(std::to_string(count) + "/" +
                                       std::to_string(friendData.Max_friend_num));
        } else if (type == AGREEING) {
            Fill<FriendApplicationItemUI>(page);
            m_application_switch->SetChecked(friendData.Is_receive_application);
            m_ignore_all_btn->SetGrayAndUnClick(/*enabled=*/count > 0);
        } else {
            Fill<FriendConfirmItemUI>(page);
        }
    }
}

}  // namespace QuarinGame
