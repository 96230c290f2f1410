#pragma once
#include "ui/windows/BasicWidgets.h"
#include "ui/windows/GameUIContainer.h"

namespace QuarinGame {

// Shows the name, description and count of a prop, and a line for each way to get it.
class ToolTip : public EngineCore::GameUIComponent {
public:
    void Refresh(int64_t item_id, int32_t cur_count, int32_t max_count);

protected:
    virtual std::string CountText(int32_t cur_count, int32_t max_count) const;

private:
    template <class T>
    using Weak = EngineCore::Weak<T>;
    Weak<EngineCore::GameImage> m_bg = Make<EngineCore::GameImage>("BG"),
                                m_icon = Make<EngineCore::GameImage>("Image_icon:Icon");
    Weak<EngineCore::GameLabel> m_tool_name = Make<EngineCore::GameLabel>("Text_name"),
                                m_num = Make<EngineCore::GameLabel>("Text_number"),
                                m_descs = Make<EngineCore::GameLabel>("Text_detail");
    Weak<EngineCore::GameUIContainer> m_address_grid = Make<EngineCore::GameUIContainer>("grid");
};

}  // namespace QuarinGame
