#pragma once
#include <memory>
#include <string>

#include "engine/kernel/Singleton.h"

class MarketResponse;
class SCPlayerPropResponse;

namespace QuarinGame {

// The direction in which the window of a chosen tab moves when it slides in.
enum class ENUM_UI_TWEEN_DIR { E_LEFT, E_RIGHT };

// Opens the windows for the tabs of the main screen. Some need data from the server, and open when the reply
// has arrived.
class GameEntryHelper final : public EngineCore::Singleton<GameEntryHelper> {
public:
    void OnMainScreenShown();
    void OnMainScreenHidden();
    void btnTransPanel(const std::string& window, ENUM_UI_TWEEN_DIR direction);  // opens the window of a tab
    bool SlidesInFromLeft() const { return S_TWEEN_DIR == ENUM_UI_TWEEN_DIR::E_RIGHT; }

private:
    void OnProps(const std::shared_ptr<const SCPlayerPropResponse>& reply);
    void OnMarket(const std::shared_ptr<const MarketResponse>& reply);

    ENUM_UI_TWEEN_DIR S_TWEEN_DIR = ENUM_UI_TWEEN_DIR::E_LEFT;
    std::string m_CurrentBtn;  // the window of the chosen tab
    bool m_IsFirst = true;     // the city tab hasn't been chosen since the main screen was shown
};

// Closes all windows but the main screen, its banner and dialogs, and chooses the city tab.
void ReturnToCity();

}  // namespace QuarinGame
