#pragma once
#include <vector>

#include "ui/windows/BasicWidgets.h"
#include "ui/windows/GameUIContainer.h"

namespace QuarinGame {

// Parameter of the tool tip window.
struct ToolTipsData {
    int64_t ItemID = 0;                                  // a prop
    int32_t CurCount = 0;                                // how many the player has, or gets
    int32_t MaxCount = 0;                                // how many the player needs; 0: not shown
    Platform::Vec2 ScreenPos{0};                         // where the tool tip appears, in pixels
    EngineCore::Weak<EngineCore::GameUIComponent> Icon;  // the tool tip closes when this icon disappears
};

// A prop in a list of rewards. Shows a tool tip while it is pressed.
class DropItemIcon final : public EngineCore::GameUIComponent {
public:
    // item_id: the prop. num: how many; 0 shows no number.
    void InitSprite(const std::string& sprite, int32_t num, int64_t item_id);

private:
    void OnInit() override;
    void PressDown();

    EngineCore::Weak<EngineCore::GameImage> m_icon = Make<EngineCore::GameImage>("Background:Image");
    EngineCore::Weak<EngineCore::GameImage> m_num_root = Make<EngineCore::GameImage>("Background:Image (1)");
    EngineCore::Weak<EngineCore::GameLabel> m_num_txt =
        Make<EngineCore::GameLabel>("Background:Image (1):Text");
    int64_t m_item_id = 0;
    int32_t m_num = 0;
};

// A reward: a prop and how many of it the player gets.
struct OutPutData {
    int64_t ItemID = 0;
    int32_t Count = 0;  // 0: shows no number
};
// Fills a grid with DropItemIcons, with or without counts. The cells of unknown props are hidden.
void ShowDrops(const EngineCore::Weak<EngineCore::GameUIContainer>& grid,
               const std::vector<OutPutData>& props);
void ShowDrops(const EngineCore::Weak<EngineCore::GameUIContainer>& grid, const std::vector<int64_t>& props);

}  // namespace QuarinGame
