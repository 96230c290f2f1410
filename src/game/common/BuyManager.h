#pragma once
#include <cstdint>
#include <memory>

#include "engine/kernel/Singleton.h"
#include "platform/Object.h"

class MarkeBuyResponse;
enum CostType : int;

namespace EngineCore {
class UntilHidden;
}

namespace QuarinGame {

enum class ShopType { Prop, BlackMarket, Coin, Vit, None };

// Buys market offers for coins or cash. The windows of the shops handle the reply (BuyEvent::OnShopRes) and
// update the player's money and props.
class BuyManager final : public EngineCore::Singleton<BuyManager> {
public:
    BuyManager();

    // Buys market_count lots with prop_count props each. Without coins or cash of at least cost, offers to
    // get more instead. The server deducts the real price. If the player has to confirm, the dialog closes
    // together with the shop.
    void ShopBuy(EngineCore::UntilHidden& shop, int64_t marketID, int32_t market_count, int32_t prop_count,
                 ShopType type, int32_t cost, CostType costType);

private:
    struct Purchase {
        int64_t marketID;
        int32_t market_count, prop_count;
        ShopType type;
    };
    void PopUpBuyConfirm(EngineCore::UntilHidden& shop, const Purchase& purchase);
    static void Send(const Purchase& purchase);
    void OnMarkeBuyResponse(const std::shared_ptr<const MarkeBuyResponse>& reply);
};

}  // namespace QuarinGame
