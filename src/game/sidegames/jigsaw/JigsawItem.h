#pragma once
#include <vector>

#include "config/data/SideGameData.h"
#include "game/common/PictureWidgets.h"

namespace QuarinGame {

// A group of joined pieces, which move together. At first, each piece is a group of its own.
class JigsawItem final : public EngineCore::GameUIComponent {
public:
    using Picture = Weak<DragDropMoveParentTexture>;  // of one piece
    struct Piece {
        int row, column;         // position in the jigsaw, from the top left
        Weak<SceneObject> rect;  // The pictures overlap each other. These rectangles adjoin each other.
    };

    void SetTex(int row, int column, const JigsawChipJson& chip);
    const std::vector<Piece>& Pieces() const { return m_child_logic_rect_list; }
    const Picture& FirstPicture() const { return m_child_icon_list.front(); }

    void Shine();  // adds a bright outline for 1 s
    void StopShine() { SetMaterial(m_normal_mat); }
    void Shadow(bool isVisible) { SetMaterial(isVisible ? m_shadow_mat : m_normal_mat); }
    // Takes all pieces from the other group. Its object remains without pieces.
    void Combine(JigsawItem& other);

private:
    void OnInit() override;
    void SetMaterial(const Ref<Platform::Material>& material);

    std::vector<Piece> m_child_logic_rect_list{
        {0, 0, Make<EngineCore::GameUIComponent>("Rect")->gameObject()}};
    std::vector<Picture> m_child_icon_list{Make<DragDropMoveParentTexture>("RawImage")};
    Ref<Platform::Material> m_shine_mat, m_shadow_mat, m_normal_mat;
};

}  // namespace QuarinGame
