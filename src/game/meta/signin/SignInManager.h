#pragma once
#include <memory>

#include "engine/kernel/Singleton.h"

class SCPlayerCheckInInfoResp;

namespace QuarinGame {

// Opens the sign-in window, in which the player collects the reward of the day.
class SignInManager final : public EngineCore::Singleton<SignInManager> {
public:
    // Asks the server, and opens the window if today's reward hasn't been claimed.
    static void OfferReward();

private:
    void OnResponse(const std::shared_ptr<const SCPlayerCheckInInfoResp>& reply);
    void Show();

    std::shared_ptr<const SCPlayerCheckInInfoResp> m_checkInInfo;  // null until the server has sent it
};

}  // namespace QuarinGame
