#pragma once
#include "client/services/BaseViewComponet.h"
#include "game/common/ListItems.h"
#include "game/common/PictureWidgets.h"
#include "game/social/FriendDataManager.h"
#include "ui/windows/GameUIEffect.h"

namespace QuarinGame {

class FriendUILogic;

// The views of the friends window.

// Three pages with tabs: friends, received friend requests, and the player's requests that were accepted.
class FriendListUI final : public BaseViewComponet<FriendUILogic> {
public:
    void Refresh(FriendReqType type);  // fills the page with the data from FriendDataManager
    FriendReqType SelectedPage() const;

private:
    struct Page {
        FriendReqType type;
        const char* title;  // language key
        Weak<ToggleWithArrowTween> tab;
        Weak<EngineCore::GameUIComponent> root;
        Weak<EngineCore::GameUIComponent> emptyNote;  // visible if the list is empty
        Weak<EngineCore::GameUIContainer> grid;
    };

    void OnInit() override;
    void OnShow(const Platform::Value&) override;
    void OnHide() override { m_last_toggle_id = -1; }
    void OnToggleClick(bool isSelected, int32_t id);
    void OnViewGiftClick();
    void OnAddFriendClick();
    void OnApplicationToggleClicked();  // allows or forbids friend requests
    void OnIgnoreAllClick();            // declines all friend requests
    void SwitchUI(FriendReqType type);  // shows a page
    void ShowBadges();                  // shows badges where there is something new
    template <class Row>
    void Fill(const Page& page);

    Weak<EngineCore::GameButton> m_view_gifts_btn = Make<EngineCore::GameButton>("Button_gift"),
                                 m_add_friend_btn = Make<EngineCore::GameButton>("Button_search"),
                                 m_ignore_all_btn =
                                     Make<EngineCore::GameButton>("Panel_application:btn_ignore");
    // Highlights the selected tab.
    Weak<GameUIEffect> m_toggle_seleted_effect = Make<GameUIEffect>("leftBtn:UI_haoyou");
    // Badges for new friend requests, newly accepted requests and new gifts.
    Weak<EngineCore::GameUIComponent> m_apply_red_point =
                                          Make<EngineCore::GameUIComponent>("leftBtn:btn_2:Canvas:ImgWarn"),
                                      m_confirm_red_point =
                                          Make<EngineCore::GameUIComponent>("leftBtn:btn_3:Canvas:ImgWarn"),
                                      m_gift_red_point =
                                          Make<EngineCore::GameUIComponent>("Button_gift:Canvas:ImgWarn");
    Weak<EngineCore::GameLabel> m_friend_num_text = Make<EngineCore::GameLabel>("Panel_friend:Text_1");
    Weak<EngineCore::GameSliderButton> m_application_switch =
        Make<EngineCore::GameSliderButton>("Panel_application:Toggle_1");
    std::vector<Page> m_pages;
    int32_t m_last_toggle_id = -1;  // last tab that the player selected; -1: none since the window opened
};

// The profile of a friend, with their achievements.
class FriendDetailUI final : public BaseViewComponet<FriendUILogic> {
public:
    void Refresh(const PlayerFriendMsg& info,
                 const google::protobuf::RepeatedPtrField<AchievementFriendMsg>& achievements);

private:
    void OnInit() override { SetCloseBtnID("Button_close"); }

    Weak<EngineCore::GameLabel> m_name_text = Make<EngineCore::GameLabel>("Panel_lift:Image_name:Text (1)"),
                                m_lvl_text = Make<EngineCore::GameLabel>(
                                    "Panel_lift:RawImage_head:Slider:Text_number"),
                                m_rank_text =
                                    Make<EngineCore::GameLabel>("Panel_lift:Image_rank:Dropdown:Label"),
                                m_player_id_text =
                                    Make<EngineCore::GameLabel>("Panel_lift:Image_id:Text (1)");
    Weak<GameNetworkRawImage> m_head_tex = Make<GameNetworkRawImage>("Panel_lift:RawImage_head");
    Weak<EngineCore::GameUIContainer> m_achievement_grid =
        Make<EngineCore::GameUIContainer>("Panel_lift:Image_achievement:Scroll View:Viewport");
    Weak<EngineCore::GameUIComponent> m_noAchievements =
        Make<EngineCore::GameUIComponent>("Panel_lift:Image_achievement:Text_nobody");
};

// Sends friend requests by player id.
class AddFriendUI final : public BaseViewComponet<FriendUILogic> {
public:
    void Clear() { m_input->SetText(""); }

private:
    void OnInit() override;
    void OnShow(const Platform::Value&) override;
    void OnInputChange();
    void OnAddClick();

    Weak<EngineCore::GameInputField> m_input = Make<EngineCore::GameInputField>("InputField");
    Weak<EngineCore::GameButton> m_add_btn = Make<EngineCore::GameButton>("btn_1"),
                                 m_facebook_invite_btn = Make<EngineCore::GameButton>("Button2");
    // Shows the player's own id.
    Weak<EngineCore::GameLabel> m_player_id_text = Make<EngineCore::GameLabel>("Text_ID");
    // Introduces the Facebook button. Without Facebook, explains where players find their ids.
    Weak<EngineCore::GameLabel> m_invite_text = Make<EngineCore::GameLabel>("Text_detail");
};

// Gifts from friends, which the player can accept.
class GiftListUI final : public BaseViewComponet<FriendUILogic> {
public:
    void Refresh();  // shows the gifts from FriendDataManager

private:
    void OnInit() override;
    void OnShow(const Platform::Value&) override;

    Weak<EngineCore::GameUIContainer> m_gift_grid = Make<EngineCore::GameUIContainer>("Panel_friend:Content");
    Weak<EngineCore::GameButton> m_receive_all_btn = Make<EngineCore::GameButton>("btn_1");
    Weak<EngineCore::GameLabel> m_gift_num_text = Make<EngineCore::GameLabel>("Text_detail");
    Weak<EngineCore::GameUIComponent> m_noGifts = Make<EngineCore::GameUIComponent>("Text_nobody");
};

}  // namespace QuarinGame
