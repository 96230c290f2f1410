#include "platform/canvas/Image.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/SceneObject.h"

namespace Platform {

REGISTER_COMPONENT(Image)
REGISTER_COMPONENT(RawImage)

void Image::SetSprite(Ref<Sprite> sprite) {
    if (m_sprite == sprite) return;
    m_sprite = std::move(sprite);
    MarkVerticesDirty();
    MarkLayoutDirty();
}
void Image::SetOverrideSprite(Ref<Sprite> sprite) {
    if (m_overrideSprite == sprite) return;
    m_overrideSprite = std::move(sprite);
    MarkVerticesDirty();
}
void Image::SetType(Type type) {
    if (std::exchange(m_type, type) != type) MarkVerticesDirty();
}
void Image::SetFillMethod(FillMethod method) {
    if (std::exchange(m_fillMethod, method) != method) MarkVerticesDirty();
}
void Image::SetFillOrigin(int origin) {
    if (std::exchange(m_fillOrigin, origin) != origin) MarkVerticesDirty();
}
void Image::SetClockwise(bool clockwise) {
    if (std::exchange(m_clockwise, clockwise) != clockwise) MarkVerticesDirty();
}
void Image::SetFillAmount(float amount) {
    amount = std::clamp(amount, 0.0f, 1.0f);
    if (std::exchange(m_fillAmount, amount) != amount) MarkVerticesDirty();
}
void Image::SetNativeSize() {
    if (!Shown()) return;
    GetRect()->SetAnchorMax(GetRect()->AnchorMin());
    GetRect()->SetSizeDelta(Shown()->Size());
}

Ref<Texture> Image::MainTexture() const { return Shown() ? Shown()->texture : Ref<Texture>(); }

LayoutSizes Image::GetLayoutSizes(int axis) {
    if (!m_sprite) return {0, 0, -1};
    auto& border = m_sprite->border;
    if (m_type == Type::Sliced) return {0, border[axis] + border[axis + 2], -1};
    return {0, m_sprite->Size()[axis], -1};
}

void Image::Fill(MeshBuilder& mesh) {
    auto rect = GetRect()->Rect();
    auto colour = DrawnColour();
    auto& sprite = Shown();
    Rectangle uv = sprite ? sprite->UV() : Rectangle{0, 0, 1, 1};
    if (m_type == Type::Sliced && sprite && sprite->border != Vec4(0))
        FillSliced(mesh, rect, uv, colour);
    else if (m_type == Type::Filled && m_fillMethod == FillMethod::Radial)
        FillSector(mesh, rect, uv, colour);
    else {
        if (m_type == Type::Filled) {
            int axis = m_fillMethod == FillMethod::Horizontal ? 0 : 1;
            for (auto* part : {&rect, &uv}) {
                float& start = axis ? part->y : part->x;
                float& size = axis ? part->height : part->width;
                if (m_fillOrigin == 1) start += size * (1 - m_fillAmount);
                size *= m_fillAmount;
            }
        }
        if (rect.width != 0 && rect.height != 0) mesh.AddQuad(rect, uv, colour);
    }
}

// Nine-slice: corners keep their size, the rest stretches. If the rectangle is smaller than the sprite, the
// sprite's middle is cropped: scaling it down would blur neighbouring parts into each other.
void Image::FillSliced(MeshBuilder& mesh, const Rectangle& rect, const Rectangle& uv, const Colour& colour) {
    auto& sprite = *Shown();
    struct Span {
        float start, size;
    };
    std::array<Span, 3> rects[2], uvs[2];
    for (int axis : {0, 1}) {
        float start = axis ? rect.y : rect.x, size = axis ? rect.height : rect.width;
        float uvStart = axis ? uv.y : uv.x, uvSize = axis ? uv.height : uv.width;
        float before = sprite.border[axis], after = sprite.border[axis + 2], pixels = sprite.Size()[axis];
        float fit = std::min(1.0f, size / std::max(before + after, 1.0f));
        float middle = size - (before + after) * fit, inner = pixels - before - after;
        float visible = std::min(inner, middle), unit = uvSize / pixels;
        rects[axis] = {Span{start, before * fit}, Span{start + before * fit, middle},
                       Span{start + size - after * fit, after * fit}};
        uvs[axis] = {Span{uvStart, before * unit},
                     Span{uvStart + (before + (inner - visible) / 2) * unit, visible * unit},
                     Span{uvStart + uvSize - after * unit, after * unit}};
    }
    for (int column = 0; column < 3; ++column)
        for (int row = 0; row < 3; ++row) {
            auto cell = [&](auto& spans) {
                return Rectangle{spans[0][column].start, spans[1][row].start, spans[0][column].size,
                                 spans[1][row].size};
            };
            Rectangle area = cell(rects);
            if (area.width > 0 && area.height > 0) mesh.AddQuad(area, cell(uvs), colour);
        }
}

// Radial fill: sweeps like a clock hand, starting at one of the four sides.
void Image::FillSector(MeshBuilder& mesh, const Rectangle& rect, const Rectangle& uv, const Colour& colour) {
    constexpr float quarter = std::numbers::pi_v<float> / 2;
    float start = static_cast<float>(m_fillOrigin - 1) * quarter;  // bottom, right, top, left
    float sweep = m_fillAmount * 4 * quarter * (m_clockwise ? -1.0f : 1.0f);
    auto add = [&](Vec2 p) {  // both axes from -1 to 1
        Vec2 share = (p + 1.0f) * 0.5f;
        mesh.AddVertex({{rect.x + rect.width * share.x, rect.y + rect.height * share.y, 0},
                        colour.Bytes(),
                        {uv.x + uv.width * share.x, uv.y + uv.height * share.y}});
    };
    auto onEdge = [](float angle) {
        Vec2 direction(std::cos(angle), std::sin(angle));
        return direction / std::max(std::abs(direction.x), std::abs(direction.y));
    };
    // Angles of the outline's vertices: the start, the corners that the sweep passes, and the end.
    std::vector<float> turns{0};
    for (float corner = quarter / 2; corner < std::abs(sweep) - 1e-4f; corner += quarter)
        turns.push_back(corner);
    turns.push_back(std::abs(sweep));
    if (m_fillAmount <= 0) return;
    add({0, 0});
    for (float turn : turns) add(onEdge(start + std::copysign(turn, sweep)));
    for (uint32_t i = 1; i < turns.size(); ++i) mesh.AddTriangle(0, i, i + 1);
}

void Image::VisitFields(FieldVisitor& fields) {
    Graphic::VisitFields(fields);
    fields("sprite", m_sprite);
    fields("type", m_type);
    fields("fillMethod", m_fillMethod);
    fields("fillOrigin", m_fillOrigin);
    fields("clockwise", m_clockwise);
    fields("fillAmount", m_fillAmount);
    m_fillAmount = std::clamp(m_fillAmount, 0.0f, 1.0f);
}

void RawImage::SetTexture(Ref<Texture> texture) {
    if (m_texture == texture) return;
    m_texture = std::move(texture);
    MarkVerticesDirty();
}
void RawImage::SetUVRect(const Rectangle& uv) {
    if (std::exchange(m_uvRect, uv) != uv) MarkVerticesDirty();
}
void RawImage::SetNativeSize() {
    if (!m_texture) return;
    GetRect()->SetAnchorMax(GetRect()->AnchorMin());
    GetRect()->SetSizeDelta(Vec2(m_texture->Width() * m_uvRect.width, m_texture->Height() * m_uvRect.height) /
                            m_texture->density);
}
void RawImage::Fill(MeshBuilder& mesh) {
    auto right = GetRect()->Right();
    bool isTilted = std::abs(right.x * right.y) > 0.001f;
    isTilted ? mesh.AddSoftQuad(GetRect()->Rect(), m_uvRect, DrawnColour())
             : mesh.AddQuad(GetRect()->Rect(), m_uvRect, DrawnColour());
}
void RawImage::VisitFields(FieldVisitor& fields) {
    Graphic::VisitFields(fields);
    fields("texture", m_texture);
    fields("uvRect", m_uvRect);
}

}  // namespace Platform
