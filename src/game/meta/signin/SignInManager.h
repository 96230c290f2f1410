#pragma once
#include <memory>

#include "engine/kernel/Singleton.h"

class SCPlayerCheckInInfoResp;

namespace QuarinGame {

class SignInManager final : public EngineCore::Singleton<SignInManager> {
public:
    // Opens the sign-in window if today's reward hasn't been claimed.
    static void Check();

private:
    void OnResponse(const std::shared_ptr<const SCPlayerCheckInInfoResp>& reply);
    void Show();

    std::shared_ptr<const SCPlayerCheckInInfoResp> m_today;
};

}  // namespace QuarinGame
