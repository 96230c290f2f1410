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

// Buys what the market offers for coins or cash. The server decides; whoever listens on the buy event takes
// the goods.
class BuyManager final : public EngineCore::Singleton<BuyManager> {
public:
    BuyManager();

    // Lots of an offer, with so many props in each, and what they all cost. The player may be asked first, or
    // be led to a store.
    void ShopBuy(EngineCore::UntilHidden& shop, int64_t marketID, int32_t market_count, int32_t prop_count,
                 ShopType type, int32_t cost, CostType costType, bool isInDoubt = false);

private:
    struct Purchase {
        int64_t marketID;
        int32_t market_count, prop_count;
        ShopType type;
    };
    static void Send(const Purchase& purchase);
    void OnMarkeBuyResponse(const std::shared_ptr<const MarkeBuyResponse>& reply);
};

}  // namespace QuarinGame
