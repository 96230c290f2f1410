#pragma once
#include <cstdint>
#include <memory>

#include "engine/kernel/Singleton.h"
#include "platform/Object.h"

class MarkeBuyResponse;
enum CostType : int;

namespace EngineCore {
class Hideable;
}

namespace QuarinGame {

enum class ShopType { Prop, BlackMarket, Coin, Vit /*energy*/, None };

// Buys offers of the market for coins or cash (diamonds). The shops' windows handle the server's reply, which
// the event BuyEvent::OnShopRes passes on, and update the player's money and props.
class BuyManager final : public EngineCore::Singleton<BuyManager> {
public:
    BuyManager();

    // Buys an offer market_count times, and gets prop_count props each time.
    // cost: if the player has less, a dialog opens instead. The market passes the price for market_count = 1,
    // the window that sells tools during a search the total price. The server calculates the price itself.
    // shop: the window with the offer. A dialog that asks for confirmation closes together with it.
    void ShopBuy(EngineCore::Hideable& shop, int64_t marketID, int32_t market_count, int32_t prop_count,
                 ShopType type, int32_t cost, CostType costType);

private:
    struct Purchase {
        int64_t marketID;
        int32_t market_count, prop_count;
        ShopType type;
    };
    void PopUpBuyConfirm(EngineCore::Hideable& shop, const Purchase& purchase);
    static void Send(const Purchase& purchase);
    void OnMarkeBuyResponse(const std::shared_ptr<const MarkeBuyResponse>& reply);
};

}  // namespace QuarinGame
