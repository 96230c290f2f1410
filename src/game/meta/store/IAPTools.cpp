#include "game/meta/store/IAPTools.h"

#include "client/services/PopUpManager.h"
#include "platform/Log.h"

namespace QuarinGame {

using namespace Platform;

// Starts the store for in-app purchases (IAP).
void IAPTools::InitIAP(const std::vector<IAPProduct>& products) {
    if (std::exchange(m_isInitialized, true)) return;
    // The store's callbacks.
    auto started = [this](const std::string& error) {
        if (!error.empty()) DebugUtil::Log("the store is not ready: ", error);
        m_isInitialized = error.empty();  // after an error, the store can be started again
    };
    // Also called after a restart, for purchases that the client hasn't confirmed.
    auto bought = [this](const std::string& product, const std::string& receipt) {
        m_PurchaseInProgress = false;
        m_Usr_ReqVerifyTransaction(product, receipt);  // has the game server check the receipt
    };
    auto failed = [this] { m_PurchaseInProgress = false; };
    StoreService::Get().Start(products, {.started = started, .bought = bought, .failed = failed});
}

std::optional<IAPTools::Offer> IAPTools::FindOffer(const std::string& product) const {
    for (auto& offer : StoreService::Get().Offers())
        if (offer.id == product) return offer;
    return {};
}
std::string IAPTools::GetPrice(const std::string& product) const {
    auto offer = FindOffer(product);
    return offer ? offer->price : "";
}

void IAPTools::BuyProductByID(const std::string& product) {
    if (m_PurchaseInProgress) return;
    auto offer = FindOffer(product);
    if (!offer || !offer->isAvailable) {
        DebugUtil::Log(
            "BuyProductID: FAIL. Not purchasing product, either is not found or is not available for "
            "purchase");
        return PopUpManager::OpenNormalOnePop("store_closed");
    }
    m_PurchaseInProgress = true;
    StoreService::Get().Buy(product);
}

}  // namespace QuarinGame
