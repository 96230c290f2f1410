#include "game/sidegames/jigsaw/JigsawItem.h"

#include "engine/kernel/ShaderModule.h"
#include "engine/kernel/TimeModule.h"

namespace QuarinGame {

using namespace Platform;
using EngineCore::TimeModule;

// A JigsawItem is a group of joined pieces, at first a single one. m_child_logic_rect_list has the positions
// of the pieces, and m_child_icon_list their pictures. While the player drags the group, it has a shadow.

void JigsawItem::OnInit() {
    auto makeMaterial = [](const char* shader) {
        return Platform::Make<Material>(EngineCore::ShaderModule::Instance().GetShader(shader));
    };
    m_shine_mat = makeMaterial("Quarin/SpriteSilhouette");  // a green outline
    m_shine_mat->SetFloat("_SilhouetteWidth", 3);
    m_shine_mat->SetColour("_SilhouetteColor", {0, 1, 0, 1});
    m_shine_mat->SetKeyword("ENABLESILHOUETTE_ON", true);
    m_shadow_mat = makeMaterial("Quarin/SpriteWithShadow");
    m_shadow_mat->SetFloat("_TrxX", 20);  // offset of the shadow
    m_shadow_mat->SetFloat("_TrxY", -20);
    m_shadow_mat->SetFloat("_ShadowAlpha", 0.5f);
    m_shadow_mat->SetKeyword("ALPHA_CLIP", true);
    m_normal_mat = makeMaterial("Quarin/UI-Default-StencilGE");  // the plain picture
    SetMaterial(m_normal_mat);
}

// Sets the group's first piece. chip.place is the position and size of its picture in the group.
void JigsawItem::SetTex(int row, int column, const JigsawChipJson& chip) {
    auto& piece = m_child_logic_rect_list.front();
    piece.row = row;
    piece.column = column;
    FirstPicture()->InitTexture(chip.texture, chip.place);
}

void JigsawItem::SetMaterial(const Ref<Material>& material) {
    // An earlier Shine() must not reset the new material.
    TimeModule::Instance().RemoveTimeaction(Bind<&JigsawItem::StopShine>(this));
    for (auto& picture : m_child_icon_list) picture->Texture()->RawImage()->SetMaterial(material);
}

void JigsawItem::Shine() {
    SetMaterial(m_shine_mat);
    TimeModule::Instance().SetTimeout(Bind<&JigsawItem::StopShine>(this), /*seconds=*/1);
}

void JigsawItem::Combine(JigsawItem& other) {
    auto reparent = [this](const Weak<SceneObject>& part) {
        part->SetParent(gameObject().Get(), /*keepWorld=*/true);
    };
    for (auto& piece : other.m_child_logic_rect_list) {
        reparent(piece.rect);
        m_child_logic_rect_list.push_back(piece);
    }
    for (auto& picture : other.m_child_icon_list) {
        reparent(picture->gameObject());
        m_child_icon_list.push_back(picture);
    }
    other.m_child_logic_rect_list.clear();
    other.m_child_icon_list.clear();
}

}  // namespace QuarinGame
