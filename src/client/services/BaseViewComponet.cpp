#include "client/services/BaseViewComponet.h"

#include "platform/Log.h"

namespace QuarinGame {

void BaseViewComponetLogic::OnScRequest(const GameEvents::NetWorkEvents::Request& imsg) {
    DebugUtil::Log("发送消息 ", imsg->GetTypeName());
    GameEvents::NetWorkEvents::SendMsg(imsg);
}

}  // namespace QuarinGame
