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

inline constinit SafeAction<int64_t /*item*/, Platform::Weak<Platform::Transform>> OnChooseItem;

}  // namespace GameEvents::UIEvents::UI_Shop_Event

// The lottery's result panel.
namespace GameEvents::UIEvents::UI_SLots_Events {

inline constinit SafeAction<> OnAgain;
inline constinit SafeAction<> OnOK;

}  // namespace GameEvents::UIEvents::UI_SLots_Events

namespace GameEvents::BuyEvent {

inline constinit SafeAction<std::shared_ptr<const MarkeBuyResponse>> OnShopRes;
inline constinit SafeAction<int64_t /*item*/, int32_t /*items*/, int32_t /*props in all*/, ShopType>
    OnShopReq;

}  // namespace GameEvents::BuyEvent

// In-app purchases with real money. Products are identified by their game product id.
namespace GameEvents::IAPEvents {

inline constinit SafeAction<const std::string& /*key of the description*/> Sys_BuyProductEvent;
inline constinit SafeFunc<const std::string&, std::string> Sys_GetPriceEvent;  // empty if unlisted

}  // namespace GameEvents::IAPEvents
}  // namespace QuarinGame
