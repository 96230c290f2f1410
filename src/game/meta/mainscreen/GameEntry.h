#pragma once
#include <memory>
#include <string>

#include "engine/kernel/Singleton.h"

class MarketResponse;
class SCPlayerPropResponse;

namespace QuarinGame {

// Which way the window of a chosen tab slides in.
enum class ENUM_UI_TWEEN_DIR { E_LEFT, E_RIGHT };

// Leads from a chosen tab to its window: at once, or by way of the server.
class GameEntryHelper final : public EngineCore::Singleton<GameEntryHelper> {
public:
    void Begin();  // the main screen is shown
    void End();    // and goes
    void btnTransPanel(const std::string& name, ENUM_UI_TWEEN_DIR slides);
    bool SlidesRight() const { return S_TWEEN_DIR == ENUM_UI_TWEEN_DIR::E_RIGHT; }

private:
    void OnProps(const std::shared_ptr<const SCPlayerPropResponse>& reply);
    void OnMarket(const std::shared_ptr<const MarketResponse>& reply);

    ENUM_UI_TWEEN_DIR S_TWEEN_DIR = ENUM_UI_TWEEN_DIR::E_LEFT;
    std::string m_CurrentBtn;  // the window of the last chosen tab
    bool m_IsFirst = true;     // the city was not chosen yet since the screen is there
};

// Closes all windows but the main screen, its banner and dialogs, and chooses the city tab.
void ReturnToCity();

}  // namespace QuarinGame
