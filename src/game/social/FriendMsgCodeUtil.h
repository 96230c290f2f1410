#pragma once

class SCFriendAddResponse;
class SCFriendAgreeResponse;
class SCFriendGiftSendResponse;
class SCFriendResponse;

// Shows a message after a successful request.
namespace QuarinGame::FriendMsgCodeUtil {

void OnSuccess(const SCFriendResponse& reply);
void OnSuccess(const SCFriendAddResponse&);
void OnSuccess(const SCFriendAgreeResponse&);
void OnSuccess(const SCFriendGiftSendResponse&);

}  // namespace QuarinGame::FriendMsgCodeUtil
