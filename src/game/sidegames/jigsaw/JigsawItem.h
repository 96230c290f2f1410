#pragma once
#include <vector>

#include "config/data/SideGameData.h"
#include "game/common/PictureWidgets.h"

namespace QuarinGame {

// A group of joined pieces that move together. Each group begins as one piece.
class JigsawItem final : public EngineCore::GameUIComponent {
public:
    using Icon = Weak<DragDropMoveParentTexture>;
    struct Cell {
        int row, column;  // from the top left of the picture
        Weak<SceneObject> rect;
    };

    void SetTex(int row, int column, const JigsawChipJson& chip);
    const std::vector<Cell>& Cells() const { return m_child_logic_rect_list; }
    const Icon& FirstIcon() const { return m_child_icon_list.front(); }

    void Shine();  // for 1 s
    void StopShine() { SetMaterial(m_normal_mat); }
    void Shadow(bool lifted) { SetMaterial(lifted ? m_shadow_mat : m_normal_mat); }
    // Takes over all pieces. The object of the other group stays, without pieces.
    void Combine(JigsawItem& other);

private:
    void OnInit() override;
    void SetMaterial(const Ref<Platform::Material>& material);

    std::vector<Cell> m_child_logic_rect_list{
        {0, 0, Make<EngineCore::GameUIComponent>("Rect")->gameObject()}};
    std::vector<Icon> m_child_icon_list{Make<DragDropMoveParentTexture>("RawImage")};
    Ref<Platform::Material> m_shine_mat, m_shadow_mat, m_normal_mat;
};

}  // namespace QuarinGame
