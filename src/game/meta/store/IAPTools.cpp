#include "game/meta/store/IAPTools.h"

#include "client/services/PopUpManager.h"
#include "platform/Log.h"

namespace QuarinGame {

using namespace Platform;

// Starts the app store, which sells products for real money (IAP: in-app purchases).
void IAPTools::InitIAP(const std::vector<IAPProduct>& products) {
    if (std::exchange(m_isStartRequested, true)) return;
    // The store's callbacks.
    auto started = [this](const std::string& error) {
        if (!error.empty()) DebugUtil::Log("the store is not ready: ", error);
        m_isStartRequested = error.empty();  // after an error, InitIAP() can start the store again
    };
    // Called when the player has paid. Called again whenever the app starts, until the purchase is confirmed
    // by DoConfirmPendingPurchaseByID().
    auto bought = [this](const std::string& productId, const std::string& receipt) {
        m_PurchaseInProgress = false;
        m_Usr_ReqVerifyTransaction(productId, receipt);  // has the game server check the receipt
    };
    auto failed = [this] { m_PurchaseInProgress = false; };
    StoreService::Get().Start(products, {.started = started, .bought = bought, .failed = failed});
}

std::optional<IAPTools::Offer> IAPTools::FindOffer(const std::string& productId) const {
    for (auto& offer : StoreService::Get().Offers())
        if (offer.id == productId) return offer;
    return {};
}
std::string IAPTools::GetPrice(const std::string& productId) const {
    auto offer = FindOffer(productId);
    return offer ? offer->price : "";
}

void IAPTools::BuyProductByID(const std::string& productId) {
    if (m_PurchaseInProgress) return;
    auto offer = FindOffer(productId);
    if (!offer || !offer->isAvailable) {
        DebugUtil::Log(
            "BuyProductID: FAIL. Not purchasing product, either is not found or is not available for "
            "purchase");
        return PopUpManager::OpenNormalOnePop("store_closed");
    }
    m_PurchaseInProgress = true;
    StoreService::Get().Buy(productId);
}

}  // namespace QuarinGame
