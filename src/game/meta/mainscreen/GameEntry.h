#pragma once
#include <memory>
#include <string>

#include "engine/kernel/Singleton.h"

class MarketResponse;
class SCPlayerPropResponse;

namespace QuarinGame {

// The direction in which the window of a chosen tab slides in.
enum class ENUM_UI_TWEEN_DIR { E_LEFT, E_RIGHT };

// Opens the window of a chosen tab. Some windows open only when the server has replied.
class GameEntryHelper final : public EngineCore::Singleton<GameEntryHelper> {
public:
    void OnMainScreenShown();
    void OnMainScreenHidden();
    void btnTransPanel(const std::string& name, ENUM_UI_TWEEN_DIR slides);
    bool SlidesRight() const { return S_TWEEN_DIR == ENUM_UI_TWEEN_DIR::E_RIGHT; }

private:
    void OnProps(const std::shared_ptr<const SCPlayerPropResponse>& reply);
    void OnMarket(const std::shared_ptr<const MarketResponse>& reply);

    ENUM_UI_TWEEN_DIR S_TWEEN_DIR = ENUM_UI_TWEEN_DIR::E_LEFT;
    std::string m_CurrentBtn;  // the window of the chosen tab
    bool m_IsFirst = true;     // the city tab wasn't chosen yet since the main screen was shown
};

// Closes all windows but the main screen, its banner and dialogs, and chooses the city tab.
void ReturnToCity();

}  // namespace QuarinGame
