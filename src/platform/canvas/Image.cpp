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
    if (!ShownSprite()) return;
    // SetSizeDelta() sets the size only if the anchors are equal.
    GetRect()->SetAnchorMax(GetRect()->AnchorMin());
    GetRect()->SetSizeDelta(ShownSprite()->Size());
}

Ref<Texture> Image::MainTexture() const { return ShownSprite() ? ShownSprite()->texture : Ref<Texture>(); }

LayoutSizes Image::GetLayoutSizes(int axis) {
    float preferred = 0;
    if (m_sprite) {
        auto& border = m_sprite->border;  // left, bottom, right, top
        preferred = m_type == Type::Sliced ? border[axis] + border[axis + 2] : m_sprite->Size()[axis];
    }
    return {.min = 0, .preferred = preferred};
}

void Image::Fill(MeshBuilder& mesh) {
    auto rect = GetRect()->Rect();
    auto colour = DrawnColour();
    auto& sprite = ShownSprite();
    Rectangle uv = sprite ? sprite->UV() : Rectangle{0, 0, 1, 1};
    if (m_type == Type::Sliced && sprite && sprite->border != Vec4(0))
        AddSliced(mesh, rect, uv, colour);
    else if (m_type == Type::Filled && m_fillMethod == FillMethod::Radial)
        AddRadial(mesh, rect, uv, colour);
    else {
        if (m_type == Type::Filled) {
            int axis = m_fillMethod == FillMethod::Horizontal ? 0 : 1;
            for (auto* part : {&rect, &uv}) {
                float& start = axis ? part->y : part->x;
                float& size = axis ? part->height : part->width;
                bool fromRightOrTop = m_fillOrigin == 1;
                if (fromRightOrTop) start += size * (1 - m_fillAmount);
                size *= m_fillAmount;
            }
        }
        if (rect.width != 0 && rect.height != 0) mesh.AddQuad(rect, uv, colour);
    }
}

// Nine-slice: corners keep their size, the rest stretches. If the rectangle is smaller than the sprite, the
// sprite's middle is cropped: scaling it down would blur neighbouring parts into each other.
void Image::AddSliced(MeshBuilder& mesh, const Rectangle& rect, const Rectangle& uv, const Colour& colour) {
    auto& sprite = *ShownSprite();
    struct Span {
        float start, size;
    };
    std::array<Span, 3> rects[2], uvs[2];
    for (int axis : {0, 1}) {
        float start = axis ? rect.y : rect.x, size = axis ? rect.height : rect.width;
        float uvStart = axis ? uv.y : uv.x, uvSize = axis ? uv.height : uv.width;
        float before = sprite.border[axis], after = sprite.border[axis + 2], spriteSize = sprite.Size()[axis];
        // Below 1 if the rectangle is too small even for the corners.
        float fit = std::min(1.0f, size / std::max(before + after, 1.0f));
        float middle = size - (before + after) * fit, spriteMiddle = spriteSize - before - after;
        float visible = std::min(spriteMiddle, middle), uvPerUnit = uvSize / spriteSize;
        rects[axis] = {Span{start, before * fit}, Span{start + before * fit, middle},
                       Span{start + size - after * fit, after * fit}};
        uvs[axis] = {Span{uvStart, before * uvPerUnit},
                     Span{uvStart + (before + (spriteMiddle - visible) / 2) * uvPerUnit, visible * uvPerUnit},
                     Span{uvStart + uvSize - after * uvPerUnit, after * uvPerUnit}};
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

// Fills the area that a clock hand sweeps over, starting at the middle of a side. m_fillOrigin is that side:
// 0 bottom, 1 right, 2 top, 3 left.
void Image::AddRadial(MeshBuilder& mesh, const Rectangle& rect, const Rectangle& uv, const Colour& colour) {
    if (m_fillAmount <= 0) return;
    constexpr float quarter = std::numbers::pi_v<float> / 2;
    float start = static_cast<float>(m_fillOrigin - 1) * quarter;  // angle from the right, counter-clockwise
    float sweep = m_fillAmount * 4 * quarter * (m_clockwise ? -1.0f : 1.0f);
    // Points are relative to the centre of the rectangle, whose sides are at -1 and 1.
    auto addVertex = [&](Vec2 p) {
        Vec2 share = (p + 1.0f) * 0.5f;
        mesh.AddVertex({{rect.x + rect.width * share.x, rect.y + rect.height * share.y, 0},
                        colour.Bytes(),
                        {uv.x + uv.width * share.x, uv.y + uv.height * share.y}});
    };
    // The point of the rectangle's outline in this direction from its centre.
    auto onEdge = [](float angle) {
        Vec2 direction(std::cos(angle), std::sin(angle));
        return direction / std::max(std::abs(direction.x), std::abs(direction.y));
    };
    // Angles of the outline's vertices, from the start: 0, the corners that the sweep passes, and the end.
    std::vector<float> turns{0};
    for (float corner = quarter / 2; corner < std::abs(sweep) - 1e-4f; corner += quarter)
        turns.push_back(corner);
    turns.push_back(std::abs(sweep));
    addVertex({0, 0});
    for (float turn : turns) addVertex(onEdge(start + std::copysign(turn, sweep)));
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
    // Only edges that are neither horizontal nor vertical need anti-aliasing.
    Vec3 xAxis = GetRect()->Right();
    bool isTilted = std::abs(xAxis.x * xAxis.y) > 0.001f;
    isTilted ? mesh.AddSoftQuad(GetRect()->Rect(), m_uvRect, DrawnColour())
             : mesh.AddQuad(GetRect()->Rect(), m_uvRect, DrawnColour());
}
void RawImage::VisitFields(FieldVisitor& fields) {
    Graphic::VisitFields(fields);
    fields("texture", m_texture);
    fields("uvRect", m_uvRect);
}

}  // namespace Platform
