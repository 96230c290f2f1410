#include <nlohmann/json.hpp>

#include "Answers.h"
#include "Player.h"
#include "Players.h"
#include "config/tables/ShopTables.h"

namespace Server {

namespace {

const ConfCharge* ProductOf(const std::string& store) {
    constexpr int32_t first = 0;  // the store whose receipts these are
    for (auto& row : ConfCharge::Array())
        if (row->source == first && row->chargeSouceId == store) return row;
    return nullptr;
}

// The receipt names the order and the product: {"orderId": "4711", "productId": "a.saltlamp.purse"}. Whoever
// asks again gets the same answer, and is paid once.
void Charge(Player& player, const CSGooglePayChargeRequest& request, SCGooglePayChargeResponse& reply) {
    auto receipt = nlohmann::json::parse(request.jsondata(), nullptr, false);
    auto text = [&](const char* name) {
        auto found = receipt.find(name);
        return found != receipt.end() && found->is_string() ? found->get<std::string>() : "";
    };
    auto order = text("orderId");
    auto product = ProductOf(text("productId"));
    Demand(!order.empty() && product, GOOGLE_CHARGE_TOKEN);
    reply.set_productid(product->chargeSouceId);  // also of a refusal, so that the client can close the order
    int64_t buyer = Players::All().BuyerOf(order);
    Demand(!buyer || buyer == player.id, GOOGLE_CHARGE_REPEAT);
    if (buyer) return;
    Players::All().KeepReceipt(order, player.id);
    player.Gain({.cash = product->cashCount + std::max(0, product->addCount)});
}

const Answers purchases{GOOGLE_CHARGE_TOKEN, Charge};

}  // namespace

}  // namespace Server
