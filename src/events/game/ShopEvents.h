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

// Purchases for the game's coins or diamonds. OnShopReq: the request is about to be sent to the server.
// OnShopRes: the reply has arrived. An offer can contain several identical props.
namespace GameEvents::BuyEvent {

inline constinit SafeAction<int64_t /*offer*/, int32_t /*quantity*/, int32_t /*total number of props*/,
                            ShopType>
    OnShopReq;
inline constinit SafeAction<std::shared_ptr<const MarkeBuyResponse>> OnShopRes;

}  // namespace GameEvents::BuyEvent

// In-app purchases with real money.
namespace GameEvents::IAPEvents {

// Starts a purchase.
inline constinit SafeAction<const std::string& /*text key of the product's name*/> Sys_BuyProductEvent;
// Returns the price as a text; empty if the store doesn't have the product.
inline constinit SafeFunc<const std::string& /*translated name of the product*/, std::string>
    Sys_GetPriceEvent;

}  // namespace GameEvents::IAPEvents
}  // namespace QuarinGame
