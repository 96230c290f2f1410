#include <nlohmann/json.hpp>

#include "Handlers.h"
#include "Player.h"
#include "Players.h"
#include "config/tables/ShopTables.h"

namespace Server {

namespace {

const ConfCharge* FindProduct(const std::string& productId) {
    constexpr int32_t googleStore = 0;  // The table also lists the products of another store.
    for (auto& row : ConfCharge::Array())
        if (row->source == googleStore && row->chargeSouceId == productId) return row;
    return nullptr;
}

// Gives the player the diamonds ("cash") that they bought for real money. The receipt is JSON:
// {"orderId": "4711", "productId": "a.saltlamp.purse"}. A repeated request gets the same reply, but the
// purchase is only credited once.
void Charge(Player& player, const CSGooglePayChargeRequest& request, SCGooglePayChargeResponse& reply) {
    auto receipt =
        nlohmann::json::parse(request.jsondata(), /*callback=*/nullptr, /*allow_exceptions=*/false);
    auto text = [&](const char* name) {
        auto found = receipt.find(name);
        return found != receipt.end() && found->is_string() ? found->get<std::string>() : "";
    };
    auto order = text("orderId");
    auto product = FindProduct(text("productId"));
    Demand(!order.empty() && product, GOOGLE_CHARGE_TOKEN);
    // Refusals contain the product id too: the client needs it to close the order.
    reply.set_productid(product->chargeSouceId);
    int64_t buyer = Players::Instance().BuyerOf(order);
    Demand(!buyer || buyer == player.id, GOOGLE_CHARGE_REPEAT);
    if (buyer) return;  // already credited
    Players::Instance().SaveReceipt(order, player.id);
    player.Gain({.cash = product->cashCount + std::max(0, product->addCount)});  // addCount: a bonus
}

// This server can't verify receipts.
const Handlers registration{RefusedOutsideTestMode{GOOGLE_CHARGE_TOKEN}, Charge};

}  // namespace

}  // namespace Server
