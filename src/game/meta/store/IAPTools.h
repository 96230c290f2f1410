#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/kernel/Singleton.h"
#include "events/SafeAction.h"
#include "platform/system/Services.h"

namespace QuarinGame {

// Wraps the platform's store service, for one purchase at a time. The store delivers a receipt for each
// purchase, and delivers it again at each start until the purchase is confirmed.
class IAPTools final : public EngineCore::Singleton<IAPTools> {
public:
    using Offer = Platform::StoreService::Offer;

    // Called for each delivered receipt. It must have the receipt checked, and then confirm the purchase.
    SafeAction<const std::string& /*productId*/, const std::string& /*receipt*/> m_Usr_ReqVerifyTransaction;

    void InitIAP(const std::vector<Platform::IAPProduct>& products);
    std::optional<Offer> FindOffer(const std::string& productId) const;  // empty if the store doesn't list it
    std::string GetPrice(const std::string& productId) const;
    void BuyProductByID(const std::string& productId);
    void DoConfirmPendingPurchaseByID(const std::string& productId) {
        Platform::StoreService::Get().Confirm(productId);
    }
    bool IsBuying() const { return m_PurchaseInProgress; }

private:
    bool m_isStartRequested = false;  // false again if the store failed to start
    bool m_PurchaseInProgress = false;
};

}  // namespace QuarinGame
