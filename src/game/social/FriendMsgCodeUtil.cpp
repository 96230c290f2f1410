#include "game/social/FriendMsgCodeUtil.h"

#include "client/services/PopUpManager.h"
#include "config/local/PlayerPrefTool.h"
#include "game/social/FriendDataManager.h"

namespace QuarinGame {

void FriendMsgCodeUtil::OnSuccess(const SCFriendResponse& reply) {
    if (reply.type() == AGREEING && PlayerPrefTool::RefreshApplicationNoticeTime())
        PopUpManager::OpenNormalOnePop("friend_ask_seven");
}
void FriendMsgCodeUtil::OnSuccess(const SCFriendAddResponse&) {
    PopUpManager::OpenNormalOnePop("friend_ask_for");
}
void FriendMsgCodeUtil::OnSuccess(const SCFriendAgreeResponse&) {
    PopUpManager::OpenNormalOnePop("friend_add_ok");
}
void FriendMsgCodeUtil::OnSuccess(const SCFriendGiftSendResponse&) {
    PopUpManager::OpenNormalOnePop("friend_gift_send",
                                   std::to_string(FriendDataManager::Instance().Send_gift_left_num));
}

}  // namespace QuarinGame
