#include "client/services/MsgStatusCodeUtil.h"

#include "client/services/PopUpManager.h"
#include "config/tables/ServiceTables.h"
#include "engine/kernel/StringUtils.h"
#include "platform/Log.h"

namespace QuarinGame {

using EngineCore::StringUtils::IsNullEmptyOrWhiteSpace;

bool MsgStatusCodeUtil::OnError(int32_t code) {
    auto* row = ConfMsgCode::Get(code);
    if (!row) return false;
    bool isError = !IsNullEmptyOrWhiteSpace(row->errorStr);
    if (isError) DebugUtil::LogError(row->errorStr);
    if (code == VIT_OUT)  // not enough energy
        PopUpManager::OpenGoToVitShop();
    else if (!IsNullEmptyOrWhiteSpace(row->popStr))
        PopUpManager::OpenNormalOnePop(row->popStr);
    return isError;
}

}  // namespace QuarinGame
