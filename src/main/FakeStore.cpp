#include "main/FakeStore.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "client/services/LocalizeModule.h"
#include "platform/system/Preferences.h"
#include "platform/system/Random.h"

namespace QuarinGame {

using Platform::Preferences::Set;

// Names of the preferences that store the last purchase until the client confirms it. After a restart,
// Start() reports an unconfirmed purchase again.
constexpr const char *productKey = "STAND_IN_STORE_PRODUCT", *receiptKey = "STAND_IN_STORE_RECEIPT";

// Desktops have no app store, so players see that the products aren't for sale. Only tests can buy.
void FakeStore::Start(const std::vector<Platform::IAPProduct>& products, Listener listener) {
    m_products = products;
    m_listener = std::move(listener);
    m_offers.clear();
    auto priceText = m_sells ? "\u20ac 0.00" : LocalizeModule::GetString("store_not_for_sale");
    // Prices for the analytics, in the order of the products. Players see priceText instead.
    constexpr const char* amounts[] = {"0.99", "4.99", "9.99", "19.99"};
    for (size_t i = 0; i < products.size(); ++i) {
        std::string amount = amounts[std::min(i, std::size(amounts) - 1)];
        m_offers.push_back({products[i].m_product_id, priceText, amount, "EUR", m_sells});
    }
    m_listener.started(/*error=*/"");
    auto product = Platform::Preferences::Text(productKey), receipt = Platform::Preferences::Text(receiptKey);
    if (m_sells && product && receipt) m_listener.bought(*product, *receipt);
}

void FakeStore::Buy(const std::string& product) {
    auto bought = std::find_if(m_products.begin(), m_products.end(),
                               [&](auto& p) { return p.m_product_id == product; });
    if (!m_sells || bought == m_products.end()) return m_listener.failed();
    // As in a real store's receipt, productId is the store's own id of the product.
    auto receipt =
        nlohmann::json{{"orderId", "test-" + std::to_string(Platform::Random::Integer(1, 1 << 30))},
                       {"productId", bought->m_cross_platform_ids.front().second}}
            .dump();
    Set(productKey, product);
    Set(receiptKey, receipt);
    m_listener.bought(product, receipt);
}

void FakeStore::Confirm(const std::string&) {
    Platform::Preferences::Remove(productKey);
    Platform::Preferences::Remove(receiptKey);
}

}  // namespace QuarinGame
