#pragma once
#include "events/game/FriendEvents.h"
#include "game/social/FriendViews.h"

namespace QuarinGame {

// The view in front of FriendListUI. E_FRIEND_INFO: no view is in front of it. E_NONE is unused.
enum class ENUM_FRIEND_VIEW_TYPE { E_NONE, E_ADD_FRIEND, E_FRIEND_DETAIL, E_FRIEND_INFO, E_GIFT_LIST };

// The player's actions in the views.
enum class ENUM_INFO_CONTROL { E_DETAIL, E_DEL, E_GIFT };  // open a friend's profile, unfriend, send a gift
enum class ENUM_APPLICATION_CONTROL { E_OK, E_DEL, E_DEL_ALL };  // accept or decline friend requests
enum class ENUM_GIFT_CONTROL { E_ONE, E_ALL };                   // accept gifts

// The window of friends. FriendListUI is always open. It has three pages, each with a list: friends, received
// friend requests, and players who accepted a request of this player. One other view at a time can be open in
// front of it. The views report the player's taps, and this class sends the requests to the server.
class FriendUILogic final : public BaseViewComponetLogic {
public:
    void SwitchUI(ENUM_FRIEND_VIEW_TYPE type);

    void RequestFriendInfos();
    void RequestApplications();                // received friend requests
    void RequestConfirms();                    // players who accepted a friend request of this player
    void RequestAddFriend(int64_t player_id);  // sends a friend request
    void RequestDelFriend(int64_t player_id);
    void RequestAgreeApplication(int64_t player_id);
    void RequestDelApplication(int64_t player_id);  // declines a friend request
    void RequestDelAllApplication();
    void RequestViewGift();  // the list of received gifts
    void RequestSendGift(int64_t player_id);
    void RequestReceiveGift(int64_t gift_id);
    void RequestReceiveAllGift();           // up to today's limit
    void RequestDetail(int64_t player_id);  // a friend's profile
    void RequestSwitchApplication();        // changes whether other players can send friend requests

private:
    void OnShow(const EngineCore::Value& param) override;
    void OnHide() override;

    // Handle the events of the views: carry out what the player has tapped.
    void OnRefreshPage(FriendReqType type);  // requests the list of the page that was opened
    void OnInfoChanged(int64_t player_id, ENUM_INFO_CONTROL action);
    void OnApplicationChanged(int64_t player_id, ENUM_APPLICATION_CONTROL action);
    void OnGiftChanged(int64_t gift_id, ENUM_GIFT_CONTROL action);

    // Another player has sent a friend request or a gift, or accepted a friend request, while the window is
    // open. `hasNews` is false when the player has seen everything.
    void OnNews(bool hasNews);

    // Handle the replies to the requests above.
    template <class Reply>
    using ReplyPtr = const std::shared_ptr<const Reply>&;
    void OnFriends(ReplyPtr<SCFriendResponse> reply);  // the list of any of the three pages
    void OnFriendRequestSent(ReplyPtr<SCFriendAddResponse> reply);
    void OnFriendDeleted(ReplyPtr<SCFriendDelResponse> reply);
    void OnFriendRequestAccepted(ReplyPtr<SCFriendAgreeResponse> reply);
    void OnFriendRequestDeclined(ReplyPtr<SCFriendDelApplyResponse> reply);
    void OnGifts(ReplyPtr<SCFriendGiftResponse> reply);
    void OnGiftSent(ReplyPtr<SCFriendGiftSendResponse> reply);
    void OnGiftsAccepted(ReplyPtr<SCFriendGiftDrawResponse> reply);
    void OnDetail(ReplyPtr<SCFriendViewResponse> reply);
    void OnAllowRequestsToggled(ReplyPtr<SCFriendSwitchResponse> reply);

    EngineCore::Weak<AddFriendUI> m_add_friend_view = Make<AddFriendUI>("Panel_search");
    EngineCore::Weak<FriendDetailUI> m_friend_detail_view = Make<FriendDetailUI>("Panel_detail");
    EngineCore::Weak<FriendListUI> m_friend_list_view = Make<FriendListUI>("Panel_down");
    EngineCore::Weak<GiftListUI> m_gift_list_view = Make<GiftListUI>("Panel_gift");
    // Slides the lists in when the window opens.
    EngineCore::Weak<KXGUI::TweenPosition> m_tweenPos =
        m_friend_list_view->gameObject()->Get<KXGUI::TweenPosition>();
};

}  // namespace QuarinGame
