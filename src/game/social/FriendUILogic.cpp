#include "game/social/FriendUILogic.h"

#include "client/services/CommonHelper.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/services/PopUpManager.h"
#include "events/AudioEvents.h"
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
    auto& store = FriendDataManager::Instance();
    for (auto type : {ADDED, AGREEING, ADDINFO}) store.SetDatas(list.friends(), type);
    store.Send_gift_left_num = 3;
    return Value();
})

static FriendDataManager& Store() { return FriendDataManager::Instance(); }

// OnScRequest() sends the request to which the setter belongs, with this one field.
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
void FriendUILogic::RequestSwitchApplication() { OnScRequest(std::make_shared<CSFriendSwitchRequest>()); }

void FriendUILogic::OnShow(const Value&) {
    Replies::ListenWhileShown<&FriendUILogic::OnFriends>(this);
    Replies::ListenWhileShown<&FriendUILogic::OnRequestSent>(this);
    Replies::ListenWhileShown<&FriendUILogic::OnDeleted>(this);
    Replies::ListenWhileShown<&FriendUILogic::OnRequestAccepted>(this);
    Replies::ListenWhileShown<&FriendUILogic::OnRequestDeclined>(this);
    Replies::ListenWhileShown<&FriendUILogic::OnGifts>(this);
    Replies::ListenWhileShown<&FriendUILogic::OnGiftSent>(this);
    Replies::ListenWhileShown<&FriendUILogic::OnGiftsAccepted>(this);
    Replies::ListenWhileShown<&FriendUILogic::OnDetail>(this);
    Replies::ListenWhileShown<&FriendUILogic::OnSwitched>(this);
    WhileShown(Events::OnRefreshFriendPage, Bind<&FriendUILogic::OnRefreshPage>(this));
    WhileShown(Events::OnInfoChanged, Bind<&FriendUILogic::OnInfoChanged>(this));
    WhileShown(Events::OnApplicationChanged, Bind<&FriendUILogic::OnApplicationChanged>(this));
    WhileShown(Events::OnGiftChanged, Bind<&FriendUILogic::OnGiftChanged>(this));
    RequestFriendInfos();
    CommonHelper::UItween(m_tweenPos);  // slides the lists in
}
void FriendUILogic::OnHide() { SwitchUI(View::E_FRIEND_INFO); }  // closes the view in front of the lists

void FriendUILogic::SwitchUI(View type) {
    m_add_friend_view->SetVisible(type == View::E_ADD_FRIEND);
    m_friend_detail_view->SetVisible(type == View::E_FRIEND_DETAIL);
    m_gift_list_view->SetVisible(type == View::E_GIFT_LIST);
}

void FriendUILogic::OnRefreshPage(FriendReqType type) {
    if (type == ADDED) RequestFriendInfos();
    if (type == AGREEING) RequestApplications();
    if (type == ADDINFO) RequestConfirms();
}

void FriendUILogic::OnInfoChanged(int64_t player_id, ENUM_INFO_CONTROL action) {
    if (action == ENUM_INFO_CONTROL::E_DETAIL) {
        SwitchUI(View::E_FRIEND_DETAIL);
        // Show the data from the list until the reply brings the achievements.
        if (auto* data = Store().GetData(player_id, ADDED)) m_friend_detail_view->Refresh(*data, {});
        RequestDetail(player_id);
    } else if (action == ENUM_INFO_CONTROL::E_DEL) {
        Store().RemoveData(player_id, ADDED);
        RequestDelFriend(player_id);
    } else {  // E_GIFT
        bool isOverLimit = Store().SendGiftLeftNumReduceOne(player_id) < 0;
        m_friend_list_view->Refresh(ADDED);
        if (isOverLimit)
            OnError(MsgStatusCodeUtil::FRIEND_GIFT_LIMIT);  // only shows the message
        else
            RequestSendGift(player_id);
    }
}

void FriendUILogic::OnApplicationChanged(int64_t player_id, ENUM_APPLICATION_CONTROL action) {
    if (action == ENUM_APPLICATION_CONTROL::E_DEL_ALL) {
        Store().RemoveDatas(AGREEING);
        return RequestDelAllApplication();
    }
    Store().RemoveData(player_id, AGREEING);
    if (action == ENUM_APPLICATION_CONTROL::E_OK)
        RequestAgreeApplication(player_id);
    else
        RequestDelApplication(player_id);
}

void FriendUILogic::OnGiftChanged(int64_t gift_id, ENUM_GIFT_CONTROL action) {
    auto& store = Store();
    if (action == ENUM_GIFT_CONTROL::E_ONE) {
        if (store.ReceiveGiftLeftNumReduce(1) < 1) return;
        store.RemoveGift(gift_id);
        return RequestReceiveGift(gift_id);
    }
    int32_t giftCount = static_cast<int32_t>(store.GetGifts().size());
    int32_t acceptedCount = store.ReceiveGiftLeftNumReduce(giftCount);
    if (acceptedCount < 1) return;
    store.RemoveNewestGifts(acceptedCount);
    RequestReceiveAllGift();
}

void FriendUILogic::OnFriends(ReplyPtr<SCFriendResponse> reply) {
    if (OnError(*reply)) return;
    auto& store = Store();
    store.SetDatas(reply->friends(), reply->type());
    store.Max_friend_num = reply->limit();
    store.Send_gift_left_num = reply->giftcountleft();
    if (reply->type() == ADDED) {
        store.Last_apply = reply->lastagree();
        store.Is_receive_application = !reply->addswitch();  // addswitch forbids friend requests.
    } else if (reply->type() == AGREEING) {
        RedPointEvents::Sys_OnNewApplyReadedEvent();  // clears the badge
    } else if (reply->type() == ADDINFO) {
        store.Last_apply = false;
        RedPointEvents::Sys_OnNewFriendReadedEvent();
    }
    m_friend_list_view->Refresh(reply->type());
    FriendMsgCodeUtil::OnSuccess(*reply);
}
void FriendUILogic::OnRequestSent(ReplyPtr<SCFriendAddResponse> reply) {
    if (reply->status().code() == MsgStatusCodeUtil::FRIEND_ADDED) {
        m_add_friend_view->Clear();
        // Here the code means that the player has sent this friend request before. Its standard message is
        // about accepting a request twice.
        return PopUpManager::OpenNormalOnePop("friend_asked");
    }
    if (OnError(*reply)) return;
    EngineCoreEvents::AudioEvents::PlayEffectAudio(GameCustomAudioKey::friend_send, {});
    FriendMsgCodeUtil::OnSuccess(*reply);
    m_add_friend_view->Clear();
}

// The client changes its lists as soon as it sends a request. So if the server rejects the request, the
// functions below fetch the unchanged list again.
void FriendUILogic::OnDeleted(ReplyPtr<SCFriendDelResponse> reply) {
    if (OnError(*reply)) return RequestFriendInfos();
    m_friend_list_view->Refresh(ADDED);
}
void FriendUILogic::OnRequestAccepted(ReplyPtr<SCFriendAgreeResponse> reply) {
    // FRIEND_ADDED: the player has accepted this friend request before. OnError() reports that, but otherwise
    // it counts as a success.
    if (OnError(*reply) && reply->status().code() != MsgStatusCodeUtil::FRIEND_ADDED)
        return RequestApplications();
    m_friend_list_view->Refresh(AGREEING);
    FriendMsgCodeUtil::OnSuccess(*reply);
}
void FriendUILogic::OnRequestDeclined(ReplyPtr<SCFriendDelApplyResponse> reply) {
    if (OnError(*reply)) return RequestApplications();
    m_friend_list_view->Refresh(AGREEING);
}

void FriendUILogic::OnGifts(ReplyPtr<SCFriendGiftResponse> reply) {
    if (OnError(*reply) || !m_gift_list_view->Visible()) return;
    Store().Receive_gift_max_num = reply->limit();
    Store().Receive_gift_left_num = reply->limit() - reply->count();  // count(): accepted today
    Store().SetGifts(reply->friendgiftlists());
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
    std::map<int64_t, int32_t> gifts;
    for (auto& prop : reply->playerpropmsg()) gifts[prop.propid()] += prop.count();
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
void FriendUILogic::OnSwitched(ReplyPtr<SCFriendSwitchResponse> reply) {
    if (!OnError(*reply)) return;
    Store().Is_receive_application = !Store().Is_receive_application;  // The server hasn't changed it.
    m_friend_list_view->Refresh(AGREEING);
}

}  // namespace QuarinGame
