#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/kernel/Singleton.h"
#include "events/SafeAction.h"
#include "platform/system/Services.h"

namespace QuarinGame {

// The store in which real money is spent, as the game deals with it: one purchase at a time. What was bought
// comes with a receipt, and again at each start until it is confirmed.
class IAPTools final : public EngineCore::Singleton<IAPTools> {
public:
    using Offer = Platform::StoreService::Offer;

    SafeAction<const std::string& /*product*/, const std::string& /*receipt*/> m_Usr_ReqVerifyTransaction;

    void InitIAP(const std::vector<Platform::IAPProduct>& products);
    std::optional<Offer> OfferOf(const std::string& product) const;  // none: not listed
    std::string GetPrice(const std::string& product) const;
    void BuyProductByID(const std::string& product);
    void DoConfirmPendingPurchaseByID(const std::string& product) {
        Platform::StoreService::Get().Confirm(product);
    }
    bool IsBuying() const { return m_PurchaseInProgress; }

private:
    bool m_isInitialized = false, m_PurchaseInProgress = false;
};

}  // namespace QuarinGame
