#include "game/meta/store/GameIAPModule.h"

#include <algorithm>
#include <cstdlib>

#include "client/GameHooks.h"
#include "client/services/Analytics.h"
#include "client/services/LocalizeModule.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/services/PopUpManager.h"
#include "config/tables/ShopTables.h"
#include "events/SystemEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/ShopEvents.h"
#include "game/meta/store/IAPTools.h"
#include "net/NetworkStatus.h"
#include "net/Replies.h"
#include "protocol/MessageCatalogue.h"

namespace QuarinGame {

using namespace Platform;
using namespace GameEvents;
using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;

// Sells diamonds, a currency of the game, for real money. A purchase has three steps:
// 1. The player pays in an app store, which delivers a receipt.
// 2. The game server checks ("verifies") the receipt and adds the diamonds, but only once for each receipt.
// 3. The client confirms the purchase. Until then, the store delivers the receipt again at each start.
// productId is the translated name of the product, in the language that the client was started with.

// Values of ConfCharge::source. ConfCharge has a row for each product in each app store.
enum IAP_PLATFROM_TYPE { GooglePlay, AppleAppStore };

std::vector<const ConfCharge*> IAPhelper::GetGoods() {
    std::vector<const ConfCharge*> goods;
    for (auto* row : ConfCharge::Array())
        if (row->source == GooglePlay) goods.push_back(row);  // the other store's row shows the same offer
    return goods;
}

// Returns each product once, with the ids that it has in the app stores.
static std::vector<IAPProduct> DoGetProducts() {
    std::vector<IAPProduct> products;
    for (auto* row : ConfCharge::Array()) {
        auto id = LocalizeModule::GetString(row->desc);  // desc: the key of the product's name
        auto product =
            std::find_if(products.begin(), products.end(), [&](auto& p) { return p.m_product_id == id; });
        if (product == products.end()) product = products.insert(products.end(), {id, {}});
        product->m_cross_platform_ids.emplace_back(row->source == GooglePlay ? "GooglePlay" : "AppleAppStore",
                                                   row->chargeSouceId);
    }
    return products;
}

// Tells the player whether they got the diamonds.
static void TransactionTips(const std::string& name, bool isCredited) {
    PopUpManager::OpenPopUp({.title = "recharge_title",
                             .content = isCredited ? "recharge_ok" : "recharge_fail",
                             .content_param0 = name});
}

void GameIAPModule::Start() {
    auto& store = IAPTools::Instance();
    store.m_Usr_ReqVerifyTransaction = Bind<&GameIAPModule::DoReqVerifyTransaction>(this);
    GameHooks::Store::Init = Bind(this, [this, &store] {  // called after each login
        // If the last session ended before the server's reply to a receipt, lets OnPing() send it again.
        m_isVerifying = false;
        store.InitIAP(DoGetProducts());
    });
    IAPEvents::Sys_BuyProductEvent = Bind<&GameIAPModule::BuyProduct>(this);
    IAPEvents::Sys_GetPriceEvent = Bind<&IAPTools::GetPrice>(&store);
    Replies::Listen<&GameIAPModule::DoRspVerifyTransaction>(this);
    Replies::Listen<&GameIAPModule::OnPing>(this);
    SystemEvents::OnSendingSyncMsgCallback += Bind<&GameIAPModule::OnRequestEnded>(this);
    AbstractModule::Start();
}

void GameIAPModule::BuyProduct(const std::string& nameKey) {
    if (!m_isVerifying) IAPTools::Instance().BuyProductByID(LocalizeModule::GetString(nameKey));
}

// Called for each receipt that the store delivers. Keeps it until the server has replied.
void GameIAPModule::DoReqVerifyTransaction(const std::string& productId, const std::string& receipt) {
    m_productId = productId;
    m_receipt = receipt;
    SendReceipt();
}
void GameIAPModule::SendReceipt() {
    m_isVerifying = true;
    auto request = std::make_shared<CSGooglePayChargeRequest>();  // for all app stores
    request->set_jsondata(m_receipt);
    NetWorkEvents::SendMsg(request);
}
// Called when any request has ended. TIMEOUT stands for every kind of failure.
void GameIAPModule::OnRequestEnded(int messageId, NetworkStatus status) {
    if (messageId == EngineCore::MessageDefine::GetMessageId(CSGooglePayChargeRequest()) &&
        status == NetworkStatus::TIMEOUT)
        m_isVerifying = false;  // lets OnPing() send the receipt again
}
// The reply to a ping shows that the connection works. So if the server hasn't replied to a receipt, it is
// sent again. But not during another purchase: the reply could be taken for the reply to the new receipt.
void GameIAPModule::OnPing(const std::shared_ptr<const SCPingResponse>&) {
    if (!m_receipt.empty() && !m_isVerifying && !IAPTools::Instance().IsBuying()) SendReceipt();
}

void GameIAPModule::DoRspVerifyTransaction(const std::shared_ptr<const SCGooglePayChargeResponse>& reply) {
    m_isVerifying = false;
    auto productId = std::exchange(m_productId, "");
    m_receipt.clear();
    int32_t code = reply->responsestatus().code();
    if (code != MsgStatusCodeUtil::SUCCESS) {
        // GOOGLE_CHARGE_REPEAT: another player has already got the diamonds for this receipt. Confirm the
        // purchase all the same, so that the store stops delivering the receipt.
        if (code == MsgStatusCodeUtil::GOOGLE_CHARGE_REPEAT)
            IAPTools::Instance().DoConfirmPendingPurchaseByID(productId);
        // For a known error, OnError() shows a message and returns true.
        if (!MsgStatusCodeUtil::OnError(code)) TransactionTips(productId, /*isCredited=*/false);
        return;
    }
    // The diamonds come with the player's data. Without an id, the request is about the logged-in player.
    NetWorkEvents::SendAsyncMsg(std::make_shared<CSPlayerInfoRequest>());
    DoTransactionDone(productId);
    IAPTools::Instance().DoConfirmPendingPurchaseByID(productId);
    // If a receipt was sent twice, the server replies twice. The first reply has then cleared the id.
    TransactionTips(productId.empty() ? LocalizeModule::GetString("submit_ok") : productId,
                    /*isCredited=*/true);
}

// Reports the purchase to the analytics.
void GameIAPModule::DoTransactionDone(const std::string& productId) {
    if (auto offer = IAPTools::Instance().FindOffer(productId))
        LogEvent(UBSEventKeyName::Purchased, /*price=*/std::strtof(offer->amount.c_str(), nullptr),
                 UBSParams{{UBSParamKeyName::ContentID, productId},
                           {UBSParamKeyName::ContentType, 1},
                           {UBSParamKeyName::NumItems, 1},
                           {UBSParamKeyName::Currency, offer->currency},
                           {UBSParamKeyName::Description, productId}});
}

}  // namespace QuarinGame
