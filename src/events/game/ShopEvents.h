#pragma once
#include <cstdint>
#include <memory>
#include <string>

#include "events/SafeAction.h"

class MarkeBuyResponse;

namespace Platform {
class Transform;
}

namespace QuarinGame {

enum class ShopType;

namespace GameEvents::UIEvents::UI_Shop_Event {

// The player has selected an offer in the shop's window, which shows each offer in a cell of a grid.
inline constinit SafeAction<int64_t /*offer*/, Platform::Weak<Platform::Transform> /*cell*/> OnChooseItem;

}  // namespace GameEvents::UIEvents::UI_Shop_Event

// The lottery's result panel.
namespace GameEvents::UIEvents::UI_SLots_Events {

inline constinit SafeAction<> OnAgain;  // the player wants another spin
inline constinit SafeAction<> OnOK;

}  // namespace GameEvents::UIEvents::UI_SLots_Events

// Purchases that are paid with the game's coins or diamonds. An offer contains one or more pieces of an item,
// and the player can buy it several times at once.
namespace GameEvents::BuyEvent {

// The request for a purchase is about to be sent to the server.
inline constinit SafeAction<int64_t /*offer*/, int32_t /*times*/, int32_t /*pieces in all*/, ShopType>
    OnShopReq;
inline constinit SafeAction<std::shared_ptr<const MarkeBuyResponse>> OnShopRes;  // The server has replied.

}  // namespace GameEvents::BuyEvent

// In-app purchases with real money. The store identifies a product by its name in the player's language.
namespace GameEvents::IAPEvents {

// Starts a purchase. The parameter is the key of the name in the table of translations, not the name itself.
inline constinit SafeAction<const std::string& /*key of the name*/> Sys_BuyProductEvent;
// Returns the price as a text; empty if the store doesn't have the product.
inline constinit SafeFunc<const std::string& /*name*/, std::string /*price*/> Sys_GetPriceEvent;

}  // namespace GameEvents::IAPEvents
}  // namespace QuarinGame
