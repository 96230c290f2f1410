#include <nlohmann/json.hpp>

#include "Answers.h"
#include "Settings.h"
#include "Tables.h"

namespace Server {

namespace {

// Nobody here can ask the store whether the receipt is true.
void Charge(Player& player, const CSGooglePayChargeRequest& request, SCGooglePayChargeResponse& reply) {
    Demand(trusting, Code::BadReceipt);
    auto receipt = nlohmann::json::parse(request.jsondata(), nullptr, false);
    Demand(receipt.is_object(), Code::BadReceipt);
    auto order = receipt.value("orderId", ""), product = receipt.value("productId", "");
    auto& used = *player.state.mutable_receipts();
    Demand(!order.empty() && std::find(used.begin(), used.end(), order) == used.end(), Code::ReceiptUsed);
    for (auto& row : ConfCharge::Array())
        if (row->source == 0 && row->chargeSouceId == product) {
            *used.Add() = order;
            player.Gain({.cash = row->cashCount + std::max(0, row->addCount)});
            reply.set_productid(product);
            return;
        }
    throw Refusal{Code::BadReceipt};
}

const Answers purchases{Charge};

}  // namespace

}  // namespace Server
