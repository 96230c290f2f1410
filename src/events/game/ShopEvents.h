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

// The player has selected an offer in the shop's window.
inline constinit SafeAction<int64_t /*offer*/, Platform::Weak<Platform::Transform> /*its cell*/> OnChooseItem;

}  // namespace GameEvents::UIEvents::UI_Shop_Event

// The lottery's result panel.
namespace GameEvents::UIEvents::UI_SLots_Events {

inline constinit SafeAction<> OnAgain;  // the player wants another spin
inline constinit SafeAction<> OnOK;

}  // namespace GameEvents::UIEvents::UI_SLots_Events

// Purchases that are paid with the game's coins or diamonds. OnShopReq: the request is about to be sent to
// the server. OnShopRes: the reply has arrived.
namespace GameEvents::BuyEvent {

inline constinit SafeAction<int64_t /*offer*/, int32_t /*quantity*/, int32_t /*quantity * props per offer*/,
                            ShopType>
    OnShopReq;
inline constinit SafeAction<std::shared_ptr<const MarkeBuyResponse>> OnShopRes;

}  // namespace GameEvents::BuyEvent

// In-app purchases with real money.
namespace GameEvents::IAPEvents {

// Starts a purchase. Unlike the next event, it translates the product's name itself.
inline constinit SafeAction<const std::string& /*language key of the name*/> Sys_BuyProductEvent;
// Returns the price as a text; empty if the store doesn't have the product.
inline constinit SafeFunc<const std::string& /*translated name*/, std::string> Sys_GetPriceEvent;

}  // namespace GameEvents::IAPEvents
}  // namespace QuarinGame
