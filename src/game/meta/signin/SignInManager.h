#pragma once

namespace QuarinGame::SignInManager {

// Asks whether today's reward is still there, and opens its window.
void Check();

}  // namespace QuarinGame::SignInManager
