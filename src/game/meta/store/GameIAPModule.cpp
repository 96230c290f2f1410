#include "game/meta/store/GameIAPModule.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

#include "client/Above.h"
#include "client/services/Analytics.h"
#include "client/services/LocalizeModule.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/services/PopUpManager.h"
#include "config/tables/ShopTables.h"
#include "events/SystemEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/PlayerEvents.h"
#include "events/game/ShopEvents.h"
#include "net/NetworkStatus.h"
#include "net/Replies.h"
#include "platform/Log.h"
#include "platform/system/Services.h"
#include "protocol/MessageCatalogue.h"

namespace QuarinGame {

using namespace Platform;
using namespace GameEvents;
using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;

constexpr int32_t ofGooglePlay = 0;  // a row's store

std::vector<const ConfCharge*> IAPhelper::GetGoods() {
    std::vector<const ConfCharge*> goods;
    for (auto* row : ConfCharge::Array())
        if (row->source == ofGooglePlay) goods.push_back(row);
    return goods;
}

// A product goes by its name in the language of the start.
static std::vector<StoreService::Product> Catalogue() {
    std::vector<StoreService::Product> products;
    for (auto* row : ConfCharge::Array()) {
        auto id = LocalizeModule::GetString(row->desc);
        auto known = std::find_if(products.begin(), products.end(), [&](auto& p) { return p.id == id; });
        if (known == products.end()) known = products.insert(products.end(), {id, {}});
        known->storeIds.emplace_back(row->source == ofGooglePlay ? "GooglePlay" : "AppleAppStore",
                                     row->chargeSouceId);
    }
    return products;
}

static void TransactionTips(const std::string& name, bool isPaidOut) {
    PopUpManager::OpenPopUp({.title = "recharge_title",
                             .content = isPaidOut ? "recharge_ok" : "recharge_fail",
                             .content_param0 = name});
}

void GameIAPModule::Start() {
    Above::Store::Init = Bind<&GameIAPModule::InitIAP>(this);
    IAPEvents::Sys_BuyProductEvent = Bind<&GameIAPModule::BuyProduct>(this);
    IAPEvents::Sys_GetPriceEvent = Bind(nullptr, GetPrice);
    Replies::Listen<&GameIAPModule::DoRspVerifyTransaction>(this);
    Replies::Listen<&GameIAPModule::OnPing>(this);
    SystemEvents::OnSendingSyncMsgCallback += Bind<&GameIAPModule::OnRequestEnded>(this);
    AbstractModule::Start();
}

void GameIAPModule::InitIAP() {
    if (std::exchange(m_isInitialized, true)) return;
    StoreService::Get().Start(
        Catalogue(),
        {.started =
             [this](const std::string& error) {
                 if (!error.empty()) Log::Info("the store is not ready: ", error);
                 m_isInitialized = error.empty();
             },
         .bought = [this](const std::string& product,
                          const std::string& receipt) { DoReqVerifyTransaction(product, receipt); },
         .failed = [this] { m_PurchaseInProgress = false; }});
}

static std::optional<StoreService::Offer> OfferOf(const std::string& product) {
    for (auto& offer : StoreService::Get().Offers())
        if (offer.id == product) return offer;
    return {};
}
std::string GameIAPModule::GetPrice(const std::string& product) {
    auto offer = OfferOf(product);
    return offer ? offer->price : "";
}

void GameIAPModule::BuyProduct(const std::string& key) {
    if (m_PurchaseInProgress) return;
    auto product = LocalizeModule::GetString(key);
    auto offer = OfferOf(product);
    if (!offer || !offer->isAvailable) {
        Log::Info(
            "BuyProductID: FAIL. Not purchasing product, either is not found or is not available for "
            "purchase");
        return PopUpManager::OpenNormalOnePop("store_closed");
    }
    m_PurchaseInProgress = true;
    StoreService::Get().Buy(product);
}

void GameIAPModule::DoReqVerifyTransaction(const std::string& product, const std::string& receipt) {
    m_product = product;
    m_receipt = receipt;
    SendReceipt();
}
void GameIAPModule::SendReceipt() {
    m_PurchaseInProgress = true;
    auto request = std::make_shared<CSGooglePayChargeRequest>();
    request->set_jsondata(m_receipt);
    NetWorkEvents::SendMsg(request);
}
void GameIAPModule::OnRequestEnded(int request, NetworkStatus status) {
    if (request == EngineCore::MessageDefine::GetMessageId(CSGooglePayChargeRequest()) &&
        status == NetworkStatus::TIMEOUT)
        m_PurchaseInProgress = false;
}
// The line is back. What was not answered is asked again; the server pays each receipt once.
void GameIAPModule::OnPing(const std::shared_ptr<const SCPingResponse>&) {
    if (!m_receipt.empty() && !m_PurchaseInProgress) SendReceipt();
}

void GameIAPModule::DoRspVerifyTransaction(const std::shared_ptr<const SCGooglePayChargeResponse>& reply) {
    m_PurchaseInProgress = false;
    auto product = std::exchange(m_product, "");
    m_receipt.clear();
    int32_t code = reply->responsestatus().code();
    if (code != MsgStatusCodeUtil::SUCCESS) {
        // Whoever was paid for it, perhaps another player of this device: no other answer will come. All else
        // stays pending. Most codes have a text of their own.
        if (code == MsgStatusCodeUtil::GOOGLE_CHARGE_REPEAT) StoreService::Get().Confirm(product);
        if (!MsgStatusCodeUtil::OnError(code)) TransactionTips(product, false);
        return;
    }
    PlayerEvents::RequestLatestPlayerInfo();
    DoTransactionDone(product);
    StoreService::Get().Confirm(product);
    TransactionTips(product.empty() ? LocalizeModule::GetString("submit_ok") : product, true);
}

void GameIAPModule::DoTransactionDone(const std::string& product) {
    if (auto offer = OfferOf(product))
        LogEvent(UBSEventKeyName::Purchased, std::strtof(offer->amount.c_str(), nullptr),
                 UBSParams{{UBSParamKeyName::ContentID, product},
                           {UBSParamKeyName::ContentType, 1},
                           {UBSParamKeyName::NumItems, 1},
                           {UBSParamKeyName::Currency, offer->currency},
                           {UBSParamKeyName::Description, product}});
}

}  // namespace QuarinGame
