#include "game/social/FriendUILogic.h"

#include "client/services/CommonHelper.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "events/AudioEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/RedPointEvents.h"
#include "game/common/GiftResult.h"
#include "game/social/FriendDataManager.h"
#include "game/social/FriendMsgCodeUtil.h"
#include "net/Replies.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace GameEvents;
using MsgStatusCodeUtil::OnError;  // if the reply reports an error, shows its message and returns true
using Platform::Bind;
using View = ENUM_FRIEND_VIEW_TYPE;
namespace Events = UIEvents::UI_Friend_Event;

// The last argument creates sample content, for the test that opens every window.
REGISTER_WINDOW(FriendUILogic, UIDefine::UI_FRIEND, [] {
    SCFriendResponse list;
    for (int i = 1; i <= 3; ++i) {
        auto* data = list.add_friends();
        data->set_playerid(i);
        data->set_name("Detective " + std::to_string(i));
        data->set_level(i);
        data->set_gift(true);
    }
    auto& friendData = FriendDataManager::Instance();
    for (auto type : {ADDED, AGREEING, ADDINFO}) friendData.SetDatas(list.friends(), type);
    friendData.Send_gift_left_num = 3;
    return Value();
})

static FriendDataManager& FriendData() { return FriendDataManager::Instance(); }

// ADDED: friends. AGREEING: received friend requests ("applications" in names). ADDINFO: players who accepted
// a friend request of this player. OnScRequest() sends a request in which only the given field is set.
void FriendUILogic::RequestFriendInfos() { OnScRequest(&CSFriendRequest::set_type, ADDED); }
void FriendUILogic::RequestApplications() { OnScRequest(&CSFriendRequest::set_type, AGREEING); }
void FriendUILogic::RequestConfirms() { OnScRequest(&CSFriendRequest::set_type, ADDINFO); }
void FriendUILogic::RequestAddFriend(int64_t player_id) {
    OnScRequest(&CSFriendAddRequest::set_playerid, player_id);
}
void FriendUILogic::RequestDelFriend(int64_t player_id) {
    OnScRequest(&CSFriendDelRequest::set_playerid, player_id);
}
void FriendUILogic::RequestAgreeApplication(int64_t player_id) {
    OnScRequest(&CSFriendAgreeRequest::set_playerid, player_id);
}
void FriendUILogic::RequestDelApplication(int64_t player_id) {
    OnScRequest(&CSFriendDelApplyRequest::set_friendid, player_id);
}
void FriendUILogic::RequestDelAllApplication() { RequestDelApplication(/*player_id=*/0); }  // 0: all
void FriendUILogic::RequestViewGift() { OnScRequest(std::make_shared<CSFriendGiftRequest>()); }
void FriendUILogic::RequestSendGift(int64_t player_id) {
    OnScRequest(&CSFriendGiftSendRequest::set_friendid, player_id);
}
void FriendUILogic::RequestReceiveGift(int64_t gift_id) {
    OnScRequest(&CSFriendGiftDrawRequest::set_giftid, gift_id);
}
void FriendUILogic::RequestReceiveAllGift() { RequestReceiveGift(/*gift_id=*/0); }  // 0: all
void FriendUILogic::RequestDetail(int64_t player_id) {
    OnScRequest(&CSFriendViewRequest::set_friendid, player_id);
}
// Allows or forbids friend requests from other players.
void FriendUILogic::RequestSwitchApplication() { OnScRequest(std::make_shared<CSFriendSwitchRequest>()); }

void FriendUILogic::OnShow(const Value&) {
    Replies::ListenWhileShown<&FriendUILogic::OnFriends>(this);
    Replies::ListenWhileShown<&FriendUILogic::OnFriendRequestSent>(this);
    Replies::ListenWhileShown<&FriendUILogic::OnFriendDeleted>(this);
    Replies::ListenWhileShown<&FriendUILogic::OnFriendRequestAccepted>(this);
    Replies::ListenWhileShown<&FriendUILogic::OnFriendRequestDeclined>(this);
    Replies::ListenWhileShown<&FriendUILogic::OnGifts>(this);
    Replies::ListenWhileShown<&FriendUILogic::OnGiftSent>(this);
    Replies::ListenWhileShown<&FriendUILogic::OnGiftsAccepted>(this);
    Replies::ListenWhileShown<&FriendUILogic::OnDetail>(this);
    Replies::ListenWhileShown<&FriendUILogic::OnAllowRequestsToggled>(this);
    WhileShown(Events::OnRefreshFriendPage, Bind<&FriendUILogic::OnRefreshPage>(this));
    WhileShown(Events::OnInfoChanged, Bind<&FriendUILogic::OnInfoChanged>(this));
    WhileShown(Events::OnApplicationChanged, Bind<&FriendUILogic::OnApplicationChanged>(this));
    WhileShown(Events::OnGiftChanged, Bind<&FriendUILogic::OnGiftChanged>(this));
    WhileShown(RedPointEvents::User_OnNewFriendEvent, Bind<&FriendUILogic::OnNews>(this));
    RequestFriendInfos();
    CommonHelper::UItween(m_tweenPos);  // slides the lists in
}
void FriendUILogic::OnHide() { SwitchUI(View::E_FRIEND_INFO); }  // closes the view in front of the lists

void FriendUILogic::SwitchUI(View type) {
    m_add_friend_view->SetVisible(type == View::E_ADD_FRIEND);
    m_friend_detail_view->SetVisible(type == View::E_FRIEND_DETAIL);
    m_gift_list_view->SetVisible(type == View::E_GIFT_LIST);
}

// Requests a list without the waiting overlay, which would cover what the player is doing.
static void UpdateInBackground(FriendReqType type) {
    auto request = std::make_shared<CSFriendRequest>();
    request->set_type(type);
    NetWorkEvents::SendAsyncMsg(request);
}

void FriendUILogic::OnNews(bool hasNews) {
    if (!hasNews) return;
    auto page = m_friend_list_view->SelectedPage();
    UpdateInBackground(page);                         // also updates the badges for friend requests and gifts
    if (page == AGREEING) UpdateInBackground(ADDED);  // tells whether the third page needs a badge
}

// The next four functions carry out what the player has tapped in the views. They change the client's lists
// (FriendData) at once, before the server confirms it.
void FriendUILogic::OnRefreshPage(FriendReqType type) {
    if (type == ADDED) RequestFriendInfos();
    if (type == AGREEING) RequestApplications();
    if (type == ADDINFO) RequestConfirms();
}

void FriendUILogic::OnInfoChanged(int64_t player_id, ENUM_INFO_CONTROL action) {
    if (action == ENUM_INFO_CONTROL::E_DETAIL) {
        SwitchUI(View::E_FRIEND_DETAIL);
        // Show the data from the list until the reply brings the achievements.
        if (auto* data = FriendData().GetData(player_id, ADDED)) m_friend_detail_view->Refresh(*data, {});
        RequestDetail(player_id);
    } else if (action == ENUM_INFO_CONTROL::E_DEL) {
        FriendData().RemoveData(player_id, ADDED);
        RequestDelFriend(player_id);
    } else {  // E_GIFT
        // Counts the gift, and disables another one to this friend. Negative if no gift was left for today.
        bool isOverLimit = FriendData().SendGiftLeftNumReduceOne(player_id) < 0;
        m_friend_list_view->Refresh(ADDED);
        if (isOverLimit)
            OnError(MsgStatusCodeUtil::FRIEND_GIFT_LIMIT);  // only shows the message
        else
            RequestSendGift(player_id);
    }
}

void FriendUILogic::OnApplicationChanged(int64_t player_id, ENUM_APPLICATION_CONTROL action) {
    if (action == ENUM_APPLICATION_CONTROL::E_DEL_ALL) {
        FriendData().RemoveDatas(AGREEING);
        return RequestDelAllApplication();
    }
    FriendData().RemoveData(player_id, AGREEING);
    if (action == ENUM_APPLICATION_CONTROL::E_OK)
        RequestAgreeApplication(player_id);
    else
        RequestDelApplication(player_id);
}

void FriendUILogic::OnGiftChanged(int64_t gift_id, ENUM_GIFT_CONTROL action) {
    auto& friendData = FriendData();
    bool isSingleGift = action == ENUM_GIFT_CONTROL::E_ONE;
    int32_t giftCount = isSingleGift ? 1 : static_cast<int32_t>(friendData.GetGifts().size());
    int32_t acceptedCount = friendData.ReceiveGiftLeftNumReduce(giftCount);  // up to today's limit
    if (acceptedCount < 1) return;
    if (isSingleGift) {
        friendData.RemoveGift(gift_id);
        return RequestReceiveGift(gift_id);
    }
    // If today's limit doesn't allow all gifts, the server accepts the newest ones.
    friendData.RemoveRecentGifts(acceptedCount);
    RequestReceiveAllGift();
}

void FriendUILogic::OnFriends(ReplyPtr<SCFriendResponse> reply) {
    if (OnError(*reply)) return;
    auto& friendData = FriendData();
    friendData.SetDatas(reply->friends(), reply->type());
    friendData.Max_friend_num = reply->limit();
    friendData.Send_gift_left_num = reply->giftcountleft();
    if (reply->type() == ADDED) {
        // Whether the ADDINFO list has entries that the player hasn't seen.
        friendData.Last_apply = reply->lastagree();
        friendData.Is_receive_application = !reply->addswitch();  // addswitch forbids friend requests.
    } else if (reply->type() == AGREEING) {
        RedPointEvents::Sys_OnNewApplyReadedEvent();  // clears the badge
    } else if (reply->type() == ADDINFO) {
        friendData.Last_apply = false;  // The player sees the list now.
        RedPointEvents::Sys_OnNewFriendReadedEvent();
    }
    m_friend_list_view->Refresh(reply->type());
    FriendMsgCodeUtil::OnSuccess(*reply);  // may remind the player that friend requests expire
}
void FriendUILogic::OnFriendRequestSent(ReplyPtr<SCFriendAddResponse> reply) {
    if (OnError(*reply)) return;
    EngineCoreEvents::AudioEvents::PlayEffectAudio(GameCustomAudioKey::friend_send, {});
    FriendMsgCodeUtil::OnSuccess(*reply);  // shows a success message
    m_add_friend_view->Clear();            // Otherwise the next id would be appended to this one.
    UpdateInBackground(ADDED);             // The other player may have accepted at once.
}

// If the server rejects a request, the functions below fetch the unchanged list again.
void FriendUILogic::OnFriendDeleted(ReplyPtr<SCFriendDelResponse> reply) {
    if (OnError(*reply)) return RequestFriendInfos();
    m_friend_list_view->Refresh(ADDED);
}
void FriendUILogic::OnFriendRequestAccepted(ReplyPtr<SCFriendAgreeResponse> reply) {
    // FRIEND_ADDED: the player has accepted this friend request before. OnError() reports that, but otherwise
    // it counts as a success.
    if (OnError(*reply) && reply->status().code() != MsgStatusCodeUtil::FRIEND_ADDED)
        return RequestApplications();
    m_friend_list_view->Refresh(AGREEING);
    FriendMsgCodeUtil::OnSuccess(*reply);
}
void FriendUILogic::OnFriendRequestDeclined(ReplyPtr<SCFriendDelApplyResponse> reply) {
    if (OnError(*reply)) return RequestApplications();
    m_friend_list_view->Refresh(AGREEING);
}

void FriendUILogic::OnGifts(ReplyPtr<SCFriendGiftResponse> reply) {
    if (OnError(*reply) || !m_gift_list_view->Visible()) return;
    FriendData().Receive_gift_max_num = reply->limit();
    FriendData().Receive_gift_left_num = reply->limit() - reply->count();  // count(): accepted today
    FriendData().SetGifts(reply->friendgiftlists());
    m_gift_list_view->Refresh();
    RedPointEvents::Sys_OnNewGiftReadedEvent();
}
void FriendUILogic::OnGiftSent(ReplyPtr<SCFriendGiftSendResponse> reply) {
    if (OnError(*reply)) return RequestFriendInfos();
    FriendMsgCodeUtil::OnSuccess(*reply);
}
void FriendUILogic::OnGiftsAccepted(ReplyPtr<SCFriendGiftDrawResponse> reply) {
    if (OnError(*reply)) return RequestViewGift();
    if (m_gift_list_view->Visible()) m_gift_list_view->Refresh();
    std::vector<std::pair<int64_t, int32_t>> gifts;
    for (auto& prop : reply->playerpropmsg()) gifts.emplace_back(prop.propid(), prop.count());
    AddToBagAndShow(gifts);
}

void FriendUILogic::OnDetail(ReplyPtr<SCFriendViewResponse> reply) {
    if (OnError(*reply)) {
        // Close the profile: the other player has probably ended the friendship.
        SwitchUI(View::E_FRIEND_INFO);
        return RequestFriendInfos();
    }
    if (m_friend_detail_view->Visible())
        m_friend_detail_view->Refresh(reply->playerfriendmsg(), reply->achievementmsgs());
}
void FriendUILogic::OnAllowRequestsToggled(ReplyPtr<SCFriendSwitchResponse> reply) {
    if (!OnError(*reply)) return;
    // The server has rejected the change, so the client must undo it.
    FriendData().Is_receive_application = !FriendData().Is_receive_application;
    m_friend_list_view->Refresh(AGREEING);
}

}  // namespace QuarinGame
