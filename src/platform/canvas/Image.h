#pragma once
#include "platform/canvas/Graphic.h"

namespace Platform {

// Draws a sprite, or a plain rectangle if it has none.
class Image : public Graphic {
public:
    // Sliced: stretches only the middle of the sprite, not its border. Filled: shows only a part of the
    // sprite, as progress bars do; the fill settings below apply to this type alone.
    enum class Type { Simple, Sliced, Filled };
    enum class FillMethod { Horizontal, Vertical, Radial };

    const Ref<Sprite>& GetSprite() const { return m_sprite; }
    void SetSprite(Ref<Sprite> sprite);
    // Shown instead of the sprite until it is set to null, for example while a button is pressed.
    void SetOverrideSprite(Ref<Sprite> sprite);
    void SetType(Type type);
    void SetFillMethod(FillMethod method);
    // The side where filling starts. Horizontal: 0 left, 1 right. Vertical: 0 bottom, 1 top. Radial: 0
    // bottom, 1 right, 2 top, 3 left.
    void SetFillOrigin(int origin);
    void SetClockwise(bool clockwise);  // for radial filling
    float GetFillAmount() const { return m_fillAmount; }
    void SetFillAmount(float amount);  // from 0 (nothing) to 1 (all); clamped
    void SetNativeSize();              // resizes the object to the size of its sprite

    Ref<Texture> MainTexture() const override;
    LayoutSizes GetLayoutSizes(int axis) override;
    void VisitFields(FieldVisitor& fields) override;

protected:
    void Fill(MeshBuilder& mesh) override;  // fills the mesh, for images of every type

private:
    const Ref<Sprite>& ShownSprite() const { return m_overrideSprite ? m_overrideSprite : m_sprite; }
    void AddSliced(MeshBuilder& mesh, const Rectangle& rect, const Rectangle& uv, const Colour& colour);
    void AddRadial(MeshBuilder& mesh, const Rectangle& rect, const Rectangle& uv, const Colour& colour);

    Ref<Sprite> m_sprite, m_overrideSprite;
    Type m_type = Type::Simple;
    FillMethod m_fillMethod = FillMethod::Horizontal;
    int m_fillOrigin = 0;
    bool m_clockwise = true;
    float m_fillAmount = 1;
};
// The names of the values in prefabs.
constexpr std::array<const char*, 3> NamesOf(Image::Type) { return {"simple", "sliced", "filled"}; }
constexpr std::array<const char*, 3> NamesOf(Image::FillMethod) {
    return {"horizontal", "vertical", "radial"};
}

// Draws a texture, or a part of it.
class RawImage : public Graphic {
public:
    const Ref<Texture>& GetTexture() const { return m_texture; }
    void SetTexture(Ref<Texture> texture);
    const Rectangle& GetUVRect() const { return m_uvRect; }
    void SetUVRect(const Rectangle& uv);  // the part to draw; {0, 0, 1, 1} is the whole texture
    void SetNativeSize();                 // resizes the object to the size of this part

    Ref<Texture> MainTexture() const override { return m_texture; }
    void VisitFields(FieldVisitor& fields) override;

protected:
    void Fill(MeshBuilder& mesh) override;

private:
    Ref<Texture> m_texture;
    Rectangle m_uvRect{0, 0, 1, 1};
};

}  // namespace Platform
