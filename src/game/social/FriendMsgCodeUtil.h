#pragma once

class SCFriendAddResponse;
class SCFriendAgreeResponse;
class SCFriendGiftSendResponse;
class SCFriendResponse;

// What the player is told when the server has done as he wished. The other answers speak for themselves.
namespace QuarinGame::FriendMsgCodeUtil {

void OnSuccess(const SCFriendResponse& reply);
void OnSuccess(const SCFriendAddResponse&);
void OnSuccess(const SCFriendAgreeResponse&);
void OnSuccess(const SCFriendGiftSendResponse&);

}  // namespace QuarinGame::FriendMsgCodeUtil
