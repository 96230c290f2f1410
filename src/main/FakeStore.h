#pragma once
#include "platform/system/Services.h"

namespace QuarinGame {

// Replaces the platform's app store, which doesn't exist on desktops. Products are not for sale, except in
// tests: there they cost nothing and have receipts that only a server in test mode accepts.
class FakeStore final : public Platform::StoreService {
public:
    explicit FakeStore(bool sells) : m_sells(sells) {}

    void Start(const std::vector<Platform::IAPProduct>& products, Listener listener) override;
    std::vector<Offer> Offers() const override { return m_offers; }
    void Buy(const std::string& product) override;
    void Confirm(const std::string& product) override;

private:
    const bool m_sells;
    std::vector<Platform::IAPProduct> m_products;
    std::vector<Offer> m_offers;
    Listener m_listener;
};

}  // namespace QuarinGame
