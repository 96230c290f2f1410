#pragma once
#include "platform/system/Services.h"

namespace QuarinGame {

// There is no store for this machine. This one says that its products are not for sale; a test can have them
// all the same, with receipts that only a game server for tests believes. Nobody pays anything.
class StandInStore final : public Platform::StoreService {
public:
    explicit StandInStore(bool sells) : m_sells(sells) {}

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
